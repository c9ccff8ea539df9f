import { newAnnotationId, type TextMark } from '../../../../core/comments/annotation';
import { addAnnotation } from '../../../../core/opening/pageEdits';
import { wordsUnder } from '../../../pdf/reading/pageWords';
import type { ToolFormat } from '../../../state/comments/toolDefaults';
import { sourceLookup } from '../../../state/document/document';
import type { AppWindow } from '../../../window/appWindow';
import type { SelectedOnPage } from '../../textSelection/selectedPages';
import { newComment } from './newComment';

/** One step of undo, as a drag over the text would mark it. */
export async function markSelected(
  app: AppWindow,
  kind: TextMark['kind'],
  format: ToolFormat,
  selected: readonly SelectedOnPage[],
) {
  const look = newComment(app, kind, format);
  const marks = selected.map(async ({ page, rects, rotation }) => {
    const mark: TextMark = { ...look, id: newAnnotationId(), kind, quads: rects, ...(rotation && { rotation }) };
    const source = app.get(sourceLookup)(page.sourceId);
    return { pageId: page.id, mark: { ...mark, contents: source ? await wordsUnder({ page, source }, mark) : '' } };
  });
  const made = await Promise.all(marks);
  app.doc.update(pages => made.reduce((marked, { pageId, mark }) => addAnnotation(marked, pageId, mark), pages));
}
