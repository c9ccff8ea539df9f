// Pages as they are typed for the parts of a document, with the sentence that says what is wrong.
import { t } from '../../i18n';
import { type PageSpan, readSpan, tooFar } from '../pageSpan';

const itemsOf = (text: string) => text.split(/[,;\s]+/).filter(Boolean);

/** "1-3, 4-9, 10-" in the order typed. With an error come the ranges before it. */
export function parseRanges(text: string, pageCount: number): { ranges: PageSpan[]; error: string | null } {
  const items = itemsOf(text.replace(/\s*[-–—]\s*/g, '-'));
  const ranges: PageSpan[] = [];
  if (items.length === 0) return { ranges, error: t('Indiquez au moins une plage, par exemple « 1-3, 4-9 ».') };

  for (const item of items) {
    const span = readSpan(item, pageCount);
    if (typeof span === 'string') return { ranges, error: span };
    ranges.push(span);
  }
  return { ranges, error: null };
}

/** "7; 32" as the pages that begin a part, in the order of the document. */
export function parseCuts(text: string, pageCount: number): { cuts: number[]; error: string | null } {
  const items = itemsOf(text);
  const cuts = new Set<number>();
  const result = (error: string | null) => ({ cuts: [...cuts].sort((a, b) => a - b), error });
  if (items.length === 0) return result(t('Indiquez au moins une page de début, par exemple « 7; 32 ».'));

  for (const item of items) {
    if (!/^\d+$/.test(item)) return result(t('Page incompréhensible : « {item} ».', { item }));
    const page = Number(item);
    if (page < 1 || page > pageCount) return result(tooFar(pageCount, item));
    cuts.add(page);
  }
  return result(null);
}

/** Names the first two ranges that have a page in common. */
export function overlappingRanges(ranges: readonly PageSpan[]): string | null {
  for (const [index, [x, x2]] of ranges.entries()) {
    const other = ranges.slice(index + 1).find(([from, to]) => from <= x2 && to >= x);
    if (other) return t('{x}-{x2} et {x3}-{x4}', { x, x2, x3: other[0], x4: other[1] });
  }
  return null;
}
