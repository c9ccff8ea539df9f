// Footnotes go along with a text that refers to them and is pasted on another page.
import { marksIn, referenceTo } from '../../../../core/advancedEditor/layout/footnotes';
import type { Pages } from '../../../../core/document/pageList';
import type { PageRef } from '../../../../core/document/pageRef';
import { editOf } from '../../../../core/text/edits/makeEdit';
import { textFlow } from '../../../state/advancedEditor/textFlow';
import { documentState } from '../../../state/document/document';
import { paragraphTyping, textEditing } from '../../../state/typing/textEditing';
import type { Span } from '../../../state/typing/typedHistory';
import type { AppWindow } from '../../../window/appWindow';
import { type CopiedClause, type CopiedNote, clauseClipboard } from '../../textEditing/clauseClipboard';
import { clauseWith } from '../../textEditing/copiedClause';
import { leavingLook, loadLeavingFaces } from './leavingLook';
import { asLeaving, bodyIn, type PastedClause, pagesWithNotes, readNotes } from './moveNotes';

/** With what is being typed. */
function presentPages(app: AppWindow): Pages {
  const { pages } = app.get(documentState);
  return (paragraphTyping.pages && app.get(paragraphTyping.pages)(pages)) ?? pages;
}

let copying: Promise<unknown> = Promise.resolve();

/** The notes to which the copied part of a paragraph refers are copied, too: once it is cut, nothing tells which they were. */
export function copyNotes(app: AppWindow, [start, end]: Span) {
  const { typed } = app.get(textEditing);
  const { clause } = app.get(clauseClipboard);
  const page = presentPages(app).find(({ id }) => id === typed?.pageId);
  if (!typed || !clause || !page) return;
  const { block, history } = typed;
  const marks = marksIn(leavingLook([])(block, history.present.edit, 0));
  if (!marks.some(({ at }) => at >= start && at < end)) return;
  async function read() {
    const { own } = (await readNotes(app, page as PageRef)) ?? {};
    if (own)
      await loadLeavingFaces(
        app,
        page as PageRef,
        own.notes.map(({ text }) => text),
      );
    const notes = own?.notes.flatMap((note): CopiedNote[] => {
      const reference = referenceTo(note.mark, own.references);
      const isIn = reference?.key === block.key && reference.at >= start && reference.at < end;
      const copied = isIn && asLeaving(app, page as PageRef, note, own);
      return copied ? [{ at: reference.at - start, note: copied }] : [];
    });
    if (notes?.length && app.get(clauseClipboard).clause === clause)
      app.set(clauseClipboard, { clause: { ...clause, notes } as CopiedClause });
  }
  copying = read().catch(() => {});
}

/** The editor doesn't end before they have come. */
export function bringNotes(app: AppWindow, clause: CopiedClause, at: number) {
  const before = app.get(textFlow).coming;
  const coming = Promise.all([before, bring(app, clause, at)]).finally(() => {
    if (app.get(textFlow).coming === coming) app.set(textFlow, { coming: null });
  });
  app.set(textFlow, { coming });
}

async function bring(app: AppWindow, { text }: CopiedClause, at: number) {
  const { typed } = app.get(textEditing);
  await copying;
  const { notes, from } = clauseWith(app, text) ?? {};
  if (!typed || !notes || from === typed.pageId) return;
  const { pageId, block } = typed;
  for (;;) {
    const pages = presentPages(app);
    const page = pages.find(({ id }) => id === pageId);
    const written = page && editOf(page, block)?.text;
    const place = written?.startsWith(text, at) ? at : (written?.indexOf(text) ?? -1);
    // It has been taken back.
    if (place < 0) return;
    const pasted: PastedClause = { pageId, key: block.key, at: place, text, notes, from };
    const changed = await pagesWithNotes(app, pages, pasted).catch(() => undefined);
    const now = presentPages(app).find(({ id }) => id === pageId);
    // The user may have gone on typing.
    if (now && editOf(now, block)?.text !== written) continue;
    if (changed) putNotes(app, changed, pageId, block.key);
    // Where the user went on typing meanwhile, one undo takes back the notes alone.
    const { pastedNotes } = app.get(textFlow);
    const bodies = notes.map(({ note }) => bodyIn(note.text, note.mark));
    return app.set(textFlow, { pastedNotes: [...pastedNotes, { pageId, key: block.key, text, bodies }] });
  }
}

/** As part of the step that has pasted the text. */
function putNotes(app: AppWindow, changed: ReadonlyMap<string, PageRef>, pageId: string, key: string) {
  const { typed } = app.get(textEditing);
  const present = typed?.pageId === pageId && typed.block.key === key ? typed.history.present : undefined;
  let last: { pages: Pages; result: Pages } | undefined;
  function along(pages: Pages): Pages {
    if (last?.pages !== pages)
      last = {
        pages,
        // What was pasted before into the same paragraph may have changed others.
        result: (present?.along?.(pages) ?? pages).map(page => {
          const { textEdits, objects, erasedZones } = changed.get(page.id) ?? page;
          return changed.has(page.id) ? { ...page, textEdits, objects, ...(erasedZones && { erasedZones }) } : page;
        }),
      };
    return last.result;
  }
  const edit = changed.get(pageId)?.textEdits.find(({ id }) => id === key);
  if (!typed || !present || !edit)
    return app.doc.updateBoth(document => ({ ...document, pages: along(document.pages) }));
  const by = edit.text.length - present.edit.text.length;
  const selected: Span = [present.selected[0] + by, present.selected[1] + by];
  const history = { ...typed.history, present: { ...present, edit, selected, along } };
  app.set(textEditing, { typed: { ...typed, history } });
}
