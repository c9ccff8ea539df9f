import type { DocxLine, DocxPage, DocxSegment } from '../pages/exportPage';

const STEP = 4;

/** Where the columns of a page part: nowhere, or at one or two abscissas. */
export function columnGutters({ width, lines }: Pick<DocxPage, 'width' | 'lines'>): number[] {
  const pairs = lines.filter(({ segments }) => segments.length <= 2);
  const middle = pairs.length < 6 ? undefined : gutterBetween(pairs, 0.4 * width, 0.6 * width, 0.4);
  if (middle !== undefined) return [middle];

  const triples = lines.filter(({ segments }) => segments.length <= 3);
  if (triples.length < 9) return [];
  const left = gutterBetween(triples, 0.25 * width, 0.42 * width, 0.25);
  const right = left === undefined ? undefined : gutterBetween(triples, 0.58 * width, 0.75 * width, 0.25);
  return left === undefined || right === undefined ? [] : [left, right];
}

/** The first place that hardly a line crosses, and that has at least this share of them on either side. */
function gutterBetween(lines: readonly DocxLine[], from: number, to: number, share: number) {
  const segments = lines.flatMap(line => line.segments);
  for (let x = from; x <= to; x += STEP) {
    const crossing = segments.filter(segment => segment.x < x - 2 && endOf(segment) > x + 2).length;
    if (crossing > 0.05 * lines.length) continue;
    const left = segments.filter(segment => endOf(segment) <= x + 2 && segment.x < x - 2).length;
    const right = segments.length - crossing - left;
    if (left >= share * lines.length && right >= share * lines.length) return x;
  }
  return undefined;
}

const endOf = ({ x, width }: DocxSegment) => x + width;

/** Column after column, each from its top down; the first line of each later one opens it. */
export function orderColumns<Line extends DocxLine>(
  lines: readonly Line[],
  gutters: readonly number[],
): (Line & { columnBreak?: true })[] {
  return [0, ...gutters].flatMap((_, column) =>
    lines
      .flatMap(line => {
        const segments = line.segments.filter(({ x }) => gutters.filter(gutter => gutter <= x).length === column);
        return segments.length ? [{ ...line, segments }] : [];
      })
      .toSorted((a, b) => b.y - a.y)
      .map((line, index) => (column && !index ? { ...line, columnBreak: true as const } : line)),
  );
}
