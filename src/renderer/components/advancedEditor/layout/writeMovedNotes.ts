// Footnotes are written into a page to which they come, and taken out of one from which they go.
import {
  continueTexts,
  isContinuedNote,
  isContinuedRule,
  isLeavingNote,
  type LeavingNote,
} from '../../../../core/advancedEditor/layout/continuation';
import type { Footnote, PageNotes } from '../../../../core/advancedEditor/layout/footnotes';
import { withLeavings } from '../../../../core/advancedEditor/layout/leavings';
import { numberedAnew } from '../../../../core/advancedEditor/layout/noteNumbers';
import { newPageId, type PageRef } from '../../../../core/document/pageRef';
import { setTextEdit } from '../../../../core/opening/pageEdits';
import { editOf, makeEdit } from '../../../../core/text/edits/makeEdit';
import type { TextBlock } from '../../../../core/text/lines/textBlocks';
import { applyRangeStyle, type StyleRange, styleAt } from '../../../../core/textStyle/textSpans';
import { DEFAULT_TEXT_STYLE } from '../../../../core/textStyle/textStyle';
import { type LetterLook, looksOf, pasteLetters, replaceLetters } from '../../../state/typing/letterLooks';
import { textStyles } from '../../../state/typing/textStyles';
import type { AppWindow } from '../../../window/appWindow';
import type { ComingNotes, CountedPage } from './countMovedNotes';
import { type Numbered, numberNotes } from './countNotes';
import { leavingLook } from './leavingLook';
import { asLeaving, bodyIn, bodyOf, type NotedPage } from './readNotes';

/**
 * A note with the number that it gets on the page to which it comes.
 */
interface NumberedNote {
  note: LeavingNote;
  number: number;
}

/** All notes of the page count on. Nothing where that can't be done with certainty. */
export function writeMovedNotes(
  app: AppWindow,
  page: PageRef,
  { noted, first }: Omit<CountedPage, 'index'>,
  gone: ReadonlySet<Footnote>,
  coming: ComingNotes | undefined,
): PageRef | undefined {
  const { own, blocks } = noted;
  const { above = 0, notes: arriving = [] } = coming ?? {};
  // The area of the page's own notes comes first, then that of the first arriving note. With
  // neither there is nothing to count or place, and the page is returned as it is.
  const area = own?.area ?? arriving[0]?.note.area;
  if (!area) return page;
  const staying = own?.notes.filter(note => !gone.has(note)) ?? [];
  const notes: PageNotes = { references: [], floor: 0, areHeld: false, ...own, area, notes: staying };
  // Staying notes below the place of arrival make room for those that come. With `first` 3, one
  // note above and two arriving, the staying notes get 3 and 6, the arriving ones 4 and 5.
  const numberOf = (at: number) => first + at + (at >= above ? arriving.length : 0);
  const numbered = arriving.map(({ note }, at) => ({ note, number: first + above + at }));
  const others = arriving.map(({ at, note: { mark } }, index): Numbered => {
    return { key: coming?.key ?? '', at: (coming?.at ?? 0) + at, mark, by: String(first + above + index) };
  });
  const lookOf = leavingLook(app.get(textStyles).installed);
  // Numbers are rewritten before notes are taken out or put in, so the steps below have to read
  // the texts from `counted` and not from `page`.
  const counted = numberNotes(page, { own: notes, blocks, numberOf, others }, lookOf);
  if (!coming) return withoutNotes(counted, noted, gone);
  // Notes that have come before stand in texts of their own, and are placed again with these.
  const known = () =>
    staying.flatMap((note, at) => {
      const alone = asLeaving(app, page, note, notes);
      return alone ? { note: alone, number: numberOf(at) } : [];
    });
  return withNotes(counted, noted, [staying.slice(0, above), staying.slice(above)], numbered, known);
}

