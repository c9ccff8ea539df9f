// Footnotes go with the text that refers to them, and the text of a page ends above them.
import type { AddedShape } from '../../addedObjects/addedObject';
import { normalizeRect, transformRect } from '../../geometry/geometry';
import { viewportTransform } from '../../geometry/viewGeometry';
import type { PrintedDrawing } from '../../pageObjects/printedDrawings';
import type { WrittenLine } from '../../text/edits/writtenLines';
import type { TextBlock } from '../../text/lines/textBlocks';
import type { PageGeom } from './boxObjects';
import type { LeavingLine, LeavingText, NotesArea } from './continuation';
import type { LeavingParagraph } from './pageFlow';
import { extentsAt } from './pushes';

/** What holds footnotes at the foot of a page: one paragraph can hold all of them. */
export interface NoteText extends LeavingText {
  block: TextBlock;
}

export interface Footnote {
  /** Empty for the end of a note of the page before. */
  mark: string;
  text: NoteText;
  /** Its lines there. */
  from: number;
  to: number;
  top: number;
  /** Up to where the next one begins. */
  height: number;
}

/** Where the text refers to a note. */
export interface NoteReference {
  mark: string;
  /** Of the paragraph. */
  key: string;
  at: number;
  /** « 10³ » and « R² » look like references, too. */
  isPower?: true;
  /** « (1) » on the line may be something else, too. */
  isLevel?: true;
}

/** The footnotes of a page as they stand on it, from above. */
export interface PageNotes {
  notes: readonly Footnote[];
  references: readonly NoteReference[];
  /** Those of a page that has none are where other pages have them. */
  area: NotesArea;
  /** From the top of the page: how far down its text may reach where there is no note. */
  floor: number;
  rule?: PrintedDrawing | AddedShape | undefined;
  /** They can't go with their references: they stand under one of several columns, or have the signs of every page. */
  areHeld: boolean;
  /** Some have come since the editor was opened: text that stood there goes. */
  isNew?: boolean;
}

/** How the notes of a page make room, and are made room for. */
export interface NotesMove {
  /** The paragraphs that hold them. */
  blocks: readonly TextBlock[];
  /** How far they go down for what leaves below them, and the rule over them. */
  down: number;
  rule?: { of: PrintedDrawing | AddedShape; down: number; isGone: boolean } | undefined;
  /** Where the text ends, from the lower edge of the page. */
  textEnd: number;
  /** Others come. */
  isRaised: boolean;
}

