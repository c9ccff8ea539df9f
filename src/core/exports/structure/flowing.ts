import type { DocxPage } from '../pages/exportPage';
import type { ColumnPart } from './columnItems';
import { type BodyLine, extentOf } from './decorateLines';
import { isItem } from './itemStart';
import type { PagePart } from './pageParts';
import { beginsItem, type Draft, isDraft } from './paragraphs';
import { bottomMargin, SPARE } from './places/pageFrames';
import { addLines, heightsOf } from './places/placeParts';
import { firstWordWidth, joinRuns, textOf } from './runs';
import { beginsSmall, endsSentence } from './sentences';

/** A paragraph that goes on in the next column or on the next page is one. Tells the columns that begin with such an end. */
export function joinAcross(
  parts: readonly PagePart[],
  filled: ColumnPart[][][],
  isJustified: boolean,
): Set<ColumnPart[] | undefined> {
  const flowing = new Set<ColumnPart[] | undefined>();
  const columns = parts.flatMap((part, index) => (filled[index] ?? []).map(column => ({ part, column })));
  let before = columns[0];
  for (const next of columns.slice(1)) {
    const [last, first] = [before?.column.at(-1), next.column[0]];
    const sameSheet =
      before?.part.columns.length === next.part.columns.length &&
      before.part.page.width === next.part.page.width &&
      before.part.page.height === next.part.page.height;
    if (sameSheet && isDraft(last) && isDraft(first) && isOne(last, first) && !isHeader(next.column, next.part.page)) {
      joinRuns(last.block.runs, first.block.runs);
      addLines(last, first, isJustified);
      next.column.shift();
      flowing.add(next.column);
      if (!next.column.length) continue;
    }
    before = next;
  }
  return flowing;
}

/** A line of its own at the top, as some pages have it that share it with too few others. */
function isHeader([first, next]: readonly ColumnPart[], { height }: DocxPage) {
  const line = isDraft(first) && first.lines.length === 1 && first.lines[0];
  const room = isDraft(next) ? (next.block.space ?? 0) : 0;
  const isEnd = isDraft(first) && beginsSmall(textOf(first.block.runs)) && endsSentence(textOf(first.block.runs));
  return !!line && line.y > 0.9 * height && !isEnd && (!!line.ruleBelow || room > 0.5 * line.size);
}

/** Its tags say so. Nothing begins it anew, and what was typed below it has a number of its own. */
function isSameItem({ lines: before }: Draft, { lines: [line] }: Draft) {
  const tag = line?.tag;
  const isListed = tag?.role === 'li' || tag?.role === 'ol';
  return isListed && before.at(-1)?.tag?.element === tag.element && !beginsItem(before[0], line as BodyLine);
}

function isOne(last: Draft, first: Draft) {
  if (isSameItem(last, first)) return true;
  const text = textOf(last.block.runs);
  const line = last.lines.at(-1);
  const [, reach] = line ? extentOf(line) : [0, 0];
  const { left, right } = last.edges;
  const next = textOf(first.block.runs);
  const [start] = first.lines[0]?.segments ?? [];
  // « Monsieur » or « 1 250 € » may stand in the middle of a sentence.
  const isFull = !!start && last.lines.length > 1 && reach + firstWordWidth(start) > right;
  return (
    (!first.block.role || first.block.role === last.block.role) &&
    !last.block.role?.startsWith('h') &&
    Math.abs(last.block.size - first.block.size) < 0.5 &&
    !endsSentence(text) &&
    (beginsSmall(next) ? reach - left > 0.6 * (right - left) : isFull && !isItem(next))
  );
}

/** After a column whose text ends at the foot of the page, no break is needed: a line more would leave the next one empty. */
export function fillsColumn(column: readonly ColumnPart[] = [], bottom: number, pitch: number) {
  const last = column.at(-1);
  return (
    isDraft(last) &&
    !isHeading(last) &&
    heightsOf(last, pitch)[1] - bottomMargin(bottom, false) < SPARE + last.block.size
  );
}

/** A page that its text fills needs no break after it: a line more than there would take a page of its own. */
export function isFilled(before: PagePart, columns: ColumnPart[][] | undefined, next: ColumnPart[][] | undefined) {
  const [last, first] = [columns?.at(-1)?.at(-1), next?.[0]?.[0]];
  // A heading moves on to the page of its text.
  if (!isDraft(last) || !isDraft(first) || [last, first].some(isHeading)) return false;
  const lowest = last.lines.at(-1)?.y ?? Infinity;
  return lowest < 0.14 * before.page.height && first.lines.length > 1;
}

const isHeading = ({ block }: Draft) => !!block.role?.startsWith('h');
