import { useCallback, useEffect, useMemo } from 'react';
import { useAccessibility } from '../../state/accessibility';
import { commentsUi } from '../../state/comments/comments';
import { hasDoc, sourceLookup } from '../../state/document/document';
import { formFilling } from '../../state/forms/formFilling';
import { mainArea } from '../../state/frame/frame';
import { endPassingSelection, selection, selectPageInView } from '../../state/selection';
import { toolSettings } from '../../state/tools';
import { textEditing } from '../../state/typing/textEditing';
import { enlargements } from '../../state/viewer/loupe';
import { showsRulers } from '../../state/viewer/viewAids';
import {
  displayPages,
  displaySizes,
  loadHandClick,
  mainViewer,
  shownPages,
  type ViewerHandle,
  viewArea,
  viewPosition,
  viewRoom,
  viewScale,
  viewSettings,
  zoomTo,
} from '../../state/viewer/viewer';
import type { AppWindow } from '../../window/appWindow';
import { provided } from '../../window/feature';
import { useAppWindow, useSlice } from '../../window/hooks';
import { sayTargetIsGone } from '../actions/followTarget';
import { focusedElement } from '../kit/keys/focus';
import { focusViewer } from '../kit/keys/viewerKeys';
import { usePixelRatio } from '../kit/pages/usePixelRatio';
import { ScrolledPage } from './ScrolledPage';
import { Viewer, type ViewerProps } from './Viewer';

const FURTHER_VIEWS = { none: [], h: [2], v: [2], quad: [2, 3, 4] };

/** The views of the window's document. The first is the one that the window follows and moves. */
export function ViewerHost() {
  const app = useAppWindow();
  const { zoom, fitRequest, twoPages, coverPage, split } = useSlice(viewSettings);
  const { allPages, largeThreshold } = useAccessibility();
  const pages = useSlice(displayPages);
  const ViewAids = useSlice(provided, ({ overView }) => overView.viewAids);
  const pixelRatio = usePixelRatio();
  useEffect(() => app.set(viewRoom, { pixelRatio }), [app, pixelRatio]);
  // The keys scroll a document from the moment it is there.
  const isThere = useSlice(hasDoc);
  useEffect(() => {
    if (isThere && !focusedElement()) focusViewer();
  }, [isThere]);

  const listeners = useMemo(() => listenersOf(app), [app]);
  const startAtCurrentPage = useCallback(
    (view: ViewerHandle | null) => view?.showPage(app.get(viewPosition).current, null, true),
    [app],
  );
  const typedComment = useSlice(commentsUi, ({ editor }) => editor?.pageId);
  const typedParagraph = useSlice(textEditing, ({ typed }) => typed?.pageId);
  const field = useSlice(formFilling, ({ sought, focused }) => (sought ?? focused)?.pageId);
  const shared = {
    pages,
    sizes: useSlice(displaySizes),
    source: useSlice(sourceLookup),
    scale: useSlice(viewScale),
    selection: useSlice(selection, selected => selected.pages),
    tool: useSlice(toolSettings, settings => settings.tool),
    typedPage: typedComment ?? typedParagraph ?? field,
    twoPages,
    coverPage,
    fitPage: zoom.mode === 'page' || zoom.mode === 'height',
    fitRequest,
    handClick: loadHandClick(),
    isCovered: useSlice(mainArea) === 'advancedEditor',
    onSelect: listeners.onSelect,
    onClickedGone: listeners.onClickedGone,
    onZoom: listeners.onZoom,
  } as const;

  return (
    <div className={`split-views split-${split}`}>
      <Viewer
        {...shared}
        {...listeners}
        shownPages={useSlice(shownPages)}
        allText={allPages && pages.length <= largeThreshold}
        rulers={useSlice(showsRulers) && !!ViewAids}
      >
        {view => (
          <>
            {ViewAids && <ViewAids view={view} />}
            <ScrolledPage view={view} />
          </>
        )}
      </Viewer>
      {FURTHER_VIEWS[split].map(number => (
        <Viewer key={number} {...shared} number={number} ref={startAtCurrentPage}>
          {view => <ScrolledPage view={view} />}
        </Viewer>
      ))}
    </div>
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
    onSelect: (pageId, click) => selectPageInView(app, pageId, click),
    onClickedGone: () => endPassingSelection(app),
    onMissingTarget: () => sayTargetIsGone(app),
    onLoupe(index, rect) {
      const page = app.get(displayPages)[index];
      if (page) app.set(enlargements, { loupe: { pageId: page.id, base: rect, rect } });
    },
  }) satisfies Partial<ViewerProps>;
