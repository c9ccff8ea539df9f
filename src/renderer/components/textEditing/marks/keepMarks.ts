import type { Pages } from '../../../../core/document/pageList';
import type { PageRef } from '../../../../core/document/pageRef';
import { documentState } from '../../../state/document/document';
import { goneWords, rememberGone } from '../../../state/redaction/goneWords';
import { markKeeper } from '../../../state/typing/marksOnWords';
import type { AppWindow } from '../../../window/appWindow';

interface ChangedText {
  /** When all its marks were on their words. */
  before: PageRef;
  /** What it has become since, step by step. */
  states: Set<PageRef>;
}

/** Whether something lies on a page that belongs to words. */
const hasMarks = ({ redactions, annotations, newLinks }: PageRef) =>
  redactions.length > 0 || annotations.length > 0 || newLinks.length > 0;

/**
 * Where a text is typed, moved or enlarged, zones to redact, comments and links go with their words, as a part of the same
 * step. The advanced editor does so by itself, in its draft.
 */
export function keepMarks(app: AppWindow) {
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

  /** Comments of a long file may be read once a text has changed. Then they still lie on the words of the file. */
  function followLate(page: PageRef, was: Pages) {
    const { id, takenComments, textEdits } = page;
    if (!takenComments || !textEdits.length || !was.some(former => former.id === id && !former.takenComments)) return;
    const comments: PageRef = { ...page, redactions: [], newLinks: [] };
    const before = { ...comments, annotations: takenComments.map(({ read }) => read), textEdits: [] };
    changed.set(`${id} comments`, { before, states: new Set([comments]) });
  }

  function follow() {
    const [was, is] = [last, app.get(documentState)];
    if (is.pages === was.pages) return;
    last = is;
    if (is.edition !== was.edition) changed.clear();
    const isOther = is.edition !== was.edition || !!was.beforeDraft || !!is.beforeDraft;
    const isSought = changed.size > 0 || [...was.pages, ...is.pages].some(page => goneWords(page).length);
    for (const page of is.pages) {
      if (known.has(page.textEdits)) {
        if (!isOther) followLate(page, was.pages);
        continue;
      }
      known.add(page.textEdits);
      // Of another document, each page would be sought in vain.
      const former = is.edition === was.edition ? was.pages.find(({ id }) => id === page.id) : undefined;
      if (former) rememberGone(page, goneWords(former));
      if (isOther || !(hasMarks(page) || isSought)) continue;
      const before = changed.get(page.id)?.before ?? former;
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
