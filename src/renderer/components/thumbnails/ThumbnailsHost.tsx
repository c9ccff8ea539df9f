import { useMemo } from 'react';
import { sourceLookup } from '../../state/document';
import { pagesPanelSizes } from '../../state/panels';
import { selection, selectPage } from '../../state/selection';
import { loadThumbBadges, loadViewFrame } from '../../state/thumbnails';
import { displayPages, displaySizes, goTo, viewArea, viewer, viewPosition } from '../../state/viewer';
import { useAppWindow, useSlice } from '../../window/hooks';
import { pageDragListeners } from './pageDrags';
import { Thumbnails } from './Thumbnails';

/** Its pages are turned as the view is, so that the frame of what is in view fits them. */
export function ThumbnailsHost() {
  const app = useAppWindow();
  const { pagesWidth, thumbWidth } = useSlice(pagesPanelSizes);
  const { area } = useSlice(viewArea);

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
