import type { AddedObject, AddedShape, AddedText } from '../../addedObjects/addedObject';
import { type LayoutLine, layoutTextObject } from '../../addedObjects/textLayout';
import type { Rgb } from '../../geometry/color';
import { leadersIn } from '../../text/edits/lines/leaders';
import { applyRangeStyle } from '../../textStyle/textSpans';
import { FRAME_PADDING, type TextSpan, type TextStyle, textLineHeight } from '../../textStyle/textStyle';
import { replaceSpans } from '../changes/replaceInTexts';
import { type PageGeom, toPageRect } from './boxObjects';

/** Where a line of a text would stand on the page that it leaves, as that is seen: from its left, and from its top down. */
export interface LeavingLine {
  /** In the text. */
  start: number;
  end: number;
  /** A word is parted at its end. */
  hyphen?: boolean;
  left: number;
  width: number;
  top: number;
  baseline: number;
  bottom: number;
  /** How far from its left the text of a list item stands after the mark. */
  itemIndent?: number | undefined;
  /** The footnotes to which it refers. */
  notes?: readonly LeavingNote[];
  /** From where to where each of its words reaches, where that is known. */
  words?: readonly (readonly [from: number, to: number])[] | undefined;
}

/** A text that no longer fits on its page. Its lines stay as they are. Without letters, it is the place of something else. */
export interface LeavingText {
  text: string;
  style: TextStyle;
  spans: readonly TextSpan[];
  lines: readonly LeavingLine[];
  /** Of all of its paragraph. */
  width: number;
  /** In which it stands. */
  table?: LeavingTable;
}

/** A footnote that goes with its reference. */
export interface LeavingNote extends LeavingText {
  /** Its number or sign. */
  mark: string;
  /** By how much the text above makes room for it. */
  height: number;
  area: NotesArea;
}

/** Where the pages of a document have their footnotes, from the top of a page. */
export interface NotesArea {
  /** Where one more would begin below the last. */
  end: number;
  /** Between the text and the first note. */
  gap: number;
  /** Each page begins again with note 1. */
  restarts?: boolean | undefined;
  /** The line between them: from the left of the page, and how high above the first note. */
  rule?: { left: number; width: number; above: number; height: number; color: Rgb } | undefined;
}

/** From the top of its page. */
export interface LeavingTable {
  top: number;
  bottom: number;
  /** No table, but a rule or a mark that goes along with a text. */
  isAlong?: true | undefined;
}

/** Between the text of a page and its edges. */
export interface Margins {
  top: number;
  bottom: number;
}

/** All of a leaving text, or as many of its lines as fit on one page. */
export interface ContinuedText {
  /** The first page after its own is 0. */
  page: number;
  /** From where it would stand to its place there. */
  down: number;
  /** Likewise, to the right: it has come to another column. */
  aside: number;
  lines: readonly LeavingLine[];
  of: LeavingText;
}

export const isLeavingNote = (text: LeavingText): text is LeavingNote => 'area' in text;

export const notesOf = (lines: readonly LeavingLine[]) => lines.flatMap(({ notes = [] }) => notes);

export const heightOfNotes = (notes: readonly LeavingNote[]) => notes.reduce((sum, { height }) => sum + height, 0);

/** How far down the text of a page may reach that has these notes. */
function limitAbove(notes: readonly LeavingNote[], limit: number) {
  const [first] = notes;
  return first && limit < Infinity ? Math.min(limit, first.area.end - heightOfNotes(notes) - first.area.gap) : limit;
}

/** At the foot of a page, the last one right above `end`. */
function placeNotes(notes: readonly LeavingNote[], page: number, end = notes[0]?.area.end ?? 0): ContinuedText[] {
  let top = end - heightOfNotes(notes);
  return notes.map(of => {
    const down = top - (of.lines[0]?.top ?? 0);
    top += of.height;
    return { page, down, aside: 0, lines: of.lines, of };
  });
}

/** The notes of a page, where those of a later column need more room than was known when the first one was filled. */
type Feet = readonly (readonly LeavingNote[])[];
const MOST_TRIES = 8;

/**
 * Puts texts on the pages after theirs, between two heights. They keep their distances from what comes first on each page. A
 * text that is longer than a page goes on on the next, and so does a table. Footnotes stand at the foot of the page of their
 * line, above `notesEnd` where that is given. `columns` tells how far to the right each column of a page is from theirs: one
 * after the other is filled.
 */