/** Where the line of a note begins in its paragraph, its words, and its end. Nothing where that isn't certain. */
function placeIn(text: string, body: string) {
  // In "1 First\n2 Second" the body "Second" is found at 10, its line begins at 8 and it ends at
  // 16. A body that isn't found gives -1, which the test of `words > 0` turns down.
  const words = text.indexOf(body);
  const start = text.lastIndexOf('\n', words) + 1;
  const end = words + body.length;
  // The body must occur once only, with nothing but a number and signs before it on its line.
  // Otherwise a cut could hit another note with the same words, or a line that is no note.
  const isAlone = body && words > 0 && text.lastIndexOf(body) === words && /^\W*\d+\W*$/.test(text.slice(start, words));
  return isAlone && /^\s*(\n|$)/.test(text.slice(end)) ? { start, words, end } : undefined;
}

/**
 * Undefined means that the note can't be cut out with certainty, and the caller then gives up the
 * whole page.
 */
function withoutNote(page: PageRef, blocks: readonly TextBlock[], note: Footnote): PageRef | undefined {
  const { block, lines } = note.text;
  // A note whose block is not among the page's blocks stands in an object of its own. That object
  // may go only if the note fills all of its lines, or other text would go with it.
  if (!blocks.includes(block))
    return note.from === 0 && note.to === lines.length
      ? { ...page, objects: page.objects.filter(({ id }) => id !== block.key) }
      : undefined;
  const edit = makeEdit(block, editOf(page, block), { pushes: true });
  const place = placeIn(edit.text, bodyOf(note));
  if (!place) return undefined;
  const { start, end } = place;
  // One line break has to go with the note, or an empty line would stay. From "1 First\n2 Second"
  // the last note takes the break before it, [7, 16], and the first one the break after it, [0,
  // 8]. `Math.max` covers a note that is alone in its paragraph and has no break before it.
  const isLast = !edit.text.slice(end).trim();
  const part = isLast
    ? ([Math.max(0, start - 1), edit.text.length] as const)
    : ([start, edit.text.indexOf('\n', end) + 1] as const);
  return setTextEdit([page], page.id, replaceLetters(edit, block, part, ''))[0];
}

/**
 * Notes are taken out one after another, each from the page that the last step gave, so several in
 * one paragraph add up in one edit. After a failure `next` stays undefined to the end. The rule
 * goes only when every note of the page leaves.
 */
function withoutNotes(page: PageRef, { own, blocks }: NotedPage, gone: ReadonlySet<Footnote>): PageRef | undefined {
  const leaving = own?.notes.filter(note => gone.has(note)) ?? [];
  const next = leaving.reduce((next: PageRef | undefined, note) => next && withoutNote(next, blocks, note), page);
  return next && own && leaving.length && leaving.length === own.notes.length ? withoutRule(next, own) : next;
}

/**
 * A rule with a `kind` is an object of the page and is removed from its list. Any other is covered
 * by adding its rectangle to the erased zones.
 */
const withoutRule = (page: PageRef, { rule }: PageNotes): PageRef => {
  if (!rule) return page;
  return 'kind' in rule
    ? { ...page, objects: page.objects.filter(({ id }) => id !== rule.id) }
    : { ...page, erasedZones: [...(page.erasedZones ?? []), rule.rect] };
};

/** Between those that stand above and below them. */
function withNotes(
  page: PageRef,
  { blocks, geom }: NotedPage,
  [above, below]: readonly [readonly Footnote[], readonly Footnote[]],
  coming: readonly NumberedNote[],
  known: () => readonly NumberedNote[],
): PageRef | undefined {
  // Printed notes belong to a paragraph among the page's own blocks, so new lines can be written
  // into it; the others can't be extended that way.
  const isPrinted = (note: Footnote | undefined) => !!note && blocks.includes(note.text.block);
  const [last, next] = [above.at(-1), below[0]];
  // The note just above is preferred, then the one just below, since only a direct neighbour keeps
  // the order of the numbers. If neither is printed but one further off is, there is no certain
  // place and the result is undefined. Only a page without printed notes gets its whole foot laid
  // out anew, and `known` is called only then.
  if (last && isPrinted(last)) return withLines(page, last, true, coming);
  if (next && isPrinted(next)) return withLines(page, next, false, coming);
  return [...above, ...below].some(isPrinted)
    ? undefined
    : withFoot(page, geom, known().toSpliced(above.length, 0, ...coming));
}

