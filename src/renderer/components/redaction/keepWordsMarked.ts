import type { PageRef } from '../../../core/document/pageRef';
import { documentState } from '../../state/document/document';
import { goneWords, rememberGone } from '../../state/redaction/goneWords';
import { markKeeper } from '../../state/redaction/markedWords';
import type { AppWindow } from '../../window/appWindow';

interface ChangedText {
  /** When all its marked words were under their marks. */
  before: PageRef;
  /** What it has become since, step by step. */
  states: Set<PageRef>;
}

/**
 * Where a text is typed, moved or enlarged, the marks go with their words, as a part of the same step. Where a word can't be
 * followed, all of its text is marked. The advanced editor does so by itself, in its draft.
 */
export function keepWordsMarked(app: AppWindow) {
  const changed = new Map<string, ChangedText>();
  // Undo and redo lead back to texts whose marks are right.
  const known = new WeakSet<PageRef['textEdits']>();
  let last = app.get(documentState);
  let working: Promise<void> | undefined;

  async function work() {
    for (const [id, { before, states }] of changed) {
      const { followMarks } = await import('./followMarks');
      for (const page of states) {
        await followMarks(app, before, page);
        states.delete(page);
      }
      changed.delete(id);
    }
  }

  function settle() {
    if (!changed.size) return undefined;
    working ??= work().finally(() => {
      working = undefined;
    });
    return working;
  }

  function follow() {
    const [was, is] = [last, app.get(documentState)];
    if (is.pages === was.pages) return;
    last = is;
    if (is.edition !== was.edition) changed.clear();
    const isOther = is.edition !== was.edition || !!was.beforeDraft || !!is.beforeDraft;
    const isSought = changed.size > 0 || [...was.pages, ...is.pages].some(page => goneWords(page).length);
    for (const page of is.pages) {
      if (known.has(page.textEdits)) continue;
      known.add(page.textEdits);
      const last = was.pages.find(({ id }) => id === page.id);
      if (last && is.edition === was.edition) rememberGone(page, goneWords(last));
      if (isOther || !(page.redactions.length || isSought)) continue;
      const before = changed.get(page.id)?.before ?? last;
      if (before?.sourceId !== page.sourceId || before.pageIndex !== page.pageIndex) continue;
      const { states } = changed.get(page.id) ?? { states: new Set() };
      changed.set(page.id, { before, states: states.add(page) });
    }
    // Whoever writes the document asks again, and hears of what fails.
    settle()?.catch(() => {});
  }

  for (const { textEdits } of last.pages) known.add(textEdits);
  app.set(markKeeper, { settle });
  return app.subscribe(follow);
}