const MARK = /^\(?(\d{1,3}|[*†‡]{1,3})(?![\d*†‡])/u;
/** In points: numbers of one digit can stand farther to the right. */
const SAME_LEFT = 6;

/** A raised one ends where the text of its note begins, as in « ¹3 rue Foch ». */
function markOf({ text, spans }: LeavingText, { start, end }: LeavingLine) {
  const raised = spans.find(span => span.style.script === 'super' && span.start <= start && span.end > start);
  return MARK.exec(text.slice(start, Math.min(end, raised?.end ?? end)))?.[1];
}

const isRaised = ({ spans }: Pick<LeavingText, 'spans'>, at: number) =>
  spans.some(({ start, end, style }) => start <= at && at < end && style.script === 'super');

const follows = (mark: string, last: string) =>
  /\d/.test(mark) && /\d/.test(last) ? Number(mark) === Number(last) + 1 : mark !== last;

/** `end` is where one more would begin, from the top of the page. */
export function footnotesIn(texts: readonly NoteText[], end: number): Footnote[] {
  const found: Omit<Footnote, 'height'>[] = [];
  for (const text of texts)
    for (const [at, line] of text.lines.entries()) {
      const own = text.text.slice(line.start, line.end);
      const first = found.find(({ mark }) => mark);
      const last = found.at(-1);
      const mark = markOf(text, line);
      const start = line.start + own.indexOf(mark ?? '');
      const firstLine = first?.text.lines[first.from];
      const isLikeFirst =
        !first ||
        !firstLine ||
        (isRaised(text, start) === isRaised(first.text, firstLine.start) && line.left < firstLine.left + SAME_LEFT);
      const begins = !!mark && isLikeFirst && (!last?.mark || follows(mark, last.mark));
      if (begins || last?.text !== text) {
        const isRest = !begins && last?.mark;
        found.push({ mark: begins ? mark : isRest ? last.mark : '', text, from: at, to: at + 1, top: line.top });
      } else last.to = at + 1;
    }
  return found.map((note, at) => ({ ...note, height: (found[at + 1]?.top ?? end) - note.top }));
}

/** « €/m² » is no reference. */
const UNIT = /(?:^|\P{L})(?:[cdhkmµ]|da)?m$/u;
const POWER = /(?:^|[^\d.,])10$|(?:^|\P{L})\p{L}$/u;

/** After a word: an item of a list begins with such a number. */
const LEVEL_MARK = /(?<=[\p{L}\p{N}»”"’.,]\s?\()(?:\d{1,2}|[*†‡]{1,3})(?=\))/gu;

/** Raised marks of a text, and those in brackets. */
export const marksIn = (text: Pick<LeavingText, 'text' | 'spans'>): Omit<NoteReference, 'key'>[] => {
  const raised = raisedMarks(text);
  const level = Array.from(text.text.matchAll(LEVEL_MARK), ({ 0: mark, index: at }) => ({ mark, at }));
  const others = level.filter(({ at }) => !raised.some(other => other.at === at));
  return [...raised, ...others.map(mark => ({ ...mark, isLevel: true as const }))];
};

const raisedMarks = ({ text, spans }: Pick<LeavingText, 'text' | 'spans'>): Omit<NoteReference, 'key'>[] =>
  spans.flatMap(({ start, end, style }) => {
    const before = text.slice(0, start);
    if (style.script !== 'super' || UNIT.test(before)) return [];
    return Array.from(text.slice(start, end).matchAll(/\d+|[*†‡]+/gu), ({ 0: mark, index }) => ({
      ...{ mark, at: start + index },
      ...(POWER.test(before) && /\d/.test(mark) && { isPower: true as const }),
    }));
  });

/** A power is one only where nothing else refers to that note: « Madame X² ». So is a number on the line. */
export function referenceTo<Reference extends Omit<NoteReference, 'key'>>(
  mark: string,
  references: readonly Reference[],
): Reference | undefined {
  const all = references.filter(other => other.mark === mark);
  return all.find(({ isPower, isLevel }) => !isPower && !isLevel) ?? all.find(({ isLevel }) => isLevel) ?? all[0];
}

/** Text can refer to one note several times. Of what may be no reference, only one is taken for one. */
export function referencesTo<Reference extends Omit<NoteReference, 'key'>>(
  mark: string,
  references: readonly Reference[],
): readonly Reference[] {
  const sure = references.filter(other => other.mark === mark && !other.isPower && !other.isLevel);
  const other = referenceTo(mark, references);
  return sure.length || !other ? sure : [other];
}

/**
 * How many of the notes, from the first, have their references in what stays. Nothing where others do: then nobody can say
 * which belong where.
 */
export function notesStaying(
  { notes, references, areHeld }: PageNotes,
  leaving: readonly LeavingParagraph[],
  linesOf: ReadonlyMap<string, readonly WrittenLine[]>,
): number | undefined {
  if (areHeld) return notes.length;
  const begins = new Map(
    leaving.map(({ block: { key }, staying }) => [key, staying ? (linesOf.get(key)?.[staying]?.start ?? 0) : 0]),
  );
  let goesOn = false;
  const gone = notes.map(({ mark }) => {
    const reference = referenceTo(mark, references);
    // One that wasn't found stands between those of its neighbours.
    if (reference) goesOn = reference.at >= (begins.get(reference.key) ?? Infinity);
    return goesOn;
  });
  const first = gone.indexOf(true);
  if (first < 0) return notes.length;
  return gone.slice(first).every(Boolean) ? first : undefined;
}

const heightOf = (notes: readonly Footnote[]) => notes.reduce((sum, { height }) => sum + height, 0);

/** Where the text ends when so many notes stay and others come, from the top of the page. */
export function floorAbove({ notes, area, floor }: PageNotes, staying: number, arriving: number): number {
  const height = heightOf(notes.slice(0, staying)) + arriving;
  return height ? Math.min(floor, area.end - height - area.gap) : floor;
}

/** `floor` is where the text ends. */
export function notesMove(
  { notes, rule, isNew = false }: PageNotes,
  { staying, arriving, floor }: { staying: number; arriving: number; floor: number },
  { view, rotation }: PageGeom,
): NotesMove {
  const down = heightOf(notes.slice(staying));
  const [low, high] = extentsAt(view, rotation).perp;
  return {
    blocks: [...new Set(notes.map(({ text }) => text.block))],
    down,
    rule: rule && { of: rule, down: down - arriving, isGone: !staying && !arriving },
    textEnd: high - low - floor,
    isRaised: arriving > 0 || isNew,
  };
}

/** The notes that leave, as paragraphs of which some lines stay. */
export function leavingNotes({ notes, area }: PageNotes, staying: number): LeavingParagraph[] {
  const down = heightOf(notes.slice(staying));
  return [...new Set(notes.slice(staying).map(({ text }) => text))].map(text => {
    const own = notes.slice(staying).filter(note => note.text === text);
    const [first, last] = [text.lines[0], text.lines.at(-1)] as [LeavingLine, LeavingLine];
    const left = Math.min(...text.lines.map(line => line.left));
    return {
      block: text.block,
      ...{ x: left, top: first.top + down, width: text.width, height: last.bottom - first.top },
      staying: own[0]?.from ?? 0,
      notes: { area, parts: own },
    };
  });
}

/** Seen from the top of the page, above the first note of which the top is given. */
export function ruleAbove(top: number, rule: PrintedDrawing | AddedShape, { view, rotation }: PageGeom) {
  const box = transformRect(viewportTransform(view, 1, rotation), normalizeRect(...rule.rect));
  const [left, high, right, low] = box;
  const color = ('kind' in rule ? rule.fill : rule.shapes?.[0]?.color) ?? ([0, 0, 0] as const);
  return { left, width: right - left, above: top - high, height: low - high, color };
}
