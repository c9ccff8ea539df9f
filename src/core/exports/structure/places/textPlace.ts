import type { ColumnEdges, TextPlace } from '../exportStructure';

export interface PlacedLine {
  x1: number;
  x2: number;
  /** The width of its first word with a space, which the line above had no room for. */
  word: number;
}

/** In points: ends that differ by less stand below each other. */
const SAME = 2;
/** What a line needs more than its letters, so that it doesn't wrap. */
const SLACK = 1;
/** The same for one that is stretched to the edge. */
const TIGHT = 0.3;
/** The width of a word is estimated: as much of it is certain. */
const SURE = 0.8;
/** A smaller indent is none. */
const LEAST = 1.5;

interface Surroundings {
  /** Most paragraphs of the document are. */
  isJustified?: boolean;
  /** Any text that ends at the right edge of a cell, and doesn't fill it, belongs there. */
  isCell?: boolean;
}

/** Where a text stands between two edges, so that its lines end where they do. */
export function placeText(
  lines: readonly PlacedLine[],
  { left, right }: ColumnEdges,
  { isJustified = false, isCell = false }: Surroundings = {},
): TextPlace {
  const [first, ...others] = lines;
  if (!first) return {};
  const width = right - left;
  const rooms = lines.map(({ x1, x2 }) => [x1 - left, right - x2] as const);
  const isCentred = rooms.every(([a, b]) => Math.abs(a - b) < 2 * SAME + 0.02 * a);
  if (isCentred && rooms.some(([a]) => a > Math.max(0.04 * width, LEAST))) return { align: 'center' };
  const isRight = rooms.every(([, b]) => Math.abs(b) < SAME);
  const [nearest, furthest] = [Math.min(...rooms.map(([a]) => a)), Math.max(...rooms.map(([a]) => a))];
  // Only its first line begins further to the right.
  const isIndented = others.length > 0 && rooms.slice(1).every(([a]) => a < SAME);
  if (
    isRight &&
    !isIndented &&
    (others.length ? furthest - nearest > SAME : nearest > (isCell ? 2 * SAME : 0.3 * width))
  ) {
    return { align: 'right' };
  }

  const indent = Math.min(...(others.length ? others : lines).map(({ x1 }) => x1)) - left;
  const firstLine = first.x1 - left - indent;
  // A short line is none of a text that could fill the column.
  const mayFill = others.length > 0 || first.x2 - left > 0.5 * width;
  const { room, align } = endOf(lines, right, isJustified && mayFill);
  return {
    ...(align && { align }),
    ...(Math.abs(indent) > LEAST && { indent }),
    ...(room && { indentRight: room }),
    ...(Math.abs(firstLine) > LEAST && { firstLine }),
  };
}

/** Any edge between the longest line and the next word of the others gives the same lines. */
function endOf(lines: readonly PlacedLine[], right: number, isJustified: boolean) {
  const reach = Math.max(...lines.map(({ x2 }) => x2));
  const wrapped = lines.slice(0, -1);
  const isFull = wrapped.every(({ x2 }) => reach - x2 < SAME);
  if (isFull && (wrapped.length > 2 || (isJustified && (wrapped.length !== 1 || Math.abs(right - reach) < SAME)))) {
    // The last line, or the only one, may be shorter than the others.
    const isNear = wrapped.length ? Math.abs(right - reach) < LEAST : reach < right;
    return { align: 'justify' as const, room: isNear && reach < right - TIGHT ? 0 : right - reach - TIGHT };
  }
  if (right < reach + SLACK) return { room: right - reach - SLACK };
  const most = Math.min(...wrapped.map(({ x2 }, at) => x2 + SURE * (lines[at + 1]?.word ?? 0)));
  return { room: right < most ? 0 : right - Math.max(reach + SLACK, reach + 0.3 * (most - reach)) };
}
