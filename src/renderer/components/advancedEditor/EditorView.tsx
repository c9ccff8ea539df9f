/*
 * Shows the laid out pages in the common viewer, with `EditorPage` as the layers of each. State
 * flows down from the slices as props; zoom, visible area, selection and current page come back
 * through the listeners, which write to the slices again. The viewer's handle is kept in
 * `editorView` while it is mounted, and its arrival also scrolls to the page where the editor is
 * to start.
 */
import { useCallback, useEffect, useMemo } from 'react';
import { advancedPrefs } from '../../state/advancedEditor/advancedPrefs';
import { boxInHand } from '../../state/advancedEditor/boxInHand';
import { editorUi, laidOutPages } from '../../state/advancedEditor/editorUi';
import { editorView } from '../../state/advancedEditor/editorView';
import { documentState, sourceLookup } from '../../state/document/document';
import { advancedEditor, type ShownEditor, shownEditor } from '../../state/frame/frame';
import { textEditing } from '../../state/typing/textEditing';
import { shownSizes, type ViewerHandle } from '../../state/viewer/viewer';
import type { AppWindow } from '../../window/appWindow';
import { useAppWindow, useSlice } from '../../window/hooks';
import { Rulers } from '../viewAids/Rulers';
import { Viewer } from '../viewer/Viewer';
import { EditorPage } from './EditorPage';
import { tellOfScan } from './tellOfScan';

/**
 * One set for all renders, so that the `selection` prop keeps its identity.
 */
const NO_PAGES: ReadonlySet<string> = new Set();

/** The pages, one below the other. They look and load as in the viewer, with all that was edited. */
export function EditorView() {
  const app = useAppWindow();
  const pages = useSlice(laidOutPages);
  const sources = useSlice(documentState, state => state.sources);
  // Computed from the laid out pages and not from those of the document, so that sizes and `pages`
  // go together in the viewer.
  const sizes = useMemo(() => shownSizes(pages, sources), [pages, sources]);
  const scale = useSlice(shownEditor, editor => editor?.scale ?? 1);
  const typedParagraph = useSlice(textEditing, ({ typed }) => typed?.pageId);
  const typedBox = useSlice(boxInHand, ({ typed }) => typed?.before.page);
  const rulers = useSlice(advancedPrefs, prefs => prefs.rulers);
  // Made once for each window; the functions read the state when called, so they don't go stale.
  const listeners = useMemo(() => listenersOf(app), [app]);
  // React calls a ref callback again when its identity changes, so without `useCallback` each
  // render would scroll back to the start. On unmount it gets null: the stored handle is cleared
  // and nothing is scrolled.
  const startAtCurrentPage = useCallback(
    (handle: ViewerHandle | null) => {
      app.set(editorView, { handle });
      // With no start given, the first page is shown, at no particular point.
      const { index = 0, point } = app.get(shownEditor)?.startsAt ?? {};
      handle?.showPage(index, point, true);
    },
    [app],
  );
  // The layout can add or drop pages while one types, so the count in the shown editor is renewed
  // whenever the length changes.
  useEffect(() => note(app, { pageCount: pages.length }), [app, pages.length]);
  return (
    <Viewer
      ref={startAtCurrentPage}
      pages={pages}
      sizes={sizes}
      source={useSlice(sourceLookup)}
      scale={scale}
      twoPages={false}
      coverPage={false}
      selection={NO_PAGES}
      tool="select"
      typedPage={typedParagraph ?? typedBox}
      rulers={rulers}
      Layers={EditorPage}
      {...listeners}
    >
      {view => rulers && <Rulers view={view} withGuides={false} />}
    </Viewer>
  );
}

/**
 * The inner `editor` object is replaced as a whole, so its other fields have to be spread in or
 * they would be lost. With no editor open, nothing is written, which keeps a late call from
 * creating half of one.
 */
function note(app: AppWindow, change: Partial<ShownEditor>) {
  const { editor } = app.get(advancedEditor);
  if (editor) app.set(advancedEditor, { editor: { ...editor, ...change } });
}

const listenersOf = (app: AppWindow) => ({
  onZoom: (scale: number) => app.get(shownEditor)?.zoomTo(scale),
  onVisibleArea: (area: ReturnType<typeof editorView.load>['area']) => app.set(editorView, { area }),
  onSelect(pageId: string) {
    // The field of a box opens under the pointer, and the click then comes to the page.
    app.set(editorUi, { pageId, ...(!app.get(boxInHand).typed && { box: null }) });
    // Not awaited: the page is already selected, whatever comes of this.
    void tellOfScan(app, pageId);
  },
  onCurrentPage(current: number) {
    // A report of the page already noted ends here, without a new editor object that would wake
    // those who read the slice.
    if (current === app.get(shownEditor)?.current) return;
    note(app, { current });
    // What is inserted comes where one looks, unless one is at work elsewhere.
    const pageId = app.get(laidOutPages)[current]?.id;
    // An index beyond the laid out pages gives no id, and the page chosen before stays.
    if (pageId && !app.get(textEditing).typed && !app.get(editorUi).box) app.set(editorUi, { pageId });
  },
});
