/*
 * Gives the footnotes of one page new numbers, in the notes themselves and in what refers to them.
 * The places of the numbers are gathered first, then grouped by the text they stand in, and each
 * group is replaced in one go: in a paragraph as a text edit, in an added text by searching it
 * again. A note and its references change together or not at all. The page passed in isn't
 * changed; a new one is returned, and nothing is kept between calls.
 */
import { layoutTextObject } from '../../../../core/addedObjects/textLayout';
import { replaceSpans } from '../../../../core/advancedEditor/changes/replaceInTexts';
import { type Footnote, marksIn, type PageNotes, referencesTo } from '../../../../core/advancedEditor/layout/footnotes';
import type { LeavingLook } from '../../../../core/advancedEditor/layout/leavings';
import { markBegins } from '../../../../core/advancedEditor/layout/noteNumbers';
import { partsOfNotes } from '../../../../core/advancedEditor/layout/notesAlong';
import type { PageRef } from '../../../../core/document/pageRef';
import { setTextEdit } from '../../../../core/opening/pageEdits';
import { editOf, makeEdit } from '../../../../core/text/edits/makeEdit';
import type { TextEdit } from '../../../../core/text/edits/textEdit';
import type { TextBlock } from '../../../../core/text/lines/textBlocks';
import { groupBy } from '../../../../shared/groupBy';
import type { FlowedPage } from '../../../state/advancedEditor/textFlow';
import { formatLetters, replaceLetters } from '../../../state/typing/letterLooks';

/** A number in a paragraph or an added text of a page. */
export interface Numbered {
  key: string;
  /**
   * Counted in the text before any number in it changes. Added texts don't use it.
   */
  at: number;
  mark: string;
  by: string;
  /** The note that begins with it. */
  note?: Footnote;
}

/** The notes that stay on a page, and what refers to them, with numbers that follow those of `before` others. */
export function countNotes(page: PageRef, { notes, flow }: FlowedPage, before: number, lookOf: LeavingLook): PageRef {
  if (!notes) return page;
  // Notes past `staying` leave the page, so neither they nor their references are numbered here.
  const own = { ...notes.own, notes: notes.own.notes.slice(0, notes.staying) };
  // With 4 notes before, the first one here gets 5.
  return numberNotes(page, { own, blocks: flow.blocks, numberOf: at => before + at + 1 }, lookOf);
}

interface Numbering {
  own: PageNotes;
  blocks: readonly TextBlock[];
  /** Of the first note, which is 0, and so on. */
  numberOf(at: number): number;
  /** Other numbers of the page. */
  others?: readonly Numbered[];
}

export function numberNotes(
  page: PageRef,
  { own, blocks, numberOf, others = [] }: Numbering,
  lookOf: LeavingLook,
): PageRef {
  // Notes with the same mark share a number: marks 3, 3, 4 count as 0, 0, 1.
  const marks = [...new Set(own.notes.map(({ mark }) => mark))];
  const places = own.notes.flatMap(note => placesOf(note, own, String(numberOf(marks.indexOf(note.mark)))));
  return [...groupBy([...places, ...others], ({ key }) => key)].reduce((page, [key, places]) => {
    const block = blocks.find(block => block.key === key);
    // A group with a note goes on even if its number stays the same, since the gap after it may
    // still have to be set.
    if (places.every(({ mark, by, note }) => mark === by && !note)) return page;
    if (!block) return inObject(page, key, places);
    const edit = makeEdit(block, editOf(page, block), {});
    const next = withNumbers(edit, block, { places, area: own.area, look: lookOf(block, edit, 0) });
    return setTextEdit([page], page.id, next)[0] ?? page;
  }, page);
}

/**
 * Empty where the mark isn't a plain number, nothing refers to it, or its beginning isn't found.
 * The first place alone carries `note`, as the gap matters there and not at a reference.
 */
function placesOf(note: Footnote, { references }: PageNotes, by: string): Numbered[] {
  const { mark, text, from } = note;
  const at = markBegins(text.text, mark, text.lines[from]?.start);
  const referring = referencesTo(mark, references);
  if (!/^\d+$/.test(mark) || !referring.length || at === undefined) return [];
  return [{ key: text.block.key, at, mark, by, note }, ...referring.map(reference => ({ ...reference, by }))];
}

interface Numbers {
  places: readonly Numbered[];
  area: PageNotes['area'];
  look: ReturnType<LeavingLook>;
}

function withNumbers(edit: TextEdit, block: TextBlock, { places, area, look }: Numbers): TextEdit {
  // From the end on, so that a longer number doesn't shift the places still to be replaced.
  const fromEnd = places.toSorted((a, b) => b.at - a.at);
  let next = fromEnd.reduce(
    (edit, { at, mark, by }) =>
      edit.text.startsWith(mark, at) ? replaceLetters(edit, block, [at, at + mark.length], by) : edit,
    edit,
  );
  // How far the numbers before a place have moved it. If 9 becomes 10 at 0, and 10 becomes 11 at
  // 40, the sum is 1: the second number ends at 40 + 1 + 2 = 43, the first at 0 + 0 + 2 = 2.
  let moved = fromEnd.reduce((sum, { by, mark }) => sum + by.length - mark.length, 0);
  for (const { at, mark, by, note } of fromEnd) {
    moved -= by.length - mark.length;
    const end = at + moved + by.length;
    const spare = note && next.text[end] === ' ' ? gapAfter(note, by, area, look) : 0;
    // The spare width goes on the last letter of the number, before the space. Half a unit or less
    // is left alone, and so is a negative gap, where the number is wider than the indent.
    if (spare > 0.5) next = formatLetters(next, block, [end - 1, end], { charSpacing: spare });
  }
  return next;
}

/** How much wider than a space the gap between a number and its note is. */
function gapAfter(note: Footnote, by: string, area: PageNotes['area'], look: ReturnType<LeavingLook>) {
  const { lines } = note.text;
  // The note is laid out alone to learn the indent of its first line. With an indent of 18 and «
  // 10 » with its space 13 wide, 5 are left over.
  const [own] = partsOfNotes({ area, parts: [note] }, { look, lines, start: 0 });
  const indent = own?.text.lines[0]?.itemIndent;
  return indent === undefined ? 0 : indent - (layoutTextObject(`${by} `, look.style).lines[0]?.width ?? 0);
}

/** Its lines may begin with spaces that its running text doesn't have. */
const inObject = (page: PageRef, key: string, places: readonly Numbered[]): PageRef => ({
  ...page,
  objects: page.objects.map(object => {
    if (object.id !== key || object.kind !== 'text') return object;
    const { text, spans = [] } = object;
    const marks = marksIn({ text, spans });
    // By mark, as the offsets of the places may not fit this text.
    const numbers = new Map(places.map(({ mark, by }) => [mark, by]));
    // All are found before one changes: 1 becomes 2 where 2 becomes 3.
    const found = [...numbers].flatMap(([mark, by]) => {
      // Where no reference is recognised, the first occurrence of the mark is taken, and nothing
      // if there is none.
      const own = referencesTo(mark, marks).map(({ at }) => at);
      return (own.length ? own : [text.indexOf(mark)]).flatMap(at => (at < 0 ? [] : { at, mark, by }));
    });
    return found
      .toSorted((a, b) => b.at - a.at)
      .reduce((object, { at, mark, by }) => replaceSpans(object, [[at, at + mark.length]], by), object);
  }),
});
