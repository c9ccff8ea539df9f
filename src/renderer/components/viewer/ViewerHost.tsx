import { useEffect, useMemo } from 'react';
import { useAccessibility } from '../../state/accessibility';
import { sourceLookup } from '../../state/document';
import { enlargements } from '../../state/loupe';
import { selection, selectPage } from '../../state/selection';
import { toolSettings } from '../../state/tools';
import { viewAids } from '../../state/viewAids';
import {
  displayPages,
  displaySizes,
  loadHandClick,
  mainViewer,
  shownPages,
  viewArea,
  viewPosition,
  viewRoom,
  viewScale,
  viewSettings,
  zoomTo,
} from '../../state/viewer';
import type { AppWindow } from '../../window/appWindow';
import { useAppWindow, useSlice } from '../../window/hooks';
import { focusedElement } from '../kit/focus';
import { usePixelRatio } from '../kit/usePixelRatio';
import { DraggedGuide } from '../viewAids/DraggedGuide';
import { Rulers } from '../viewAids/Rulers';
import { sayTargetIsGone } from './followTarget';
import { Viewer, type ViewerProps } from './Viewer';

/** The main view of the window's document. */
export function ViewerHost() {
  const app = useAppWindow();
  const { zoom, fitRequest, twoPages, coverPage } = useSlice(viewSettings);
  const { allPages, largeThreshold } = useAccessibility();
  const pages = useSlice(displayPages);
  const rulers = useSlice(viewAids, aids => aids.rulers);
  const pixelRatio = usePixelRatio();
  useEffect(() => app.set(viewRoom, { pixelRatio }), [app, pixelRatio]);
  // The keys scroll a document from the moment it is there.
  useEffect(() => {
    if (!focusedElement())
      document.querySelector<HTMLElement>('.viewer')?.focus({ preventScroll: true, focusVisible: false });
  }, []);

  return (
    <Viewer
      {...useMemo(() => listenersOf(app), [app])}
      pages={pages}
      sizes={useSlice(displaySizes)}
      source={useSlice(sourceLookup)}
      scale={useSlice(viewScale)}
      shownPages={useSlice(shownPages)}
      selection={useSlice(selection, selected => selected.pages)}
      tool={useSlice(toolSettings, settings => settings.tool)}
      twoPages={twoPages}
      coverPage={coverPage}
      fitPage={zoom.mode === 'page' || zoom.mode === 'height'}
      fitRequest={fitRequest}
      handClick={loadHandClick()}
      allText={allPages && pages.length <= largeThreshold}
      rulers={rulers}
    >
      {view => (
        <>
          {rulers && <Rulers view={view} />}
          <DraggedGuide view={view} />
        </>
      )}
    </Viewer>
  );
}

const listenersOf = (app: AppWindow) =>
  ({
    ref: handle => app.set(mainViewer, { handle }),
    onCurrentPage: current => app.set(viewPosition, { current }),
    onAtStart: atStart => app.set(viewPosition, { atStart }),
    onAvailableSize: available => app.set(viewRoom, { available }),
    onVisibleArea: area => app.set(viewArea, { area }),
    onZoom: scale => zoomTo(app, scale),
    onPageStep: direction => app.command(direction > 0 ? 'nextPage' : 'previousPage'),
    onSelect: (pageId, click) => selectPage(app, pageId, click),
    onMissingTarget: () => sayTargetIsGone(app),
    onLoupe(index, rect) {
      const page = app.get(displayPages)[index];
      if (page) app.set(enlargements, { loupe: { pageId: page.id, base: rect, rect } });
    },
  }) satisfies Partial<ViewerProps>;
