// The numbers that the footnotes of a document get when some come to a page, or go from one.
import { type Footnote, type PageNotes, referenceTo } from '../../../../core/advancedEditor/layout/footnotes';
import type { Pages } from '../../../../core/document/pageList';
import type { CopiedNote } from '../../../state/typing/clauseClipboard';
import type { NotedPage, ReadNotes } from './readNotes';

/** Notes that go from one page, come to another, or both. Pages are given by their places in the document. */
export interface MovedNotes {
  going?: { from: number; notes: ReadonlySet<Footnote> } | undefined;
  coming?: ComingNotes;
}

/** They come with a text that refers to them. */
export interface ComingNotes {
  to: number;
  notes: readonly CopiedNote[];
  /** How many notes of that page stand above them. */
  above: number;
  /** The paragraph with that text, and where it begins there. */
  key: string;
  at: number;
}

/** A page on which notes come, go or count on. */
export interface CountedPage {
  /** Its place in the document. */
  index: number;
  noted: NotedPage;
  /** The number of its first note. */
  first: number;
}

/** Nothing where it isn't certain how they are counted. */
export async function countMovedNotes(
  pages: Pages,
  { going, coming }: MovedNotes,
  read: ReadNotes,
): Promise<readonly CountedPage[] | undefined> {
  const gone = going?.notes ?? NONE;
  const places = [going?.from, coming?.to].filter(index => index !== undefined);
  const counted: CountedPage[] = [];
  if (await areNumberedAnew(pages, read)) {
    for (const index of places) {
      const noted = await read(index);
      if (!noted || !areSound(noted.own, gone)) return undefined;
      counted.push({ index, noted, first: 1 });
    }
    return counted;
  }
  // Where as many come as go, all others keep their numbers.
  const areMoved = places.length > 1;
  const begin = Math.min(...places);
  const end = areMoved ? Math.max(...places) : pages.length - 1;
  let first = await firstNumber(begin, pages, read);
  let last: number | undefined;
  for (let index = begin; index <= end; index++) {
    const noted = await read(index);
    const notes = noted?.own?.notes ?? [];
    // Another chapter counts its own.
    const isOther = last !== undefined && notes[0] !== undefined && Number(notes[0].mark) !== last + 1;
    if (isOther && !areMoved) break;
    if (isOther || !noted || !areSound(noted.own, gone)) return undefined;
    last = notes.length ? Number(notes.at(-1)?.mark) : last;
    const arriving = index === coming?.to ? coming.notes.length : 0;
    if (!notes.length && !arriving) continue;
    counted.push({ index, noted, first });
    first += notes.filter(note => !gone.has(note)).length + arriving;
  }
  return counted;
}

const NONE: ReadonlySet<Footnote> = new Set();

export const isNumber = (mark: string) => /^\d+$/.test(mark);

/** Whether each note has a number that follows that of the last one, and it is certain what refers to it. */
function areSound(own: PageNotes | undefined, gone: ReadonlySet<Footnote>) {
  const { notes, references, areHeld } = own ?? { notes: [], references: [], areHeld: false };
  return (
    !areHeld &&
    notes.every(
      (note, at) =>
        isNumber(note.mark) &&
        (!at || Number(note.mark) === Number(notes[at - 1]?.mark) + 1) &&
        (gone.has(note) || isCertain(note.mark, references)),
    )
  );
}

/** Of several « (1) » on the line, some may refer to an annex. */
function isCertain(mark: string, references: PageNotes['references']) {
  const reference = referenceTo(mark, references);
  return reference?.isLevel
    ? references.filter(other => other.mark === mark && other.isLevel).length === 1
    : !!reference;
}

/** On each page: the second one that has notes tells. */
async function areNumberedAnew(pages: Pages, read: ReadNotes) {
  let isSecond = false;
  for (const index of pages.keys()) {
    const first = (await read(index))?.own?.notes[0]?.mark;
    if (first && isSecond) return first === '1';
    isSecond ||= !!first;
  }
  return false;
}

/** That of the first note from a page on. */
async function firstNumber(begin: number, pages: Pages, read: ReadNotes) {
  for (let index = begin; index < pages.length; index++) {
    const first = (await read(index))?.own?.notes[0]?.mark;
    if (first) return Number(first);
  }
  for (let index = begin - 1; index >= 0; index--) {
    const last = (await read(index))?.own?.notes.at(-1)?.mark;
    if (last) return Number(last) + 1;
  }
  return 1;
}
