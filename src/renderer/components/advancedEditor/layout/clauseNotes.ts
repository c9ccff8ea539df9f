// Footnotes go along with a text that refers to them and is pasted on another page.
import { marksIn, referenceTo } from '../../../../core/advancedEditor/layout/footnotes';
import type { Pages } from '../../../../core/document/pageList';
import type { PageRef } from '../../../../core/document/pageRef';
import { editOf } from '../../../../core/text/edits/makeEdit';
import { t } from '../../../i18n';
import { reportError } from '../../../startUp';
import { holdEditor, textFlow } from '../../../state/advancedEditor/textFlow';
import { documentState } from '../../../state/document/document';
import { setNotice } from '../../../state/frame/status';
import { type CopiedClause, type CopiedNote, clauseClipboard } from '../../../state/typing/clauseClipboard';
import { clauseWith } from '../../../state/typing/copiedClause';
import { paragraphTyping, textEditing } from '../../../state/typing/textEditing';
import type { Span } from '../../../state/typing/typedHistory';
import type { AppWindow } from '../../../window/appWindow';
import { watch } from '../../../window/slices';
import { leavingLook, loadLeavingFaces } from './leavingLook';
import { type PastedClause, pagesWithNotes, pagesWithoutNotes } from './moveNotes';
import { asLeaving, bodyIn, readNotes } from './readNotes';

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
  addToClause(app, clause.id, { notes: 'unread' });
  copying = notesOfPart(app, page, block.key, [start, end]).then(
    notes => addToClause(app, clause.id, { notes }),
    error => reportError(t('éditeur avancé'), error),
  );
}

/** Unless something else has been copied. */
function addToClause(app: AppWindow, id: string, more: Pick<CopiedClause, 'notes' | 'isElsewhere'>) {
  const { clause } = app.get(clauseClipboard);
  if (clause?.id === id) app.set(clauseClipboard, { clause: { ...clause, ...more } });
}

async function notesOfPart(app: AppWindow, page: PageRef, key: string, [start, end]: Span): Promise<CopiedNote[]> {
  const { own } = (await readNotes(app, page)) ?? {};
  if (!own) return [];
  const texts = own.notes.map(({ text }) => text);
  await loadLeavingFaces(app, page, texts);
  return own.notes.flatMap(note => {
    const reference = referenceTo(note.mark, own.references);
    const isIn = reference?.key === key && reference.at >= start && reference.at < end;
    const copied = isIn && asLeaving(app, page, note, own);
    return copied ? [{ at: reference.at - start, note: copied }] : [];
  });
}

/** Those of a text that has been pasted in a box don't come along. */
export function tellOfNotes(app: AppWindow, { notes, from, text }: CopiedClause, pageId: string, key: string) {
  if (notes?.length && from !== pageId) notePasted(app, { pageId, key, text });
}

/** At the end the user is told where the notes are missing. Without their `bodies`, nothing tells whether they are there. */
function notePasted(app: AppWindow, pasted: { pageId: string; key: string; text: string; bodies?: readonly string[] }) {
  app.set(textFlow, { pastedNotes: [...app.get(textFlow).pastedNotes, pasted] });
}

/** They come along with a text that has been pasted. */
export const bringNotes = (app: AppWindow, clause: CopiedClause, at: number) => holdEditor(app, bring(app, clause, at));

async function bring(app: AppWindow, { text }: CopiedClause, at: number) {
  const { typed } = app.get(textEditing);
  await copying;
  const { id = '', notes = [], from } = clauseWith(app, text) ?? {};
  if (!typed || !notes.length || from === typed.pageId) return;
  const { pageId, block } = typed;
  const { key } = block;
  if (notes === 'unread') return notePasted(app, { pageId, key, text });
  for (;;) {
    const pages = presentPages(app);
    const page = pages.find(({ id }) => id === pageId);
    const written = page && editOf(page, block)?.text;
    const place = written?.startsWith(text, at) ? at : (written?.indexOf(text) ?? -1);
    // It has been taken back.
    if (place < 0) return;
    const pasted: PastedClause = { pageId, key, at: place, text, notes, from };
    const changed = await pagesWithNotes(app, pages, pasted).catch(error => reportError(t('éditeur avancé'), error));
    const now = presentPages(app).find(({ id }) => id === pageId);
    // The user may have gone on typing.
    if (now && editOf(now, block)?.text !== written) continue;
    if (changed) putNotes(app, changed, pageId, key);
    if (changed && !from) addToClause(app, id, { isElsewhere: true });
    // Where the user went on typing meanwhile, one undo takes back the notes alone.
    return notePasted(app, { pageId, key, text, bodies: notes.map(({ note }) => bodyIn(note.text, note.mark)) });
  }
}

/** What was cut here and pasted in another tab leaves no notes behind. */
export const followClause = (app: AppWindow) =>
  watch(
    app,
    clauseClipboard,
    ({ clause }) => (clause?.isElsewhere ? clause : null),
    clause => clause && holdEditor(app, takeAway(app, clause)),
  );

async function takeAway(app: AppWindow, { from, notes, text }: CopiedClause) {
  // Where it has also been pasted here, its notes have gone there, or are still missing.
  const isHere = app.get(textFlow).pastedNotes.some(pasted => pasted.text === text);
  if (!from || !notes || notes === 'unread' || isHere) return;
  const present = () => [app.get(documentState).pages, app.get(textEditing).typed?.history.present.edit];
  for (;;) {
    const before = present();
    const pages = presentPages(app);
    const changed = await pagesWithoutNotes(app, pages, { from, notes }).catch(error =>
      reportError(t('éditeur avancé'), error),
    );
    if (present().some((part, at) => part !== before[at])) continue;
    const { pageId = '', block } = app.get(textEditing).typed ?? {};
    if (changed?.size) putNotes(app, changed, pageId, block?.key ?? '');
    const page = pages.findIndex(({ id }) => id === from) + 1;
    if (!changed)
      setNotice(app, t('La note de bas de page du passage coupé est restée p. {page} : retirez-la.', { page }));
    return;
  }
}

/** As part of the step in which the text was pasted or cut, while its paragraph is open. */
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
