import { areaOf, centerOf, inflate, type Rect, shareInside, unionOf } from '../../geometry/geometry';
import { type LayoutLine, type LayoutRun, type LayoutSegment, PAD } from './layoutLines';
import type { ReadingZone, ZoneType } from './readingZone';
import { createZone, sortZones, zoneAt } from './readingZones';
import { textColumns } from './textColumns';

/** What stands together in a line. */
interface Piece {
  rect: Rect;
  /** Of the baseline. */
  y: number;
  size: number;
  bold: boolean;
  text: string;
}

/** Lines that belong together. */
interface Block {
  rect: Rect;
  size: number;
  last: Piece;
  /** From the line before to the last one. */
  step: number;
}

/**
 * Proposes zones for a page: headings and paragraphs for the text around the tables and lists of `layout`, and figures
 * for the images.
 */
export function detectZones(
  runs: readonly LayoutRun[],
  images: readonly Rect[] = [],
  layout: readonly ReadingZone[] = [],
): ReadingZone[] {
  const columns = textColumns(runs).map(lines =>
    lines.flatMap(piecesOf).filter(({ rect }) => zoneAt(layout, ...centerOf(rect)) < 0),
  );
  const typeOf = headingTypes(columns.flat());
  const texts = withoutInner(columns.flatMap(blocksOf).map(({ size, rect }) => ({ type: typeOf(size), rect })));
  const rects = apart(
    texts.map(({ rect }) => rect),
    layout.map(({ rect }) => rect),
  );
  return sortZones([
    ...texts.map(({ type }, index) => createZone(rects[index] as Rect, type)),
    ...images.map(rect => createZone(rect, 'Figure')),
    ...layout,
  ]);
}

const piecesOf = ({ segments, y }: LayoutLine): Piece[] =>
  segments.map(segment => {
    const size = sizeOf(segment);
    const { x1, x2, bold, text } = segment;
    return { rect: [x1, y - 0.22 * size, x2, y + 0.85 * size], y, size, bold, text };
  });

/** The text size of a segment's longest run. */
const sizeOf = ({ runs }: LayoutSegment) =>
  runs.reduce((longest, run) => (run.x2 - run.x1 > longest.x2 - longest.x1 ? run : longest)).size;

/** Sizes well above that of most of the text are those of headings, the largest of the first level. */
function headingTypes(pieces: readonly Piece[]): (size: number) => ZoneType {
  const widths = new Map<number, number>();
  for (const { rect, size } of pieces) {
    const rounded = Math.round(size * 2) / 2;
    widths.set(rounded, (widths.get(rounded) ?? 0) + rect[2] - rect[0]);
  }
  const [body] = [...widths].reduce((most, entry) => (entry[1] > most[1] ? entry : most), [12, 0]);
  const sizes = [...widths.keys()].filter(size => size >= 1.2 * body).sort((a, b) => b - a);
  return size => {
    const rank = size < 1.2 * body ? -1 : sizes.findIndex(heading => Math.abs(heading - size) <= 0.05 * size);
    if (rank < 0) return 'P';
    return rank === 0 ? 'H1' : rank === 1 ? 'H2' : 'H3';
  };
}

/** In font sizes: pieces that stand no lower are on one line. */
const SAME_LINE = 0.4;
/** Before a heading or an item. */
const MARKER = /^\s*(?:\S{1,2}|\w{1,4}[.)]|\d[\d.]*)\s*$/u;

/** Lines of one size that follow each other at the same distance. */
function blocksOf(pieces: readonly Piece[]): Block[] {
  const blocks: Block[] = [];
  let near: Block[] = [];
  for (const piece of pieces) {
    near = near.filter(({ last }) => last.y - piece.y <= 3 * Math.max(last.size, piece.size));
    const block = near.find(before => goesOn(before, piece));
    if (block) {
      block.rect = unionOf(block.rect, piece.rect);
      const step = block.last.y - piece.y;
      if (step > SAME_LINE * piece.size) block.step = step;
      block.last = piece;
      continue;
    }
    const started: Block = { rect: piece.rect, size: piece.size, last: piece, step: Infinity };
    blocks.push(started);
    near.push(started);
  }
  return blocks;
}

