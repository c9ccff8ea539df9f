// The pages on which footnotes come, go or count on when a text that refers to them is pasted.
import { loadFaces } from '../../../../core/addedObjects/textRuns';
import { type Footnote, type PageNotes, referenceTo } from '../../../../core/advancedEditor/layout/footnotes';
import type { Pages } from '../../../../core/document/pageList';
import type { PageRef } from '../../../../core/document/pageRef';
import type { CopiedNote } from '../../../state/typing/clauseClipboard';
import type { AppWindow } from '../../../window/appWindow';
import { countMovedNotes, isNumber, type MovedNotes } from './countMovedNotes';
import { bodyIn, bodyOf, type NotedPage, type ReadNotes, readNotes } from './readNotes';
import { writeMovedNotes } from './writeMovedNotes';

export interface PastedClause {
  pageId: string;
  /** Of its paragraph. */
  key: string;
  at: number;
  text: string;
  notes: readonly CopiedNote[];
  from: string | undefined;
}

/** By their ids. */
type ChangedPages = ReadonlyMap<string, PageRef>;

/** Nothing where the notes can't come. */
export async function pagesWithNotes(
  app: AppWindow,
  pages: Pages,
  pasted: PastedClause,
): Promise<ChangedPages | undefined> {
  const { pageId, key, at, notes } = pasted;
  await Promise.all(notes.map(({ note: { style, spans } }) => loadFaces(style, spans)));
  const to = pages.findIndex(({ id }) => id === pageId);
  const readAll = reader(app, pages);
  const there = await readAll(to);
  if (!there || !notes.every(({ note }) => isNumber(note.mark))) return undefined;
  const target = { ...there, own: there.own && withoutPasted(there.own, pasted) };
  const read: ReadNotes = index => (index === to ? Promise.resolve(target) : readAll(index));

  const going = await cutNotes(pages, pasted, read);
  if (going && going.notes.size !== notes.length) return undefined;
  const above = notesAbove(target, pasted);
  return above === undefined
    ? undefined
    : movedPages(app, pages, { going, coming: { to, notes, above, key, at } }, read);
}

/** Without the notes of a text that was cut out of them. Nothing where these can't go. */
export async function pagesWithoutNotes(
  app: AppWindow,
  pages: Pages,
  cut: Pick<PastedClause, 'from' | 'notes'>,
): Promise<ChangedPages | undefined> {
  const read = reader(app, pages);
  const going = await cutNotes(pages, cut, read);
  return going ? movedPages(app, pages, { going }, read) : new Map();
}

async function movedPages(app: AppWindow, pages: Pages, moved: MovedNotes, read: ReadNotes) {
  const counted = await countMovedNotes(pages, moved, read);
  if (!counted) return undefined;
  const changed = new Map<string, PageRef>();
  for (const { index, ...page } of counted) {
    const coming = index === moved.coming?.to ? moved.coming : undefined;
    const next = writeMovedNotes(app, pages[index] as PageRef, page, moved.going?.notes ?? new Set(), coming);
    if (!next) return undefined;
    changed.set(next.id, next);
  }
  return changed;
}

/** Reads each page once. */
function reader(app: AppWindow, pages: Pages): ReadNotes {
  const known = new Map<number, ReturnType<ReadNotes>>();
  return index => {
    const page = pages[index];
    const reading = known.get(index) ?? (page ? readNotes(app, page) : Promise.resolve(undefined));
    known.set(index, reading);
    return reading;
  };
}

/** What the pasted text refers to has not come yet. */
function withoutPasted(own: PageNotes, { key, at, text }: PastedClause): PageNotes {
  const isPasted = (reference: { key: string; at: number }) =>
    reference.key === key && reference.at >= at && reference.at < at + text.length;
  return { ...own, references: own.references.filter(reference => !isPasted(reference)) };
}

/** What was cut leaves its notes without a reference on its page; nothing of what was copied. */
async function cutNotes(
  pages: Pages,
  { from: pageId, notes }: Pick<PastedClause, 'from' | 'notes'>,
  read: ReadNotes,
): Promise<MovedNotes['going']> {
  const from = pages.findIndex(({ id }) => id === pageId);
  const { own } = (await read(from)) ?? {};
  const bodies = notes.map(({ note }) => bodyIn(note.text, note.mark));
  const cut = own?.notes.filter(note => !referenceTo(note.mark, own.references) && bodies.includes(bodyOf(note)));
  return cut?.length ? { from, notes: new Set(cut) } : undefined;
}

/** How many notes of the page belong to what stands before the pasted text. Nothing where they don't follow each other. */
function notesAbove({ own, blocks }: NotedPage, { key, at }: PastedClause): number | undefined {
  const { notes, references } = own ?? { notes: [], references: [] };
  const order = new Map(blocks.map((block, index) => [block.key, index]));
  const placeOf = (key: string) => order.get(key) ?? -1;
  const isAbove = ({ mark }: Footnote) => {
    const reference = referenceTo(mark, references);
    if (!reference) return false;
    return reference.key === key ? reference.at < at : placeOf(reference.key) < placeOf(key);
  };
  const above = notes.filter(isAbove).length;
  return notes.slice(0, above).every(isAbove) ? above : undefined;
}
