import { buildLines, type LayoutLine, type LayoutRun, type LayoutSegment } from './layoutLines';

/** Letters in a line of running text, at the least. */
const LONG = 20;
/** Lines that a column has, at the least. */
const FEWEST_LINES = 4;
/** As many lines may run across the gap between two columns, for each line in them. */
const MOST_ACROSS = 0.25;

/**
 * The lines of a page from top to bottom, in one group. Where its text runs in columns, each column is a group of its
 * own, in the order of reading.
 */
export function textColumns(runs: readonly LayoutRun[]): LayoutLine[][] {
  const lines = buildLines(runs);
  const gap = gapBetweenColumns(lines);
  if (gap === undefined) return [lines];

  const groups: LayoutLine[][] = [];
  let whole: LayoutLine[] = [];
  for (const section of sectionsAt(lines, gap)) {
    const sides = isColumns(section, gap) && sidesOf(section, gap);
    if (sides) {
      groups.push(whole, ...sides.flatMap(side => textColumns(side)));
      whole = [];
    } else {
      for (const line of section) whole.push(line);
    }
  }
  return [...groups, whole].filter(group => group.length);
}

const isLong = ({ text }: LayoutSegment) => text.length >= LONG;

/** Where few lines of running text lie, between many on each side. */
function gapBetweenColumns(lines: readonly LayoutLine[]): number | undefined {
  const long = lines.flatMap(({ segments }) => segments.filter(isLong));
  const isBeside =
    long.reduce((x, { x1 }) => Math.max(x, x1), -Infinity) > long.reduce((x, { x2 }) => Math.min(x, x2), Infinity);
  if (!isBeside || long.length < 2 * FEWEST_LINES) return undefined;
  const steps = long
    .flatMap(({ x1, x2 }) => [
      { x: x1, by: 1 },
      { x: x2, by: -1 },
    ])
    .sort((a, b) => a.x - b.x || a.by - b.by);
  let count = 0;
  const counts = steps.map(({ by }) => {
    count += by;
    return count;
  });
  const mostAfter = [...counts];
  for (let index = counts.length - 2; index >= 0; index -= 1) {
    mostAfter[index] = Math.max(counts[index] as number, mostAfter[index + 1] as number);
  }

  let mostBefore = 0;
  let best = { share: MOST_ACROSS, width: 0, middle: undefined as number | undefined };
  for (const [index, across] of counts.entries()) {
    mostBefore = Math.max(mostBefore, across);
    const [from, to] = [steps[index]?.x ?? 0, steps[index + 1]?.x ?? 0];
    const beside = Math.min(mostBefore, mostAfter[index + 1] ?? 0);
    const [share, width] = [across / beside, to - from];
    if (beside < FEWEST_LINES || width <= 0 || share > best.share) continue;
    if (share < best.share || width > best.width) best = { share, width, middle: (from + to) / 2 };
  }
  return best.middle;
}

const crosses = ({ segments }: LayoutLine, gap: number) => segments.some(({ x1, x2 }) => x1 < gap && x2 > gap);

/** Cut before and after each line that runs across the gap. */
function sectionsAt(lines: readonly LayoutLine[], gap: number): LayoutLine[][] {
  const sections: LayoutLine[][] = [];
  let wasAcross = true;
  for (const line of lines) {
    const isAcross = crosses(line, gap);
    if (isAcross || wasAcross) sections.push([line]);
    else sections.at(-1)?.push(line);
    wasAcross = isAcross;
  }
  return sections;
}

/** Running text on both sides. The cells of a table are short, or there are several of them in a line. */
function isColumns(section: readonly LayoutLine[], gap: number) {
  const segments = section.flatMap(line => line.segments);
  return [segments.filter(({ x1 }) => x1 < gap), segments.filter(({ x1 }) => x1 > gap)].every(
    side => side.filter(isLong).length >= Math.max(FEWEST_LINES, side.length / 2),
  );
}

function sidesOf(section: readonly LayoutLine[], gap: number) {
  const runs = section.flatMap(({ segments }) => segments.flatMap(segment => segment.runs));
  return [runs.filter(({ x1 }) => x1 < gap), runs.filter(({ x1 }) => x1 > gap)];
}
