import { firstWordWidth } from '../structure/runs';
import { isName } from '../structure/sentences';
import { isAmount, PITCH } from '../structure/tables/upperLines';
import { haveGroups, joined, rowsOf } from './joinRows';
import type { PageBlock } from './pageBlocks';
import { joinSegments, type WordSegment } from './wordSegments';

/**
 * A table with its headings in one row: « Prix unitaire » had no room for the « HT » below it, whether the other headings stand
 * beside the first line, the last one or the middle. The names of groups keep a row of their own.
 */
export function joinHeadings(table: PageBlock): PageBlock {
  const { lines, places } = table;
  const end = lines.findIndex(({ segments }) => !segments.every(isName));
  const names = rowsOf({ lines: lines.slice(0, Math.max(0, end)), places });
  const {
    lines: [line, ...others],
    cells,
  } = joined(names);
  if (!line || !others.length || haveGroups(names)) return table;
  const below = joined(rowsOf({ lines: lines.slice(end), places: places.slice(end) })).cells;
  const areWhole = cells.every(({ column, texts }) => {
    const width = widthOf(below.find(cell => cell.column === column)?.texts ?? []);
    return texts.every(({ segment, y }, at) => {
      const above = texts[at - 1];
      if (segment.cell || !above) return !segment.cell;
      const room = above.y - y;
      return (
        room > 0 &&
        room < PITCH * segment.size &&
        above.segment.size === segment.size &&
        !above.segment.bold === !segment.bold &&
        above.segment.width + wordWidth(above.segment, segment) > width
      );
    });
  });
  const isNear = others.every(({ y }, at) => (lines[at]?.y ?? 0) - y < PITCH * line.size);
  if (!areWhole || !isNear) return table;
  const segments = cells.map(({ texts }) => joinSegments(texts.map(({ segment }) => segment) as [WordSegment]));
  return {
    ...table,
    lines: [{ ...line, segments, words: [line, ...others].flatMap(({ words }) => words) }, ...lines.slice(end)],
    places: [cells.map(({ column }) => column), ...places.slice(end)],
  };
}

/** Of the first word of the next line. That may be two lines already, and look narrow for what it says. */
const wordWidth = ({ text, width }: WordSegment, next: WordSegment) =>
  Math.max(firstWordWidth(next), (width / text.length) * next.text.replace(/(?<= ).*/, '').length);

/** Of the longest text that surely stands within the column: the name of a sum beside it may begin further to the left. */
function widthOf(texts: readonly { segment: WordSegment }[]) {
  const amounts = texts.filter(isAmount);
  return Math.max(0, ...(4 * amounts.length > texts.length ? amounts : texts).map(({ segment }) => segment.width));
}
