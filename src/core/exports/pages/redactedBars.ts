// A bar for each redacted place in the lines of a page: without it, a sentence would read as if it were whole.
import { groupBy } from '../../../shared/groupBy';
import { heaviest } from '../../../shared/heaviest';
import { areaOf, dot, IDENTITY, moveAlong, type Point, type Rect, rectCorners } from '../../geometry/geometry';
import { glyphEnd, isBlank } from '../../text/lines/cells';
import type { FragmentStyle, PlacedGlyph, TextCell, TextFragment } from '../../text/pageText';
import { withoutBlanks } from './pageLines';
import type { RedactedArea } from './redactedAreas';

/** What a bar is made of, and how wide Arial and Times have it, in font sizes. */
const [SIGN, SIGN_WIDTH] = ['█', 0.7];

// All below are in font sizes.
/** A bar so near to a word stands in its sentence. */
const NEAR = 0.5;
/** Of the angle between two texts that may stand on one line. */
const LEVEL_COSINE = 0.995;
/** Where a text stands as high as a bar. */
const LEVEL = 0.35;
/** Of its letters, a box covers so much above the baseline, and may leave so much below it. */
const [ABOVE, BELOW] = [0.45, 0.1];
/** From one line to the next; a higher box covers more than one. */
const [LINE, HIGHEST] = [1.2, 1.9];
/** So far the letters on a box may reach over it. */
const EDGE = 0.05;
/** A part of a drawing may be as narrow as a letter, and no wider than it is high; or as low as a thick line. */
const [NARROW, LOW] = [1.2, 0.6];
/** Beside a code or a letter that reaches under the box, a shorter rest is none. */
const LEAST = 0.12;

/** The direction of writing, and up from there. */
type Axes = Pick<FragmentStyle, 'u' | 'n'>;

type Range = readonly [from: number, to: number];

/** A text, or a bar, as its line has it: along that, and across. */
interface Placed {
  run: TextFragment;
  along: Range;
  y: number;
}

interface Box {
  area: RedactedArea;
  along: Range;
  across: Range;
  written: readonly Placed[];
}

/** `run` is the text that it looks like. */
interface Bar extends Placed {
  /** What it stands beside: that, or the code on its box. */
  next: TextFragment;
  area: RedactedArea;
  size: number;
}

/** The same with a text for each bar, beside the one that it goes with. `drawn` tells the operations that paint them. */
export function withBars(all: readonly TextFragment[], found: readonly RedactedArea[]) {
  const drawn = new Set<number>();
  const areas = found.length ? withoutDrawings(found, all) : [];
  if (!areas.length) return { runs: all, drawn };
  const last = areas.filter(({ isLast }) => isLast);
  const runs = withoutBlanks(
    all,
    last.map(({ rect }) => rect),
  );
  const axes = axesOf(runs);
  if (!axes) return { runs, drawn };
  const { u, n } = axes;
  const placeOf = (run: TextFragment) => placed(run, axes);
  const texts = new Set(runs.filter(run => dot(run.style.u, u) > LEVEL_COSINE && !isEmpty(run)).map(placeOf));
  const boxes = areas.map((area): Box => {
    const [along, across] = [rangeOf(area.rect, u), rangeOf(area.rect, n)];
    const isOn = ({ run, y }: Placed) => {
      const edge = EDGE * run.style.fs;
      return isWithin(lettersOf(run, axes), [along[0] - edge, along[1] + edge]) && isWithin([y, y], across);
    };
    return { area, along, across, written: [...texts].filter(isOn) };
  });
  // What is written on a box has a height of its own, and tells nothing of the lines.
  for (const { area, written } of boxes) if (area.isLast) for (const text of written) texts.delete(text);
  const around = [...texts];
  const bars: Bar[] = [];
  // A name may be covered by itself, and once more with the address that it is in.
  for (const box of boxes.sort((a, b) => areaOf(b.area.rect) - areaOf(a.area.rect)))
    if (around.length) bars.push(...barsOf(box, around, bars, axes));
  const beside = groupBy(
    bars.sort((a, b) => a.along[0] - b.along[0]),
    ({ next }) => next,
  );
  for (const { area } of bars) drawn.add(area.rank);
  const write = (bar: Bar) => textOf(bar, axes);
  const withAll = runs.flatMap(run => {
    const own = beside.get(run);
    if (!own) return run;
    const [from] = placeOf(run).along;
    const isBefore = (bar: Bar) => bar.along[0] < from;
    return [...own.filter(isBefore).map(write), run, ...own.filter(bar => !isBefore(bar)).map(write)];
  });
  return { runs: withAll, drawn };
}

