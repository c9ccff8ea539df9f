import type { PageLines } from '../../lines/pageLines';
import type { OldBlock } from '../letters/oldBlock';

/** In points: lines that end together. */
const SAME_END = 1;

/**
 * How far each line of a paragraph may reach that flows around a table or a column: `from` and `to` are its first line
 * and the one after it. Nothing where no line reaches over what stands beside another.
 */
export function limitsBeside(
  { lines, rights, style: { fs } }: OldBlock,
  [from, to]: readonly [from: number, to: number],
  page: PageLines,
): ((line: number) => number | undefined) | undefined {
  const reach = Math.max(...rights.slice(from, to));
  const beside = lines.slice(from, to).map(line => page.besideAt(line) ?? Infinity);
  const narrow = beside.flatMap((at, index) => (at < reach ? from + index : []));
  let [first, last] = [narrow[0], narrow.at(-1)];
  if (first === undefined || last === undefined) return undefined;

  const ends = narrow.map(index => rights[index] as number);
  const farthest = Math.max(...ends);
  const isFlush = ends.filter(end => farthest - end < SAME_END).length > 1;
  const limit = isFlush ? farthest : Math.max(farthest, Math.min(...beside) - fs);
  // Beside its frame, or between two of its rows.
  const endsThere = (index: number) => Math.abs((rights[index] as number) - farthest) < SAME_END;
  while (first > from && endsThere(first - 1)) first--;
  while (last + 1 < to && endsThere(last + 1)) last++;
  return line => (line >= (first as number) && line <= (last as number) ? limit : undefined);
}
