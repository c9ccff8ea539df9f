import { reachOf } from '../../text/glyphs/letterShape';
import { isMiddleIn, type PixelBox, surround } from '../picture/pixelBox';
import type { EngineWord } from './engineWord';
import { MIN_CONFIDENCE } from './recognizeText';

/** A line on a picture, or the part of one that belongs to a column. */
export interface ReadLine {
  /** From its left end to its right one. */
  baseline: PixelBox;
  words: readonly EngineWord[];
}

/** What else the picture tells of a place. */
export interface Surroundings {
  /** Undefined beside tables. */
  cellAt(box: PixelBox): PixelBox | undefined;
  /** The shade of what its letters stand on. */
  groundAt(box: PixelBox): number;
  /** Dark bars, such as those over redacted words: they are no text, and part what stands beside them. */
  bars: readonly PixelBox[];
}

/** The height of most words without an accent, in shares of the font size. The limits below are multiples of it. */
const HEIGHT = 0.85;
const COLUMN_GAP = 1.6;
/** Wider than between words. Where a long text leaves no more to the next column, the rows around tell that there is one. */
const NARROW_GAP = 0.6;
const SAME_EDGE = 0.2;
const ROWS_AROUND = 12;
const LIKE_HEIGHT = [0.85, 1.18] as const;
/** A doubtful word so high is text like the sure ones beside it: at the end of a line it may be a year. */
const LIKE_NEIGHBOURS = [0.75, 1.35] as const;
const STEP = [0.5, 1.8] as const;
const SAME_LEFT = 1.2;
/** Between the shades of two grounds. */
const OTHER_GROUND = 50;

/** Between two columns, in a row that leaves much room there. */
interface ColumnGap {
  /** Where the text before it ends, and where the one after it begins and ends. */
  before: number;
  after: number;
  end: number;
  /** How far down its row is. */
  y: number;
}

interface Piece extends ReadLine {
  /** Without what is no text at its ends. */
  box: PixelBox;
  height: number;
  /** The bottom of its baseline. */
  bottom: number;
  cell: PixelBox | undefined;
  ground: number;
}

/**
 * Lines that stand below each other in a column, and look alike, are a block. What another one lies in never is: with a new
 * text, the picture of the whole block goes.
 */
export function groupLines(lines: readonly ReadLine[], surroundings: Surroundings): ReadLine[][] {
  const blocks: Piece[][] = [];
  const { bars } = surroundings;
  const gaps = lines.flatMap(line => columnGaps(line, bars));
  const pieces = lines.flatMap(line => splitColumns(line, gaps, surroundings));
  const isFree = (block: readonly Piece[]) => {
    const around = surround(block.map(({ box }) => box));
    const { x0, y0, x1, y1 } = around;
    const reaches = ({ box, height }: Pick<Piece, 'box' | 'height'>) =>
      Math.min(x1, box.x1) - Math.max(x0, box.x0) > 0 && Math.min(y1, box.y1) - Math.max(y0, box.y0) > height / 4;
    return (
      !pieces.some(piece => reaches(piece) && !block.includes(piece)) &&
      !bars.some(box => reaches({ box, height: box.y1 - box.y0 }) && !isMiddleIn(around, box))
    );
  };
  for (const piece of pieces.sort((a, b) => a.bottom - b.bottom || a.box.x0 - b.box.x0)) {
    const host = blocks.find(block => isNext(block.at(-1) as Piece, piece) && isFree([...block, piece]));
    if (host) host.push(piece);
    else blocks.push([piece]);
  }
  return blocks.map(wordsWithin).filter(block => block.length);
}

const inOrder = (words: readonly EngineWord[]) => words.toSorted((a, b) => a.bbox.x0 - b.bbox.x0);

function columnGaps({ words }: ReadLine, bars: readonly PixelBox[]): ColumnGap[] {
  const least = COLUMN_GAP * heightOf(words);
  const gaps: ColumnGap[] = [];
  let before: PixelBox | undefined;
  for (const { bbox } of inOrder(words)) {
    const last = gaps.at(-1);
    if (before && bbox.x0 - before.x1 > least && !arePartedBy(bars, before, bbox))
      gaps.push({ before: before.x1, after: bbox.x0, end: bbox.x1, y: bbox.y1 });
    else if (last) last.end = bbox.x1;
    before = bbox;
  }
  return gaps;
}