const isEmpty = ({ cells }: TextFragment) => cells.every(({ text }) => isBlank(text));

/** Of most letters: some may be slanted. */
function axesOf(runs: readonly TextFragment[]): Axes | undefined {
  const written = runs.filter(run => !isEmpty(run));
  const directionOf = ({ style }: TextFragment) => style.u.map(part => Math.round(part * 100)).join();
  const main = heaviest(written.map(run => [directionOf(run), run.glyphs.length]));
  return written.find(run => directionOf(run) === main)?.style;
}

/** Codes, plans, charts and legends consist of boxes too. Where one of them is no word's, only those in a sentence count. */
function withoutDrawings(areas: readonly RedactedArea[], runs: readonly TextFragment[]): RedactedArea[] {
  const axes = axesOf(runs);
  const size = heaviest(runs.map(({ style, glyphs }) => [style.fs, glyphs.length]));
  if (!axes || !size) return [...areas];
  const isPart = ({ rect, isCover }: RedactedArea) => {
    const [width, height] = [axes.u, axes.n].map(direction => {
      const [from, to] = rangeOf(rect, direction);
      return to - from;
    }) as [number, number];
    return !isCover && (height < LOW * size || width <= Math.min(NARROW * size, height));
  };
  const isDrawing = areas.some(area => area.isLast && isPart(area));
  return areas.flatMap(area => (isPart(area) ? [] : { ...area, isLast: area.isLast && (area.isCover || !isDrawing) }));
}

/** From the first letter to the last, without the blanks around them. */
function lettersOf({ cells }: TextFragment, axes: Axes): Range {
  const ends = cells.flatMap(cell => letterIn(cell, axes)).flat();
  return [Math.min(...ends), Math.max(...ends)];
}

function placed(run: TextFragment, { u, n }: Axes): Placed {
  const { glyphs, style } = run;
  const [first, last] = [glyphs[0].origin, glyphEnd(glyphs.at(-1) as PlacedGlyph, style)];
  return { run, along: [dot(first, u), dot(last, u)], y: dot(first, n) };
}

function rangeOf(rect: Rect, direction: Point): Range {
  const places = rectCorners(rect).map(corner => dot(corner, direction));
  return [Math.min(...places), Math.max(...places)];
}

const isWithin = ([from, to]: Range, [start, end]: Range) => from > start && to < end;

const gapBetween = ([a1, a2]: Range, [b1, b2]: Range) => Math.max(a1 - b2, b1 - a2, 0);

const nearest = (texts: readonly Placed[], distance: (text: Placed) => number) =>
  texts.reduce((best, text) => (distance(text) < distance(best) ? text : best));

