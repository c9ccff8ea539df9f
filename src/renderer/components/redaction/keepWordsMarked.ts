import type { PageRef } from '../../../core/document/pageRef';
import type { Rect } from '../../../core/geometry/geometry';
import { addNewRedactions, replaceRedactions } from '../../../core/redaction/zones';
import { baredTexts } from '../../pdf/editing/baredTexts';
import { followWords } from '../../pdf/editing/followWords';
import { editBox, editOf, pageTextBlocks } from '../../pdf/editing/pageEditing';
import { documentState, sourceLookup } from '../../state/document/document';
import { setNotice } from '../../state/frame/status';
import { markKeeper, marksWidened } from '../../state/redaction/markedWords';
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
      for (const page of states) {
        await markBared(app, before, page);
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
    for (const page of is.pages) {
      if (known.has(page.textEdits)) continue;
      known.add(page.textEdits);
      if (isOther || !page.redactions.length) continue;
      const before = changed.get(page.id)?.before ?? was.pages.find(({ id }) => id === page.id);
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

async function markBared(app: AppWindow, before: PageRef, page: PageRef) {
  const source = app.get(sourceLookup)(page.sourceId);
  if (!source) return;
  const { id, pageIndex, textEdits, redactions } = page;
  const [blocks, ...found] = await Promise.all([
    pageTextBlocks(source, pageIndex),
    ...textEdits.map(async edit => [edit.id, await editBox(source, pageIndex, edit)] as const),
  ]);
  const boxes = new Map(found.flatMap(([key, box]) => (box ? [[key, box] as [string, Rect]] : [])));
  const isMeant = (other: PageRef) =>
    other.id === id && other.textEdits === textEdits && other.redactions.some(zone => redactions.includes(zone));
  const followed = new Map<Rect, Rect[]>();
  for (const block of blocks) {
    const [was, is] = [editOf(before, block), editOf(page, block)];
    if (JSON.stringify(was) === JSON.stringify(is)) continue;
    const stood = was ? await editBox(source, pageIndex, was) : block.bbox;
    const stands = is ? boxes.get(is.id) : block.bbox;
    if (!stood || !stands) continue;
    for (const [zone, places] of await followWords(source, [before, page], [stood, stands])) followed.set(zone, places);
  }
  const placesOf = (zone: Rect) => followed.get(zone) ?? [zone];
  const bared = [...(await baredTexts(source, page, before, blocks, boxes, placesOf)).values()];
  if (!bared.length && !followed.size) return;
  app.doc.correct(pages => {
    if (!pages.some(isMeant)) return pages;
    const moved = [...followed].reduce((all, [zone, places]) => replaceRedactions(all, id, [zone], places), pages);
    return addNewRedactions(moved, id, bared);
  });
  if (bared.length) setNotice(app, marksWidened);
}