export function continueTexts(
  texts: readonly LeavingText[],
  room: readonly [top: number, limit: number],
  notesEnd?: number,
  columns: readonly number[] = [0],
): readonly ContinuedText[] {
  let known: Feet = [];
  for (let tries = 1; ; tries++) {
    const { placed, feet } = fillColumns(texts, room, columns, known);
    const isRoomy = feet.every((notes, page) => heightOfNotes(notes) <= heightOfNotes(known[page] ?? []));
    if (columns.length < 2 || isRoomy || tries === MOST_TRIES)
      return [...placed, ...feet.flatMap((notes, page) => placeNotes(notes, page, notesEnd))];
    const before = known;
    known = feet.map((notes, page) => {
      const others = before[page] ?? [];
      return heightOfNotes(notes) > heightOfNotes(others) ? notes : others;
    });
  }
}

function fillColumns(
  texts: readonly LeavingText[],
  [top, limit]: readonly [top: number, limit: number],
  columns: readonly number[],
  known: Feet,
) {
  const placed: (ContinuedText & { lines: LeavingLine[] })[] = [];
  const rows = texts
    .flatMap(of => of.lines.map(line => ({ of, line })))
    .sort((a, b) => a.line.top - b.line.top || a.line.left - b.line.left);
  let page = -1;
  let column = columns.length - 1;
  let down = 0;
  const begun = new Set<LeavingTable>();
  const feet: LeavingNote[][] = [];
  function turn(from: number) {
    down = top - from;
    column = (column + 1) % columns.length;
    if (column) return;
    page++;
    feet.push([]);
  }
  const endAbove = (notes: readonly LeavingNote[]) =>
    Math.min(limitAbove(notes, limit), limitAbove(known[page] ?? [], limit));
  for (const { of, line } of rows) {
    const table = of.table && !begun.has(of.table) ? of.table : undefined;
    if (table) begun.add(table);
    const whole = table ?? line;
    const isFirst = page < 0 || Math.abs(whole.top + down - top) < 0.01;
    const notes = table ? notesOf(rows.flatMap(row => (row.of.table === table ? row.line : []))) : (line.notes ?? []);
    const end = endAbove([...(feet.at(-1) ?? []), ...notes]);
    if (page < 0 || (!isFirst && whole.bottom + down > end)) turn(whole.top);
    // A table that is longer than the page.
    if (table && line.bottom + down > endAbove(line.notes ?? [])) turn(line.top);
    feet.at(-1)?.push(...(line.notes ?? []));
    const last = placed.findLast(part => part.of === of);
    const aside = columns[column] ?? 0;
    if (last?.page === page && last.aside === aside) last.lines.push(line);
    else placed.push({ page, down, aside, lines: [line], of });
  }
  return { placed, feet };
}

/** Of the size of a letter: more between letters would be seen. */
const LEAST_SEEN = 0.02;
const MOST_SPANS = 900;

/** A text as it is written on its new page. */
export function continuedObject({ down, aside, lines, of }: ContinuedText, geom: PageGeom, id: string): AddedText {
  const [first] = lines as [LeavingLine];
  const left = Math.min(...lines.map(line => line.left));
  const width = Math.max(...lines.map(line => line.left + line.width)) - left;
  const isFlush = !of.style.align || of.style.align === 'left' || of.style.align === 'justify';
  let text = '';
  const spans: TextSpan[] = [];
  for (const line of lines) {
    const written = writtenLine(line, of, isFlush ? line.left - left : 0);
    if (text) text += '\n';
    const at = text.length;
    spans.push(...written.spans.map(span => ({ ...span, start: span.start + at, end: span.end + at })));
    text += written.text;
  }
  const own = spans.length > MOST_SPANS ? [] : spans;
  const isOne = lines.length === 1;
  const sizes = isOne ? [] : layoutTextObject(text, of.style, own).lines;
  const style = { ...of.style, ...spacingOf(isOne ? of.lines : lines, of.style, sizes) };
  const layout = layoutTextObject(text, style, own);
  const top = first.baseline + down - (layout.lines[0]?.baseline ?? 0);
  return {
    kind: 'text',
    id,
    rect: toPageRect(geom, left + aside - FRAME_PADDING, top, width + 2 * FRAME_PADDING, layout.height),
    rotation: geom.rotation,
    text,
    style,
    ...(own.length > 0 && { spans: own }),
  };
}

/** The last line stands where it was, though those with larger letters, or with raised ones, are higher than others. */
function spacingOf(
  lines: readonly LeavingLine[],
  style: TextStyle,
  layout: readonly LayoutLine[],
): Pick<TextStyle, 'lineHeight'> {
  const [first, last] = [lines[0], lines.at(-1)];
  if (!first || !last || first === last) return {};
  const height = last.baseline - first.baseline;
  const sizes = layout.slice(0, -1).reduce((sum, { size }) => sum + size, 0);
  const [top, foot] = [layout[0]?.baseline ?? 0, layout.at(-1)?.baseline ?? 0];
  const spacing = sizes
    ? textLineHeight(style) + (height - (foot - top)) / sizes
    : height / (lines.length - 1) / style.size;
  return spacing > 0.5 ? { lineHeight: spacing } : {};
}

