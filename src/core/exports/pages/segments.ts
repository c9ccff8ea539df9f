import type { Point, Rect } from '../../geometry/geometry';
import type { CellPlace } from '../../tables/cellPlace';
import { isFromRight, withWholeNumbers } from '../../text/lines/fromRight';
import { inReadingOrder } from '../../text/lines/readingOrder';
import type { DocxLine, DocxSegment, TextPiece } from './exportPage';

/** A stretch of a line in one look. */
export interface Stretch {
  text: string;
  x: number;
  width: number;
  /** The same without the spaces at its end, which many programs write where a line wraps. */
  inked?: number;
  y?: number;
  size?: number;
  /** Absent where only the engine could read the page. */
  look?: Look;
  cell?: CellPlace | undefined;
  /** The text before it ended there: a gap before a value leads to another cell. */
  startsText?: boolean;
  /** Its font writes spaces, but none stands in the gap before it: thousands would have one. */
  isApart?: boolean;
  /** It begins below others, as all parts of its line do. */
  startsCell?: boolean;
}

export type Look = Omit<TextPiece, 'text'>;

export const endOf = ({ x, width }: Pick<DocxSegment, 'x' | 'width'>) => x + width;

/** Where a segment counts: in areas and zones. */
export const placeOfSegment = ({ y, size }: DocxLine, segment: DocxSegment): Point => [
  segment.x + segment.width / 2,
  (segment.y ?? y) + (segment.size ?? size) / 3,
];

export const boxOfSegment = ({ y, size }: DocxLine, { x, width }: DocxSegment): Rect => [
  x,
  y - 0.25 * size,
  x + width,
  y + 0.8 * size,
];

/** Shares of the text size: a gap leads to the next column from here on, or to the text of an item, or to the next word. */
const [COLUMN_GAP, LABEL_GAP, WORD_GAP] = [1.5, 0.5, 0.2];

