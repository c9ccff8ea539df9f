import type { Rect } from '../../geometry/geometry';
import { isBlank } from '../../text/lines/cells';

/** A piece of text that runs from left to right. */
export interface LayoutRun {
  /** In page space, as are the others. */
  x1: number;
  x2: number;
  /** Of the baseline. */
  y: number;
  size: number;
  text: string;
  bold: boolean;
  /** The operation that shows it, if that is one of the page's own content. */
  op?: number;
}

/** A line, or what stands between two wide gaps in it. */
export interface LayoutSegment {
  x1: number;
  x2: number;
  text: string;
  runs: [LayoutRun, ...LayoutRun[]];
  bold: boolean;
}

export interface LayoutLine {
  /** Of the baseline. */
  y: number;
  size: number;
  x1: number;
  x2: number;
  segments: [LayoutSegment, ...LayoutSegment[]];
}

/** Added to a zone on each side of its text, in points. */
export const PAD = 2;

/** In font sizes: what is wider parts two segments, or two words. */
const [SEGMENT_GAP, SPACE_GAP] = [0.6, 0.15];
const JUSTIFIED_GAP = 0.95;

export const lineTop = ({ y, size }: LayoutLine) => y + 0.9 * size;
export const lineBottom = ({ y, size }: LayoutLine) => y - 0.3 * size;
/** The height at which tagging looks where the text lies. */
export const lineMiddle = ({ y, size }: LayoutLine) => y + 0.3 * size;

/** Around some lines of a page, as far as their neighbours leave room. */
export function rectAround(lines: readonly LayoutLine[], first: number, last: number): Rect {
  const inside = lines.slice(first, last + 1);
  const [bottom, top] = [least(inside, lineBottom), -least(inside, line => -lineTop(line))];
  const [above, below] = [lines[first - 1], lines[last + 1]];
  return [
    least(inside, ({ x1 }) => x1) - PAD,
    below ? Math.max(bottom - PAD, (bottom + lineTop(below)) / 2) : bottom - PAD,
    -least(inside, ({ x2 }) => -x2) + PAD,
    above ? Math.min(top + PAD, (top + lineBottom(above)) / 2) : top + PAD,
  ];
}

const least = (lines: readonly LayoutLine[], measure: (line: LayoutLine) => number) =>
  lines.reduce((value, line) => Math.min(value, measure(line)), Infinity);

/** From top to bottom. */
export function buildLines(runs: readonly LayoutRun[]): LayoutLine[] {
  const seen = runs
    .filter(({ x1, x2, size, text }) => x2 > x1 && size > 0 && !isBlank(text))
    .sort((a, b) => b.y - a.y || a.x1 - b.x1);
  const lines: [LayoutRun, ...LayoutRun[]][] = [];
  for (const run of seen) {
    const line = lines.at(-1);
    if (line && line[0].y - run.y <= 0.4 * Math.min(line[0].size, run.size)) line.push(run);
    else lines.push([run]);
  }
  return lines.map(lineOf);
}

function lineOf(runs: [LayoutRun, ...LayoutRun[]]): LayoutLine {
  runs.sort((a, b) => a.x1 - b.x1);
  const size = middleSize(runs);
  const widest = widestSpace(runs, size);
  let segment = segmentOf(runs[0]);
  const segments: [LayoutSegment, ...LayoutSegment[]] = [segment];
  let [y, x2] = [runs[0].y, segment.x2];
  for (let index = 1; index < runs.length; index += 1) {
    const run = runs[index] as LayoutRun;
    if (run.x1 - segment.x2 <= widest * Math.max(run.size, size)) extend(segment, run);
    else {
      segment = segmentOf(run);
      segments.push(segment);
    }
    y += run.y;
    x2 = Math.max(x2, run.x2);
  }
  return { y: y / runs.length, size, x1: runs[0].x1, x2, segments };
}

function middleSize(runs: readonly [LayoutRun, ...LayoutRun[]]): number {
  if (runs.every(({ size }) => size === runs[0].size)) return runs[0].size;
  const sizes = runs.map(({ size }) => size).sort((a, b) => a - b);
  return sizes[Math.floor(sizes.length / 2)] as number;
}

/** The words of a justified line may stand far apart, but many of them at much the same distance. */
function widestSpace(runs: readonly LayoutRun[], size: number): number {
  const wide: number[] = [];
  for (let index = 1; index < runs.length; index += 1) {
    const gap = ((runs[index] as LayoutRun).x1 - (runs[index - 1] as LayoutRun).x2) / size;
    if (gap > SEGMENT_GAP && gap <= 2 * JUSTIFIED_GAP) wide.push(gap);
  }
  if (wide.length < 3 || !isMostlyLetters(runs)) return SEGMENT_GAP;
  wide.sort((a, b) => a - b);
  const spaces = wide.filter((gap, index) => {
    const alike = gap <= JUSTIFIED_GAP ? 2 : 5;
    return gap <= 1.15 * (wide[index - alike] ?? 0);
  });
  return Math.max(SEGMENT_GAP, (spaces.at(-1) ?? 0) + 0.01);
}

function isMostlyLetters(runs: readonly LayoutRun[]) {
  const text = runs.map(run => run.text).join('');
  return (text.match(/\p{L}/gu)?.length ?? 0) > 0.7 * text.length;
}

export const segmentOf = (run: LayoutRun): LayoutSegment => ({
  x1: run.x1,
  x2: run.x2,
  text: run.text,
  runs: [run],
  bold: run.bold,
});

export function extend(segment: LayoutSegment, run: LayoutRun) {
  const before = segment.runs.at(-1)?.text ?? '';
  const isApart =
    run.x1 - segment.x2 > SPACE_GAP * run.size && !isBlank(before.slice(-1)) && !isBlank(run.text.charAt(0));
  segment.text += isApart ? ` ${run.text}` : run.text;
  segment.x2 = Math.max(segment.x2, run.x2);
  segment.bold &&= run.bold;
  segment.runs.push(run);
}
