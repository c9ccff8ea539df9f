import { useCallback, useMemo } from 'react';
import { boxInHand } from '../../state/advancedEditor/boxInHand';
import { editorUi, laidOutPages } from '../../state/advancedEditor/editorUi';
import { editorView } from '../../state/advancedEditor/editorView';
import { documentState, sourceLookup } from '../../state/document/document';
import { advancedEditor } from '../../state/frame/frame';
import { textEditing } from '../../state/typing/textEditing';
import { shownSizes, type ViewerHandle, viewPosition } from '../../state/viewer/viewer';
import { useAppWindow, useSlice } from '../../window/hooks';
import { Viewer } from '../viewer/Viewer';
import { EditorPage } from './EditorPage';

const NO_PAGES: ReadonlySet<string> = new Set();

/** The pages, one below the other. They look and load as in the viewer, with all that was edited. */
export function EditorView() {
  const app = useAppWindow();
  const pages = useSlice(laidOutPages);
  const sources = useSlice(documentState, state => state.sources);
  const sizes = useMemo(() => shownSizes(pages, sources), [pages, sources]);
  const scale = useSlice(advancedEditor, ({ editor }) => editor?.scale ?? 1);
  const typedParagraph = useSlice(textEditing, ({ typed }) => typed?.pageId);
  const typedBox = useSlice(boxInHand, ({ typed }) => typed?.before.page);
  const startAtCurrentPage = useCallback(
    (handle: ViewerHandle | null) => {
      app.set(editorView, { handle });
      handle?.showPage(app.get(viewPosition).current, null, true);
    },
    [app],
  );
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
      Layers={EditorPage}
      onZoom={scale => app.get(advancedEditor).editor?.zoomTo(scale)}
      onSelect={pageId => app.set(editorUi, { pageId, box: null })}
    />
  );
}