/** New lines in the paragraph of a note beside them, set as that one is. */
function withLines(page: PageRef, beside: Footnote, isAfter: boolean, notes: readonly NumberedNote[]) {
  const { block } = beside.text;
  const edit = makeEdit(block, editOf(page, block), { pushes: true });
  const place = placeIn(edit.text, bodyOf(beside));
  if (!place) return undefined;
  const { start, words, end } = place;
  const looks = looksOf(edit, block);
  const lookAt = (at: number) => styleAt(looks, at) as LetterLook;
  // The neighbour's mark is split so that the new one is set alike: "(12) " gives "(", "12" and ")
  // ", and only the digits are replaced. `placeIn` has made sure that there are digits, so the
  // match can't fail here.
  const [begin, , rest] = (/^(\D*)(\d+)(.*)$/s.exec(edit.text.slice(start, words)) ?? []).slice(1) as [
    string,
    string,
    string,
  ];
  let text = '';
  let own: StyleRange<LetterLook>[] = [];
  // The range must be recorded before `text` grows, as its start is the length so far.
  function add(part: string, style: LetterLook) {
    if (part) own.push({ start: text.length, end: text.length + part.length, style });
    text += part;
  }
  for (const { note, number } of notes) {
    // After a neighbour each note brings its line break in front, before a neighbour it brings it
    // behind. Either way the inserted notes are parted from the neighbour and from each other.
    if (isAfter) add('\n', lookAt(end - 1));
    add(begin, lookAt(start));
    add(String(number), lookAt(start + begin.length));
    add(rest, lookAt(words - 1));
    const from = text.length;
    const body = bodyIn(note.text, note.mark);
    // Turns offsets in the note's text into offsets in the new text. With the body at 2 there and
    // at 10 here the shift is 8, so a span of 2 to 5 becomes 10 to 13. Spans that reach over the
    // old mark are cut at the body.
    const shift = from - note.text.indexOf(body);
    add(body, lookAt(words));
    for (const { start, end, style } of note.spans) {
      // Family, size and letter spacing are left out, so that those of the neighbour hold; the
      // other formats of the note are kept.
      const { family: _, size: __, charSpacing: ___, ...formats } = style;
      own = applyRangeStyle(own, Math.max(from, start + shift), Math.min(text.length, end + shift), formats);
    }
    if (!isAfter) add('\n', lookAt(end - 1));
  }
  const at = isAfter ? end : start;
  return setTextEdit([page], page.id, pasteLetters(edit, block, [at, at], text, own))[0];
}

/**
 * Only notes are placed by `withFoot`, so every other kind of thing that can be carried over is
 * empty.
 */
const NOTHING = { texts: [], tables: [], objects: [], comments: [], links: [], zones: [] };

/** All notes of a page whose file has none there, under a rule as on the page of the first. */
function withFoot(page: PageRef, geom: NotedPage['geom'], notes: readonly NumberedNote[]): PageRef {
  const numbers = new Map(notes.map(({ note, number }) => [note, String(number)]));
  // An empty line that bears all the notes, because `continueTexts` takes notes from the lines of
  // a text. The filter below then keeps the notes and drops the carrier itself.
  const line = {
    start: 0,
    end: 0,
    left: 0,
    width: 0,
    top: 0,
    baseline: 0,
    bottom: 0,
    notes: notes.map(({ note }) => note),
  };
  const texts = continueTexts(
    [{ text: '', style: DEFAULT_TEXT_STYLE, spans: [], lines: [line], width: 0 }],
    [0, Infinity],
  )
    .filter(({ of }) => isLeavingNote(of))
    .map(text => numberedAnew(text, numbers));
  // Notes and rule of an earlier run are removed first. The staying ones are among `notes` and are
  // set again, so they would otherwise stand there twice.
  const bare = {
    ...page,
    objects: page.objects.filter(object => !isContinuedNote(object) && !isContinuedRule(object)),
  };
  const foot = { end: 0, hasRule: false, restarts: false };
  return withLeavings(bare, NOTHING, texts, { geom, number: 0, name: newPageId(), foot });
}
