import { dashes, pathOf } from '../../comments/file/contentPaths';
import type { Point, Rect } from '../../geometry/geometry';
import type { PlacedPage, Sheet } from '../sheet';
import { mm } from '../sheetFormats';
import { inBlack, MARK, type MarkLines, NO_LINES } from './markLines';

/** A page in one direction of the sheet, with what is printed of its bleed before and after it. */
interface Span {
  from: number;
  to: number;
  before: number;
  after: number;
}

type Line = readonly [from: Point, to: Point];

/** What lies nearer is apart by rounding only. */
const NEAR = 0.5;

/** A shorter mark guides nobody. */
const SHORTEST = mm(1);

/**
 * Marks in the margins where the sheet is cut, and for "double" also where the bleed ends; nothing is cut at a fold.
 * `inner` adds marks in the blanks between the pages. Returns the lines that other marks have to avoid.
 */
export function drawCropMarks(
  sheet: Sheet,
  placed: readonly PlacedPage[],
  style: 'simple' | 'double',
  folds: MarkLines = NO_LINES,
  inner = false,
): MarkLines {
  if (!placed.length) return NO_LINES;
  const across = placed.map(({ rect: [from, , to], bleed }): Span => {
    return { from, to, before: bleed.left, after: bleed.right };
  });
  const upwards = placed.map(({ rect: [, from, , to], bleed }): Span => {
    return { from, to, before: bleed.bottom, after: bleed.top };
  });
  const [vertical, horizontal] = [cutsOf(across, folds.xs), cutsOf(upwards, folds.ys)];
  const cuts: MarkLines = { xs: vertical.cuts, ys: horizontal.cuts };
  const bleedEnds: MarkLines = { xs: vertical.bleedEnds, ys: horizontal.bleedEnds };

  const [low, high] = [across, upwards].map(spanOfAll) as [Span, Span];
  const block: Rect = [low.from, high.from, low.to, high.to];
  const widest = Math.max(low.before, low.after, high.before, high.after);
  const offset = Math.max(MARK.offset, widest + mm(1));

  const lines = marksAround(block, offset, cuts);
  if (inner) {
    lines.push(...innerMarks(across, upwards, folds.ys));
    lines.push(...innerMarks(upwards, across, folds.xs).map(([from, to]): Line => [turned(from), turned(to)]));
  }
  sheet.write(...inBlack(draw(lines)));
  if (style === 'simple') return cuts;
  sheet.write(...inBlack(dashes([1.5, 1]), draw(marksAround(block, offset, bleedEnds))));
  return { xs: [...cuts.xs, ...bleedEnds.xs], ys: [...cuts.ys, ...bleedEnds.ys] };
}

/** Dashed lines in the margins where a booklet is folded. `block` is the rectangle of all cells of the sheet. */
export function drawFoldMarks(sheet: Sheet, block: Rect, folds: MarkLines) {
  sheet.write(...inBlack(dashes([2, 1.5]), draw(marksAround(block, MARK.offset, folds))));
}

const draw = (lines: readonly Line[]) => `${lines.map(line => pathOf(line)).join(' ')} S`;

const turned = ([x, y]: Point): Point => [y, x];

const spanOfAll = (spans: readonly Span[]): Span => ({
  from: Math.min(...spans.map(({ from }) => from)),
  to: Math.max(...spans.map(({ to }) => to)),
  before: Math.max(...spans.map(({ before }) => before)),
  after: Math.max(...spans.map(({ after }) => after)),
});

const isAwayFrom = (folds: readonly number[]) => (at: number) => folds.every(fold => Math.abs(fold - at) >= NEAR);

/** Where pages end, and where their bleed does: the widest one of those that end on the same line. */
function cutsOf(spans: readonly Span[], folds: readonly number[]) {
  const isCut = isAwayFrom(folds);
  const starts = new Map<number, number>();
  const ends = new Map<number, number>();
  const note = (bleeds: Map<number, number>, at: number, bleed: number) => {
    const line = Math.round(at * 100) / 100;
    if (isCut(line)) bleeds.set(line, Math.max(bleeds.get(line) ?? 0, bleed));
  };
  for (const { from, to, before, after } of spans) {
    note(starts, from, before);
    note(ends, to, after);
  }
  const reach = (bleed: number) => (bleed > 0.01 ? bleed : MARK.bleed);
  const bleedEnds = [
    ...Array.from(starts, ([at, bleed]) => at - reach(bleed)),
    ...Array.from(ends, ([at, bleed]) => at + reach(bleed)),
  ];
  return { cuts: [...new Set([...starts.keys(), ...ends.keys()])], bleedEnds: bleedEnds.filter(isCut) };
}

/** The ends of these lines, in the margins around a block. */
function marksAround([x1, y1, x2, y2]: Rect, offset: number, { xs, ys }: MarkLines): Line[] {
  const end = offset + MARK.length;
  return [
    ...xs.flatMap((x): Line[] => [
      [
        [x, y2 + offset],
        [x, y2 + end],
      ],
      [
        [x, y1 - offset],
        [x, y1 - end],
      ],
    ]),
    ...ys.flatMap((y): Line[] => [
      [
        [x1 - offset, y],
        [x1 - end, y],
      ],
      [
        [x2 + offset, y],
        [x2 + end, y],
      ],
    ]),
  ];
}

/** Along two sides of each page, beyond its corners. The other half of a blank is the neighbour's. */
function innerMarks(along: readonly Span[], beside: readonly Span[], folds: readonly number[]): Line[] {
  const all = spanOfAll(along);
  return along.flatMap((page, index) => {
    const { from, to } = beside[index] as Span;
    return [from, to].filter(isAwayFrom(folds)).flatMap(line => {
      const others = along.filter((_, other) => {
        const { from, to } = beside[other] as Span;
        return other !== index && from <= line + NEAR && to >= line - NEAR;
      });
      const roomOf = (...distances: number[]) => Math.min(...distances.filter(distance => distance >= -NEAR));
      const before = roomOf(page.from - all.from, ...others.map(other => page.from - other.to));
      const after = roomOf(all.to - page.to, ...others.map(other => other.from - page.to));
      return [...innerMark([page.from, line], -1, before), ...innerMark([page.to, line], 1, after)];
    });
  });
}

function innerMark([x, y]: Point, direction: -1 | 1, room: number): Line[] {
  const start = Math.min(MARK.offset, room / 4);
  const length = Math.min(MARK.length, room / 2 - start);
  if (length < SHORTEST) return [];
  return [
    [
      [x + direction * start, y],
      [x + direction * (start + length), y],
    ],
  ];
}
