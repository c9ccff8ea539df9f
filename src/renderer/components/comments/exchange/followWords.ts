import type { Annotation } from '../../../../core/comments/annotation';
import type { ImportedComments } from '../../../../core/comments/exchange/importedComments';
import type { Pages } from '../../../../core/document/pageList';
import type { PageRef } from '../../../../core/document/pageRef';
import { createPauses } from '../../../pdf/drawing/inTurn';
import { pageViewFor } from '../../../pdf/editing/pageView';
import { objectsOf } from '../../../pdf/opening/objectsOf';
import { documentState } from '../../../state/document/document';
import type { ActionWindow } from '../../../window/appWindow';

/** Those of a page as it is shown; none where they can't be read. */
export async function lettersOf(app: ActionWindow, page: PageRef) {
  const source = app.doc.source(page.sourceId);
  if (!source) return [];
  try {
    const { pdf, pageIndex } = await pageViewFor(page, source);
    const { lettersOn } = await import('../../../../core/comments/exchange/markedWords');
    return lettersOn((await objectsOf(pdf)).getPage(pageIndex));
  } catch {
    return [];
  }
}

/**
 * Marks of another version of the document go to where their words stand in this one. `astray` are the ids of those that
 * would lie on other words, and keep their place.
 */
export async function followWords(
  app: ActionWindow,
  { byPage, words }: ImportedComments,
  pages: Pages = app.get(documentState).pages,
) {
  const moved = new Map<string, Annotation>();
  const astray = new Set<string>();
  if (!words?.size) return { moved, astray };
  const { onItsWords } = await import('../../../../core/comments/exchange/markedWords');
  const pause = createPauses();
  for (const [index, comments] of byPage) {
    await pause();
    app.signal.throwIfAborted();
    const page = pages[index];
    const marks = comments.filter(comment => 'quads' in comment && words.has(comment.id));
    const letters = page && marks.length ? await lettersOf(app, page) : [];
    if (!letters.length) continue;
    for (const mark of marks) {
      const marked = words.get(mark.id);
      if (!marked || !('quads' in mark)) continue;
      const there = onItsWords(letters, mark, marked);
      if (!there) astray.add(mark.id);
      else if (there !== mark) moved.set(mark.id, there);
    }
  }
  return { moved, astray };
}
