// The numbers of the lines of a deed, and the marks before those of a quoted mail, part a name that goes on in the next line.
import { helveticaWidth } from '../pdfFonts/helveticaWidth';
import type { PageTextItem } from './prepare';

const QUOTE = /^\s*(?:[>|]\s*)+/;
const NUMBER = /^\s*\d{1,4}(?:\s+|$)/;
/** Two numbers below each other may be any. */
const LEAST_LINES = 3;

/** The text without them, or nothing where it has none. */
export function withoutMargins(items: readonly PageTextItem[]): PageTextItem[] {
  const numbers = lineNumbers(items);
  const isMark = (item: PageTextItem | undefined) =>
    !!item?.str && !item.str.replace(numbers.has(item) ? NUMBER : QUOTE, '');
  if (!numbers.size && !items.some(({ str }) => QUOTE.test(str))) return [];
  return items.flatMap((item, at) => {
    // The engine gives the gap beside a number as a space.
    const isGap = !item.str.trim() && (isMark(items[at - 1]) || isMark(items[at + 1]));
    return isMark(item) || isGap ? [] : behind(item, numbers.has(item) ? NUMBER : QUOTE);
  });
}

/** Items that begin with numbers below each other, which go up by the same step. */
function lineNumbers(items: readonly PageTextItem[]): Set<PageTextItem> {
  const columns = new Map<string, PageTextItem[]>();
  for (const item of items) {
    if (!NUMBER.test(item.str)) continue;
    const [left = 0] = item.transform.slice(4);
    for (const column of [`left ${Math.round(left)}`, `right ${Math.round(left + item.width)}`])
      columns.set(column, [...(columns.get(column) ?? []), item]);
  }
  const numbers = [...columns.values()].filter(column => {
    const steps = column
      .slice(1)
      .map(({ str }, at) => Number.parseInt(str, 10) - Number.parseInt(column[at]?.str ?? '', 10));
    return column.length >= LEAST_LINES && (steps[0] ?? 0) > 0 && steps.every(step => step === steps[0]);
  });
  return new Set(numbers.flat());
}

function behind(item: PageTextItem, mark: RegExp): PageTextItem {
  const [before = ''] = mark.exec(item.str) ?? [];
  if (!before) return item;
  const [a = 1, b = 0, c = 0, d = 1, x = 0, y = 0] = item.transform;
  const shift = (item.width * helveticaWidth(before)) / helveticaWidth(item.str);
  const along = shift / Math.hypot(a, b);
  return {
    ...item,
    str: item.str.slice(before.length),
    width: item.width - shift,
    transform: [a, b, c, d, x + a * along, y + b * along],
  };
}