function goesOn({ rect: [left, , right], last, step: before }: Block, piece: Piece) {
  const size = Math.max(last.size, piece.size);
  if (Math.abs(last.size - piece.size) > 0.15 * size) return false;
  const step = last.y - piece.y;
  if (step < SAME_LINE * size) {
    const gap = piece.rect[0] - last.rect[2];
    return gap > -size && gap <= (MARKER.test(last.text) ? 3 : 1) * size;
  }
  const isBelow = Math.min(right, piece.rect[2]) > Math.max(left, piece.rect[0]);
  if (!isBelow || step > Math.min(2.27 * size, before + 0.25 * size)) return false;
  return !beginsAnew(last, piece, Math.max(right, piece.rect[2]));
}

/** Whether a paragraph or a heading ends with one line, and another one begins with the next. */
function beginsAnew(above: Piece, piece: Piece, right: number) {
  const [word = ''] = /^\s*\S+/.exec(piece.text) ?? [];
  const wordWidth = ((piece.rect[2] - piece.rect[0]) * word.length) / piece.text.length;
  const hadRoom = above.rect[2] + wordWidth + 0.5 * piece.size < right;
  const isSentence = /[.!?…:;]\P{L}{0,2}$/u.test(above.text) && /^\P{L}{0,3}\p{Lu}/u.test(piece.text);
  if (above.bold !== piece.bold) return hadRoom || isSentence;
  return isSentence && (hadRoom || piece.rect[0] - above.rect[0] > 0.8 * piece.size);
}

/** Raised numbers and the like lie in the text around them. */
function withoutInner<Text extends { rect: Rect }>(texts: readonly Text[]): Text[] {
  const others = neighbours(texts.map(({ rect }) => rect));
  return texts.filter(
    ({ rect }) => !others(rect).some(other => areaOf(other) > 2 * areaOf(rect) && shareInside(rect, other) > 0.5),
  );
}

/** Grown by a margin, as far as the neighbours leave room. */
function apart(rects: readonly Rect[], fixed: readonly Rect[]): Rect[] {
  const others = neighbours(rects);
  return rects.map(rect => {
    let grown = inflate(rect, PAD);
    for (const other of others(rect)) grown = keepClear(grown, rect, other, 0.5);
    for (const other of fixed) grown = keepClear(grown, rect, other, 1);
    return grown;
  });
}

/** In points. */
const SHELF = 40;

/** Finds those at the height of a rectangle, since a map has thousands. */
function neighbours(rects: readonly Rect[]): (rect: Rect) => Rect[] {
  const shelvesOf = ([, y1, , y2]: Rect) => {
    const lowest = Math.floor((y1 - 2 * PAD) / SHELF);
    return Array.from({ length: Math.floor((y2 + 2 * PAD) / SHELF) - lowest + 1 }, (_, index) => lowest + index);
  };
  const shelves = new Map<number, Rect[]>();
  for (const rect of rects) {
    for (const shelf of shelvesOf(rect)) {
      const there = shelves.get(shelf);
      if (there) there.push(rect);
      else shelves.set(shelf, [rect]);
    }
  }
  return rect =>
    [...new Set(shelvesOf(rect).flatMap(shelf => shelves.get(shelf) ?? []))].filter(other => other !== rect);
}

/** Ends a rectangle somewhere between its text and a neighbour: at 1 where that one begins. */
function keepClear([x1, y1, x2, y2]: Rect, text: Rect, other: Rect, share: number): Rect {
  const across = Math.min(text[2], other[2]) - Math.max(text[0], other[0]);
  const down = Math.min(text[3], other[3]) - Math.max(text[1], other[1]);
  const between = (from: number, to: number) => from + (to - from) * share;
  const [isRight, isAbove] = [other[0] + other[2] > text[0] + text[2], other[1] + other[3] > text[1] + text[3]];
  if (across > down) {
    return isAbove
      ? [x1, y1, x2, Math.min(y2, between(text[3], other[1]))]
      : [x1, Math.max(y1, between(text[1], other[3])), x2, y2];
  }
  return isRight
    ? [x1, y1, Math.min(x2, between(text[2], other[0])), y2]
    : [Math.max(x1, between(text[0], other[2])), y1, x2, y2];
}
