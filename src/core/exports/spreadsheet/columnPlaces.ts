/*
 * Assigns table headings to columns, where `places[line][at]` is the column of the segment at the
 * same position in `lines`. The leading lines made up of nothing but names count as headings, and
 * the first line with anything else ends them. Headings are moved by comparing them with each
 * other, with the extents of the texts below, or with the heading line that has the most segments.
 * A move that would upset the order or put two headings of a line in one column is mostly dropped,
 * and the input arrays stay as they were.
 */
import { endOf } from '../pages/segments';
import { isName } from '../structure/sentences';
import { type Band, isIn } from '../structure/tables/bands';
import { PITCH } from '../structure/tables/upperLines';
import type { PageBlock } from './pageBlocks';
import type { SheetLine } from './sheetLines';
import type { WordSegment } from './wordSegments';

/** In points. */
export const ALIGNED = 1;

export const areDistinct = (places: readonly number[]) => new Set(places).size === places.length;

/** Where the texts of its columns are. */
export function bandsIn({ lines, places }: PageBlock): Map<number, Band> {
  const bands = new Map<number, Band>();
  for (const [line, { segments }] of lines.entries()) {
    for (const [index, segment] of segments.entries()) {
      const column = places[line]?.[index] ?? 0;
      const { x1, x2 } = bands.get(column) ?? { x1: Infinity, x2: -Infinity };
      // A text that spans several columns would widen the band of its first one over its
      // neighbours, so it doesn't count.
      if ((segment.cell?.span ?? 1) === 1)
        bands.set(column, { x1: Math.min(x1, segment.x), x2: Math.max(x2, endOf(segment)) });
    }
  }
  return bands;
}

/** Where two headings stand apart in one column and the next one has none, the one on the right is of that. */
export function withNamedColumns(table: PageBlock): PageBlock {
  const { lines, places, bands = [] } = table;
  // This is -1 if all lines are names; the slice below is then empty and the table comes back
  // unchanged.
  const end = lines.findIndex(({ segments }) => !segments.every(isName));
  const names = lines
    .slice(0, Math.max(0, end))
    .flatMap(({ segments }, line) => segments.map((name, at) => ({ name, column: places[line]?.[at] ?? 0 })));
  const isOfNext = (name: WordSegment, column: number) => {
    const others = names.filter(other => other.column === column && other.name !== name);
    // Without `bands` no column counts as free, so nothing moves.
    const isFree = column + 1 < bands.length && !names.some(other => other.column === column + 1);
    // Only the rightmost can pass: with headings in columns 0, 1 and 1 of three, the last goes to
    // 2.
    return isFree && others.length > 0 && others.every(other => endOf(other.name) < name.x);
  };
  const moved = new Set(names.flatMap(({ name, column }) => (isOfNext(name, column) ? [name] : [])));
  if (!moved.size) return table;
  const placesOf = ({ segments }: SheetLine, line: number) =>
    segments.map((segment, at) => (places[line]?.[at] ?? 0) + Number(moved.has(segment)));
  return { ...table, places: lines.map(placesOf) };
}

/** As many headings as there are columns below them stand above these, though all lie beside the amounts. */
export function withOwnHeadings(table: PageBlock): PageBlock {
  const { lines, places } = table;
  const end = Math.max(
    0,
    lines.findIndex(({ segments }) => !segments.every(isName)),
  );
  const names = places.slice(0, end);
  const most = names.findIndex(line => names.every(other => other.length <= line.length));
  const headings = names[most] ?? [];
  const below = bandsIn({ lines: lines.slice(end), places: places.slice(end), isTable: true });
  const columns = [...below.keys()].sort((a, b) => a - b);
  // Ranks can only be matched one to one, and columns that agree already need no change.
  if (headings.length !== columns.length || headings.every((column, at) => column === columns[at])) return table;
  const areBeside = lines[most]?.segments.every((segment, at) =>
    [...below].every(([column, band]) => column === columns[at] || !isIn(segment, band)),
  );
  // By rank from the left: headings in 0, 2 and 3 above columns 0, 1 and 2 give 2 → 1 and 3 → 2.
  const own = new Map(headings.map((column, at) => [column, columns[at] ?? column]));
  const moved = names.map(line => line.map(column => own.get(column) ?? column));
  // A shorter heading line may hold a column that isn't in the map, and a moved one could land on
  // it.
  return areBeside && moved.every(areDistinct) ? { ...table, places: [...moved, ...places.slice(end)] } : table;
}

/**
 * The lines of a long heading stay in one column, though one may be nearer to another: "Taux" above "patronal". The line with the
 * most headings tells where the others stand.
 */
export function withWholeNames(lines: readonly SheetLine[], places: readonly number[][]): number[][] {
  const found = [...places];
  const end = lines.findIndex(({ segments }) => !segments.every(isName));
  const names = lines.slice(0, Math.max(0, end));
  const most = names.findLastIndex(({ segments }) => names.every(other => other.segments.length <= segments.length));
  const align = (at: number, from: number) => {
    const [line, next] = [lines[at] as SheetLine, lines[from] as SheetLine];
    if (Math.abs(line.y - next.y) > PITCH * line.size) return;
    const moved = line.segments.map((name, index) => {
      const beside = next.segments.findIndex(
        one => Math.abs(one.x - name.x) < ALIGNED || Math.abs(endOf(one) - endOf(name)) < ALIGNED,
      );
      // Where nothing is aligned, `beside` is -1, which finds no place, so the name keeps its own.
      return found[from]?.[beside] ?? places[at]?.[index] ?? 0;
    });
    // Columns must still rise from left to right, or the whole line stays as it was.
    if (moved.every((column, index) => !index || column > (moved[index - 1] ?? 0))) found[at] = moved;
  };
  // Outwards from the fullest line, since each line takes its places from the neighbour that was
  // settled just before.
  for (let at = most - 1; at >= 0; at--) align(at, at + 1);
  for (let at = most + 1; at < names.length; at++) align(at, at - 1);
  const full = names[most]?.segments ?? [];
  for (const [at, { segments }] of names.slice(0, Math.max(0, most)).entries()) {
    const first = segments.map((name, index) => firstOfGroup(name, found[at]?.[index] ?? 0, full, found[most] ?? []));
    // One name that is not between two headings leaves the whole line alone.
    if (segments.length > 1 && !first.includes(undefined)) found[at] = first.map(column => column ?? 0);
  }
  return found;
}

/** Where the name of two columns stands between their headings, and not above one of them, the first of these. */
function firstOfGroup(name: WordSegment, column: number, headings: readonly WordSegment[], places: readonly number[]) {
  const at = places.indexOf(column);
  const [before, own] = [headings[at - 1], headings[at]];
  // `at` is -1 for a column without a heading in the fullest line. The two headings must be in
  // adjacent columns, and the group can't begin with the line's first heading.
  if (!before || !own || at < 2 || places[at - 1] !== column - 1) return undefined;
  const isAligned = Math.abs(name.x - own.x) < ALIGNED || Math.abs(endOf(name) - endOf(own)) < ALIGNED;
  const room = name.size / 2;
  // With size 10 and headings centred at 100 and 160, the middle of the name must lie between 105
  // and 155.
  const isBetween = middleOf(name) > middleOf(before) + room && middleOf(name) < middleOf(own) - room;
  return isBetween && !isAligned ? column - 1 : undefined;
}

const middleOf = ({ x, width }: WordSegment) => x + width / 2;