/** Whether a bar lies between two words of a line, or around one of them. */
const arePartedBy = (bars: readonly PixelBox[], last: PixelBox, next: PixelBox) =>
  bars.some(bar => {
    const isBetween = isMiddleIn({ ...surround([last, next]), x0: bar.x0, x1: bar.x1 }, bar);
    const [middle, end] = [(last.x0 + last.x1) / 2, (next.x0 + next.x1) / 2];
    const [before, after] = [isMiddleIn(last, bar), isMiddleIn(next, bar)];
    return before !== after || (!before && isBetween && bar.x0 > middle && bar.x1 < end);
  });

/** Whether two words that follow each other stand in two columns. */
function areApart({ bbox: last }: EngineWord, { bbox: next }: EngineWord, height: number, gaps: readonly ColumnGap[]) {
  const room = next.x0 - last.x1;
  if (room > COLUMN_GAP * height) return true;
  if (room < NARROW_GAP * height) return false;
  const isSame = (a: number, b: number) => Math.abs(a - b) < SAME_EDGE * height;
  return gaps.some(
    ({ before, after, end, y }) =>
      Math.abs(y - next.y1) < ROWS_AROUND * height &&
      (isSame(before, last.x1) || isSame(after, next.x0) || isSame(end, next.x1)),
  );
}

function splitColumns(
  { words, baseline }: ReadLine,
  gaps: readonly ColumnGap[],
  { cellAt, groundAt, bars }: Surroundings,
): Piece[] {
  const height = heightOf(words);
  const parts: EngineWord[][] = [];
  for (const word of inOrder(words)) {
    const last = parts.at(-1)?.at(-1);
    const isNear = last && !areApart(last, word, height, gaps) && !arePartedBy(bars, last.bbox, word.bbox);
    if (isNear && cellAt(last.bbox) === cellAt(word.bbox)) parts.at(-1)?.push(word);
    else parts.push([word]);
  }
  return parts.flatMap(words => {
    const sure = words.filter(isSure);
    if (!sure.length) return [];
    const isAsHigh = (word: EngineWord) => {
      const ratio = heightOf([word]) / heightOf(sure);
      return ratio >= LIKE_NEIGHBOURS[0] && ratio <= LIKE_NEIGHBOURS[1];
    };
    const text = words.filter(word => isSure(word) || (hasLetters(word) && isAsHigh(word)));
    const box = surround(text.map(({ bbox }) => bbox));
    const slope = (baseline.y1 - baseline.y0) / (baseline.x1 - baseline.x0 || 1);
    const bottom = baseline.y0 + slope * (box.x0 - baseline.x0);
    return [{ baseline, words, box, height: heightOf(sure), bottom, cell: cellAt(box), ground: groundAt(box) }];
  });
}

function isNext(last: Piece, piece: Piece) {
  const ratio = piece.height / last.height;
  const step = (piece.bottom - last.bottom) / last.height;
  const common = Math.min(last.box.x1, piece.box.x1) - Math.max(last.box.x0, piece.box.x0);
  const narrower = Math.min(last.box.x1 - last.box.x0, piece.box.x1 - piece.box.x0);
  return (
    last.cell === piece.cell &&
    Math.abs(last.ground - piece.ground) < OTHER_GROUND &&
    ratio >= LIKE_HEIGHT[0] &&
    ratio <= LIKE_HEIGHT[1] &&
    step > STEP[0] &&
    step <= STEP[1] * Math.max(1, ratio) &&
    (Math.abs(piece.box.x0 - last.box.x0) < SAME_LEFT * last.height || common > narrower / 2)
  );
}

/**
 * Doubtful words stay where the block surrounds them: with another text, the picture of the whole block goes. Beside it
 * they are specks and pictures. So is a first or last line without letters.
 */
function wordsWithin(block: readonly Piece[]): ReadLine[] {
  const { x0, x1 } = surround(block.map(({ box }) => box));
  const isWithin = ({ bbox }: EngineWord) => bbox.x0 >= x0 && bbox.x1 <= x1;
  const lines = block.map(({ baseline, words }) => ({
    baseline,
    words: words.filter(word => isSure(word) || (isWithin(word) && hasLetters(word))),
  }));
  const speaks = lines.map(({ words }) => words.some(hasLetters));
  return lines.slice(Math.max(0, speaks.indexOf(true)), speaks.lastIndexOf(true) + 1);
}

const isSure = ({ confidence }: EngineWord) => confidence >= MIN_CONFIDENCE;
const hasLetters = ({ text }: Pick<EngineWord, 'text'>) => /[\p{L}\p{N}]/u.test(text);

function heightOf(words: readonly EngineWord[]): number {
  const sizes = words.map(({ text, bbox }) => {
    const { above, below } = reachOf(text);
    return (bbox.y1 - bbox.y0) / (above - below);
  });
  return HEIGHT * (sizes.sort((a, b) => a - b)[sizes.length >> 1] ?? 0);
}
