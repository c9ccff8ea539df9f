import { parseNumber } from '../pages/parseNumber';
import { endOf } from '../pages/segments';
import { wholeAmount, wholeDay } from './cutTexts';
import type { SheetLine } from './sheetLines';
import { joinSegments, type WordSegment } from './wordSegments';

/**
 * In text sizes: a nearer line can't be the next one of a text, and equal distances differ by less than the second, or the third
 * where they were written: the next row may begin nearly as near as another line of a text.
 */
const [OVERLAPPING, ALIKE, WRITTEN] = [0.9, 0.15, 0.05];

const areInLine = (a: WordSegment, b: WordSegment) => a.x < endOf(b) && endOf(a) > b.x;

/** Where a cell of several lines has the others of its row in its middle, all of it becomes one line. */
export function joinCentred(lines: readonly SheetLine[]): SheetLine[] {
  const rows = new Map<SheetLine, SheetLine | undefined>();
  for (const [index, line] of lines.entries()) {
    if (!isRow(line) || rows.has(line)) continue;
    const around: SheetLine[] = [];
    for (let far = 1; ; far++) {
      const [above, below] = [lines[index - far], lines[index + far]];
      if (!above || !below || rows.has(above) || !areAround(line, above, below, around)) break;
      around.unshift(above);
      around.push(below);
    }
    if (!around.length) continue;
    for (const part of around) rows.set(part, undefined);
    const cells = (around[0]?.segments ?? []).map(first => {
      const others = around.slice(1).flatMap(({ segments }) => segments.filter(one => areInLine(one, first)));
      const cell = joinSegments([first, ...others]);
      const texts = [first, ...others].map(({ text }) => text);
      return { ...cell, text: wholeAmount(texts) ?? wholeDay(texts) ?? cell.text };
    });
    rows.set(line, {
      ...line,
      reach: (around[0]?.y ?? line.y) - line.y,
      segments: [...line.segments, ...cells].sort((a, b) => a.x - b.x),
      words: [...line.words, ...around.flatMap(({ words }) => words)].sort((a, b) => a.x - b.x),
    });
  }
  return lines.flatMap(line => (rows.has(line) ? (rows.get(line) ?? []) : line));
}

/** Two texts beside each other make none. */
const isRow = ({ segments: [first, second] }: SheetLine) =>
  !!first && !first.cell && (!!second || !!parseNumber(first.text));

/** Whether a line above and one below, as far from the row as each other, are of the cells that stand around it. */
function areAround(row: SheetLine, above: SheetLine, below: SheetLine, around: readonly SheetLine[]) {
  const [nearest, opposite] = [around[around.length / 2 - 1], around[around.length / 2]];
  const [up, down] = [above.y - row.y, row.y - below.y];
  const [last, next] = [around[0], around.at(-1)];
  const isNext =
    last && next && nearest && opposite
      ? Math.abs(above.y - last.y - (nearest.y - opposite.y)) <
        (row.words.some(({ isRead }) => isRead) ? ALIKE : WRITTEN) * row.size
      : up < OVERLAPPING * row.size;
  return (
    isNext &&
    Math.abs(up - down) < ALIKE * row.size &&
    above.segments.length === below.segments.length &&
    above.segments.every((segment, at) => {
      const other = below.segments[at];
      return other && !segment.cell && areInLine(segment, other) && !row.segments.some(one => areInLine(one, segment));
    })
  );
}