/**
 * As wide as it was: its leader gets shorter or longer. Without one, what is missing goes between its words, or unseen
 * between all its letters.
 */
function writtenLine(line: LeavingLine, of: LeavingText, indent: number) {
  const { start, end, hyphen, itemIndent } = line;
  const prefix = indent > 0.5 ? '\u00a0' : '';
  let text = `${prefix}${of.text.slice(start, end)}${hyphen ? '-' : ''}`;
  const by = prefix.length - start;
  let spans = of.spans.flatMap((span): TextSpan[] => {
    const part = { ...span, start: Math.max(span.start, start) + by, end: Math.min(span.end, end) + by };
    return part.end > part.start ? [part] : [];
  });
  const widthOf = (from: number, to: number) => {
    const own = spans.map(span => ({ ...span, start: span.start - from, end: Math.min(span.end, to) - from }));
    return (
      layoutTextObject(
        text.slice(from, to),
        of.style,
        own.filter(({ end }) => end > 0),
      ).lines[0]?.width ?? 0
    );
  };
  function stretch(parts: readonly (readonly [start: number, end: number])[], spare: number) {
    const letters = parts.reduce((sum, [from, to]) => sum + to - from, 0);
    const scale = (of.style.hScale ?? 100) / 100;
    for (const [from, to] of letters ? parts : [])
      spans = applyRangeStyle(spans, from, to, { charSpacing: spare / letters / scale });
  }

  if (prefix) stretch([[0, 1]], indent - widthOf(0, 1));
  let from = prefix.length;
  const mark = itemIndent === undefined ? null : /^\S+\s+/.exec(text.slice(from));
  if (mark && itemIndent) {
    const to = from + mark[0].length;
    stretch([[from + mark[0].trimEnd().length, to]], itemIndent - widthOf(from, to));
    from = to;
  }
  const wanted = line.width - (mark && itemIndent ? itemIndent : 0);
  let spare = wanted - widthOf(from, text.length);
  // A line that is justified is told by its spaces.
  const isJustified = of.style.align === 'justify' && end < of.text.trimEnd().length;
  const leaders = isJustified && spare > 0 ? [] : leadersIn([{ text: text.slice(from) }]);
  const [leader] = leaders.sort((a, b) => b[0].length - a[0].length);
  if (leader) {
    const at = from + leader.index;
    const [dot] = /^\S\s?/.exec(leader[0]) ?? leader;
    const dots = dot.length > 1 ? leader[0] : leader[0].trimEnd();
    const room = widthOf(at, at + dots.length) + spare;
    const fitting = dot.repeat(Math.max(0, Math.round(room / widthOf(at, at + dot.length))));
    ({ text, spans = [] } = replaceSpans({ text, spans }, [[at, at + dots.length]], fitting));
    spare = wanted - widthOf(from, text.length);
    if (fitting) {
      stretch([[at, at + fitting.length]], spare);
      return { text, spans };
    }
  }
  const length = text.length - from;
  if (length < 2 || Math.abs(spare) < 0.05) return { text, spans };
  const spaces = Array.from(text.slice(from).matchAll(/\s+/g), ({ 0: { length }, index }) => {
    return [from + index, from + index + length] as const;
  });
  const isFull = isJustified && spaces.length > 0;
  const isUnseen = !isFull && Math.abs(spare) / length < LEAST_SEEN * of.style.size;
  if (isUnseen) stretch([[from, text.length - 1]], spare);
  else if (spaces.length) stretch(spaces, spare);
  return { text, spans };
}

/** Whether a text has come from another page. `withLeavings` names it so. */
export const isContinued = ({ kind, id }: Pick<AddedText, 'id'> & { kind: string }) =>
  kind === 'text' && /^p\d+(?:\+\d+)*-n?\d+$/.test(id);

/** Of such texts, the footnotes. */
export const isContinuedNote = ({ id }: Pick<AddedText, 'id'>) => /^p\d+(?:\+\d+)*-n\d+$/.test(id);

/** The rule over them, on a page that had none. */
export const isContinuedRule = ({ id }: Pick<AddedText, 'id'>) => /^p\d+(?:\+\d+)*-r\d+$/.test(id);

/** Of a table that has come along: what is drawn around its cells and behind them. `continuedShapes` names it so. */
export const isContinuedShape = ({ id }: Pick<AddedText, 'id'>) => /^p\d+(?:\+\d+)*-t\d+-\d+$/.test(id);

/** What has come to a page and is text of it in the file: see `writeContinued`. */
export type OfText = AddedText | AddedShape;

export const isOfText = (object: AddedObject): object is OfText =>
  isContinued(object) || isContinuedRule(object) || isContinuedShape(object);