/** The gap between the columns of a magazine, in text sizes: no more than between some words. */
const NARROW_GAP = 0.9;
/** A narrower text, in text sizes, is the number or bullet of an item. */
const LEAST_COLUMN = 10;
/** Behind other cells, it is how many there are of the unit that follows. */
const QUANTITY = /^[-−]?[\d\s.,'’]*\d\s*$/;
/** Words stand below each other by chance, but not in so many lines. */
const FEWEST_LINES = 6;
/** As many of these does one count that has a day or a code before it. */
const SURE = 2;

/** Between two amounts or dates, in text sizes: thousands stand nearer to each other. Behind decimals or a unit, none follow. */
const [VALUE_GAP, GAP_AFTER_AMOUNT] = [0.45, 0.2];
const VALUE = /^(?:[^\p{L}]|EUR|CHF|USD|GBP)*\d(?:[^\p{L}]|EUR|CHF|USD|GBP)*$/u;
const ENDED = /\d(?:[.,]\d\d\d?|\s?(?:[€$£%]|EUR|CHF|USD|GBP))\s*$/;

/** Before a value that its page has drawn as a text of its own: behind another one, and behind words. */
const [OWN_VALUE_GAP, OWN_GAP] = [0.3, 0.5];

/** So many figures that end below each other after a gap are a column. So near, in text sizes, they end at one place. */
const [FEWEST_FIGURES, SAME_END] = [4, 0.2];

/** So many signs with a figure among them, such as a day or a code: the numbers of items are shorter, or have points. */
const CODE = /^(?=.*\d)(?!\d+(?:\.\d{1,3})+\.?\s*$)[\p{L}\d/.-]{4,}\s*$/u;

/** A text beside the day or code at the beginning of its row, without a space between them. */
const isBesideCode = (before: string, { startsText, isApart }: Stretch) =>
  (startsText || isApart) && CODE.test(before.trimStart());

/** Where many lines of a page begin anew after a narrow gap, and where the figures do that end below each other. */
export function columnStarts(lines: readonly { size: number; stretches: readonly Stretch[] }[]): number[] {
  const counts = new Map<number, number>();
  const count = (x: number, by = 1) => counts.set(Math.round(x), (counts.get(Math.round(x)) ?? 0) + by);
  const figures: { x: number; end: number; line: unknown; reach: number; isApart: boolean }[] = [];
  for (const line of lines) {
    const { size, stretches } = line;
    const sorted = stretches.toSorted((a, b) => a.x - b.x);
    const isFirst = (x: number) => x <= (sorted[0]?.x ?? 0);
    let [from, end, before] = [Infinity, Infinity, ''];
    for (const stretch of sorted) {
      const { x, text } = stretch;
      const isApart = x - end >= NARROW_GAP * size;
      const isValue = areValues(before, text, x - end, size);
      if (isValue || (isApart && VALUE.test(text)) || isCount(before, stretch))
        figures.push({ x, end: endOf(stretch), line, reach: SAME_END * size, isApart });
      if (isValue) count(x);
      else if (isFirst(from) && isBesideCode(before, stretch)) count(x, SURE);
      else if (isApart) {
        if (end - from >= LEAST_COLUMN * size || (!isFirst(from) && QUANTITY.test(before))) count(x);
        from = x;
      }
      from = Math.min(from, x);
      end = endOf(stretch);
      before = text;
    }
  }
  const isColumn = ({ end, reach }: (typeof figures)[number]) =>
    new Set(figures.flatMap(other => (other.isApart && Math.abs(other.end - end) < reach ? [other.line] : []))).size >=
    FEWEST_FIGURES;
  return [
    ...[...counts].flatMap(([x, count]) => (count >= FEWEST_LINES ? [x] : [])),
    ...figures.filter(isColumn).map(({ x }) => x),
  ];
}

/** As many texts that begin below each other are those of a column, and so near to one place, in points. */
const [FEWEST_CELLS, SAME_PLACE] = [2, 0.4];
/** From the end of a cell to the next one, in text sizes. */
const LEAST_PADDING = 0.25;

/**
 * Marks the texts that begin cells, though those before them fill theirs: all parts of their line begin below others, or end
 * above amounts. Those of a sentence in several looks don't.
 */
export function markCells(lines: readonly { size: number; stretches: readonly Stretch[] }[]): void {
  // A line that stands there several times tells no more than one.
  const different = new Map(lines.map(({ stretches }) => [stretches.map(({ text }) => text).join(), stretches]));
  const texts = [...different.values()].flat().filter(({ startsText }) => startsText);
  const starts = new Places(texts.map(({ x }) => x));
  const ends = new Places(texts.flatMap(one => (VALUE.test(one.text) ? [inkedEnd(one)] : [])));
  for (const { size, stretches } of lines) {
    const [, ...others] = stretches.filter(({ startsText }) => startsText).toSorted((a, b) => a.x - b.x);
    const isApart = ({ x }: Stretch) =>
      stretches.every(other => other.x >= x || x - endOf(other) > LEAST_PADDING * size);
    if (others.every(one => isApart(one) && (starts.areAt(one.x) || ends.areAt(inkedEnd(one)))))
      for (const one of others) one.startsCell = true;
  }
}

class Places {
  private readonly counts = new Map<number, number>();
  constructor(places: readonly number[]) {
    for (const place of places.map(placeIn)) this.counts.set(place, (this.counts.get(place) ?? 0) + 1);
  }
  areAt(place: number): boolean {
    const nearest = placeIn(place);
    const next = place / SAME_PLACE > nearest ? nearest + 1 : nearest - 1;
    return (this.counts.get(nearest) ?? 0) + (this.counts.get(next) ?? 0) >= FEWEST_CELLS;
  }
}
const placeIn = (place: number) => Math.round(place / SAME_PLACE);

const inkedEnd = ({ x, width, inked = width }: Stretch) => x + inked;

const [COUNT, LEADER] = [/^\s*\d+\s*$/, /[.…_·]\s*$/];

/** How many there are of an item, close to its name. A number at the end of dots belongs to them. */
const isCount = (before: string, { text, startsText, isApart }: Stretch) =>
  (startsText || isApart) && COUNT.test(text) && !LEADER.test(before);

/** Two amounts or dates, each of a column of its own. */
const areValues = (before: string, text: string, gap: number, size: number) =>
  gap >= (ENDED.test(before) ? GAP_AFTER_AMOUNT : VALUE_GAP) * size && VALUE.test(before) && VALUE.test(text);

/**
 * The stretches of a line, cut at large gaps, between the cells of a tagged table and where columns start. `fromRight`
 * where the page reads so: then a line that has more French words than others is still one of it.
 */
export function lineSegments(
  stretches: readonly Stretch[],
  size: number,
  starts: readonly number[],
  fromRight: boolean,
): DocxSegment[] {
  const segments: { segment: DocxSegment; parts: Part[]; inkedTo: number }[] = [];
  for (const stretch of stretches.toSorted((a, b) => a.x - b.x)) {
    const { text, x, y, width, look, cell } = stretch;
    const inkedTo = x + (stretch.inked ?? width);
    const last = segments.at(-1);
    const gap = last ? x - endOf(last.segment) : Infinity;
    const before = last?.parts.at(-1)?.text ?? '';
    const isValue = areValues(before, text, gap, size);
    const isOwn =
      stretch.startsText && VALUE.test(text) && gap >= (VALUE.test(before) ? OWN_VALUE_GAP : OWN_GAP) * size;
    const areApart = stretch.isApart && VALUE.test(before) && VALUE.test(text);
    const isSure = isOwn || areApart || (isValue && gap >= VALUE_GAP * size && ENDED.test(before));
    const isInColumn = () => starts.some(start => start <= x + 1 && start > x - gap);
    const isColumn =
      isSure ||
      stretch.startsCell ||
      ((isValue ||
        gap >= NARROW_GAP * size ||
        isCount(before, stretch) ||
        (segments.length === 1 && last?.parts.length === 1 && isBesideCode(before, stretch))) &&
        isInColumn());
    if (!last || gap >= COLUMN_GAP * size || isColumn || !sameCell(last.segment.cell, cell)) {
      const isOther = stretch.size !== undefined && Math.abs(stretch.size - size) > 0.1;
      const segment = {
        text: '',
        x,
        width,
        ...(y !== undefined && { y }),
        ...(isOther && { size: stretch.size }),
        ...(cell && { cell }),
      };
      segments.push({ segment, parts: [{ text, look }], inkedTo });
      continue;
    }
    const { segment, parts } = last;
    if (gap > WORD_GAP * size) {
      if (gap > LABEL_GAP * size && parts.length === 1 && isShort(parts[0])) segment.labelled = x;
      parts.push({ text: ' ', look: parts.at(-1)?.look });
    }
    parts.push({ text, look });
    if (segment.size && stretch.size !== undefined) segment.size = Math.max(segment.size, stretch.size);
    segment.width = Math.max(segment.width, x + width - segment.x);
    last.inkedTo = Math.max(last.inkedTo, inkedTo);
  }
  return segments.flatMap(({ segment, parts, inkedTo }) => {
    const isMixed = fromRight && parts.some(({ text }) => isFromRight(text));
    const read = inReadingOrder(parts, isMixed ? 'right' : undefined);
    const text = read
      .map(part => part.text)
      .join('')
      .replace(/\s+/g, ' ')
      .trim();
    const pieces = tidyPieces(piecesOf(read));
    if (isFromRight(text)) for (const piece of pieces) piece.text = withWholeNumbers(piece.text);
    const whole = isFromRight(text) ? withWholeNumbers(text) : text;
    const width = inkedTo - segment.x;
    return text ? [{ ...segment, width, text: whole, ...(pieces.length && { pieces }) }] : [];
  });
}

/** As the number or bullet of an item is. */
const isShort = (part: Part | undefined) => !!part && part.text.trim().length < 6;

interface Part {
  text: string;
  look: Look | undefined;
}

/** Neighbours in one look are one piece. */
function piecesOf(parts: readonly Part[]): TextPiece[] {
  const pieces: TextPiece[] = [];
  for (const { text, look } of parts) {
    const last = pieces.at(-1);
    if (last && look && sameLook(last, look)) last.text += text;
    else if (look) pieces.push({ text, ...look });
  }
  return pieces;
}

const sameCell = (a: CellPlace | undefined, b: CellPlace | undefined) =>
  a === b || (a?.table === b?.table && a?.row === b?.row && a?.column === b?.column);

export const sameLook = (a: Partial<Record<keyof Look, unknown>>, b: typeof a) =>
  a.font === b.font &&
  a.color === b.color &&
  a.bold === b.bold &&
  a.italic === b.italic &&
  a.script === b.script &&
  a.size === b.size &&
  a.spacing === b.spacing;

/** With single spaces, and none at the ends. */
export function tidyPieces(pieces: readonly TextPiece[]): TextPiece[] {
  const tidy: TextPiece[] = [];
  for (const piece of pieces) {
    const text = piece.text
      .replace(/\s+/g, ' ')
      .replace(/^ /, !tidy.length || tidy.at(-1)?.text.endsWith(' ') ? '' : ' ');
    if (text) tidy.push({ ...piece, text });
  }
  const last = tidy.pop();
  const text = last?.text.trimEnd();
  return last && text ? [...tidy, { ...last, text }] : tidy;
}