function barsOf(
  { area, along, across: [low, high], written }: Box,
  texts: readonly Placed[],
  others: readonly Bar[],
  axes: Axes,
) {
  // A ground is written on.
  if (!area.isLast && written.length) return [];
  const onLine = texts.filter(({ y, run: { style } }) => y > low - BELOW * style.fs && y + ABOVE * style.fs < high);
  const beside = onLine.length
    ? nearest(onLine, text => gapBetween(text.along, along))
    : nearest(texts, text => Math.abs(text.y - low) + gapBetween(text.along, along) / 100);
  const size = Math.min(beside.run.style.fs, high - low);
  const isLow = high - low < HIGHEST * size;
  if (!area.isLast && !(onLine.length && isLow && gapBetween(beside.along, along) < NEAR * size)) return [];

  const ys = isLow ? [onLine.length ? beside.y : (low + high) / 2 - 0.3 * size] : linesIn(low, high, size, onLine);
  const lettersIn = ({ run }: Placed) => run.cells.flatMap(cell => letterIn(cell, axes));
  const ends = written.flatMap(text => text.along);
  const code = ends.length ? [[Math.min(...ends), Math.max(...ends)] as const] : [];
  return ys.flatMap((y): Bar[] => {
    const isLevel = (text: Placed) => Math.abs(text.y - y) < LEVEL * size;
    const level = texts.filter(isLevel);
    const letters = level.flatMap(text => (gapBetween(text.along, along) ? [] : lettersIn(text)));
    const covered = others.filter(isLevel).map(bar => bar.along);
    return without(along, [...covered, ...code, ...letters])
      .filter(([from, to]) => to - from > LEAST * size)
      .map(along => {
        const { run } = level.length ? nearest(level, text => gapBetween(text.along, along)) : beside;
        const next = written.length ? nearest(written, text => gapBetween(text.along, along)).run : run;
        return { run, next, along, y, area, size };
      });
  });
}

/** The baselines of the lines that a high box covers: as far as there are any, those of the text beside it. */
function linesIn(low: number, high: number, size: number, beside: readonly Placed[]): number[] {
  const ys: number[] = [];
  const add = (y: number) => ys.every(other => Math.abs(other - y) > 0.75 * LINE * size) && ys.push(y);
  for (const { y } of beside) add(y);
  for (let y = high - 0.85 * size; y > low; y -= LINE * size) add(y);
  return ys.sort((a, b) => b - a);
}

function letterIn({ glyph, text }: TextCell, { u }: Axes): Range[] {
  if (!glyph || isBlank(text)) return [];
  const from = dot(glyph.origin, u);
  return [[from, from + glyph.advance]];
}

/** What is left of a range. */
const without = (range: Range, others: readonly Range[]): Range[] =>
  others.reduce<Range[]>(
    (parts, [from, to]) =>
      parts.flatMap(([start, end]): Range[] =>
        to <= start || from >= end
          ? [[start, end]]
          : [...(from > start ? [[start, from] as const] : []), ...(to < end ? [[to, end] as const] : [])],
      ),
    [range],
  );

/** Each of its signs has a place of its own: a bar may reach over several cells. */
function textOf({ run: beside, along: [from, to], y, area, size }: Bar, axes: Axes): TextFragment {
  const { u, n } = axes;
  const [{ origin }] = beside.glyphs;
  const style = { ...beside.style, u, n, fill: area.fill, fs: size };
  const count = Math.max(1, Math.round((to - from) / (SIGN_WIDTH * size)));
  const advance = (to - from) / count;
  const start = moveAlong(moveAlong(origin, u, from - dot(origin, u)), n, y - dot(origin, n));
  const glyphs = Array.from({ length: count }, (_, at): PlacedGlyph => {
    const place = moveAlong(start, u, at * advance);
    return { code: 0, text: SIGN, origin: place, place, advance, width: advance };
  });
  const { stream, op, mcid } = beside;
  const boxes = [{ op: area.rank, rect: area.rect, space: IDENTITY }];
  const next = placed(beside, axes);
  const isNear = gapBetween(next.along, [from, to]) < NEAR * size && Math.abs(next.y - y) < size / 2;
  const run = { key: `bar ${from} ${y}`, stream, op, style, glyphs, shadows: [], boxes } as unknown as TextFragment;
  if (isNear && mcid !== undefined) run.mcid = mcid;
  run.cells = glyphs.map(glyph => ({ text: SIGN, glyph, run })) as unknown as TextFragment['cells'];
  return run;
}
