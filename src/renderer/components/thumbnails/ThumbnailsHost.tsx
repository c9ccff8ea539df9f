/*
 * Connects the panel of pages to the window's state. Slices supply pages, sizes, selection and
 * current place; the listeners change these through the app, and the result comes back with the
 * next render. Settings of badges and frame are instead read anew at each render.
 */
import { useMemo } from 'react';
import { documentState, sourceLookup } from '../../state/document/document';
import { authorRights } from '../../state/document/protection';
import { usePageNumbering } from '../../state/document/sourceLists';
import { backstage } from '../../state/frame/frame';
import { pagesPanelSizes } from '../../state/frame/panels';
import { loadThumbBadges, loadViewFrame } from '../../state/pages/thumbnails';
import { selection, selectPage } from '../../state/selection';
import { displayPages, displaySizes, goTo, viewArea, viewer, viewPosition } from '../../state/viewer/viewer';
import { useAppWindow, useSlice } from '../../window/hooks';
import { askDeletePages } from '../pages/arrangePages';
import { pageDragListeners } from './pageDrags';
import { Thumbnails } from './Thumbnails';
import { thumbnailMenu } from './thumbnailMenu';

/** The pages are turned as the view is, so that the frame of what is in view fits them. */
export function ThumbnailsHost() {
  // The hooks run on each render, some of them inside the returned element. A return before it, or
  // a condition around one, would break their order.
  const app = useAppWindow();
  const { pagesWidth, thumbWidth } = useSlice(pagesPanelSizes);
  const { area } = useSlice(viewArea);
  const isFollowing = useSlice(documentState, state => state.following);
  // Whoever comes back from the options may have changed what is read here.
  useSlice(backstage, ({ shown }) => !shown);
  // Then no onDelete is passed, and the list draws no button for it.
  const isFixed = useSlice(authorRights).assemblyDenied || isFollowing;

  // The drag listeners are made once for an app and spread first, so that a property of the same
  // name below would win. Panning and zooming do nothing while there is no viewer.
  return (
    <Thumbnails
      {...useMemo(() => pageDragListeners(app), [app])}
      pages={useSlice(displayPages)}
      sizes={useSlice(displaySizes)}
      source={useSlice(sourceLookup)}
      selection={useSlice(selection, selected => selected.pages)}
      currentIndex={useSlice(viewPosition, position => position.current)}
      width={pagesWidth}
      thumbWidth={thumbWidth}
      labels={usePageNumbering().texts}
      menuItems={index => thumbnailMenu(app, index)}
      onDelete={isFixed ? undefined : pageId => askDeletePages(app, new Set([pageId]))}
      badges={loadThumbBadges()}
      viewArea={loadViewFrame() ? area : null}
      onWidth={pagesWidth => app.set(pagesPanelSizes, { pagesWidth })}
      onThumbWidth={thumbWidth => app.set(pagesPanelSizes, { thumbWidth })}
      onSelect={(pageId, click) => selectPage(app, pageId, click)}
      onActivate={index => goTo(app, index)}
      onPan={(...corner) => viewer(app)?.panTo(...corner)}
      onZoomFrame={(...zoom) => viewer(app)?.zoomFrame(...zoom)}
    />
  );
}
