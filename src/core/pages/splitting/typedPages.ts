// Pages as they are typed for the parts of a document, with the sentence that says what is wrong.
import { t } from '../../i18n';

export type PageSpan = readonly [from: number, to: number];

const itemsOf = (text: string) => text.split(/[,;\s]+/).filter(Boolean);

const tooFar = (pageCount: number, item: string) =>
  t("Le document n'a que {pageCount} page(s) (« {item} »).", { pageCount, item });

/** "1-3, 4-9, 10-" in the order typed. With an error come the ranges before it. */
export function parseRanges(text: string, pageCount: number): { ranges: PageSpan[]; error: string | null } {
  const items = itemsOf(text.replace(/\s*[-–—]\s*/g, '-'));
  const ranges: PageSpan[] = [];
  if (items.length === 0) return { ranges, error: t('Indiquez au moins une plage, par exemple « 1-3, 4-9 ».') };

  for (const item of items) {
    const [, first = '', dash = '', last = ''] = /^(\d*)(-?)(\d*)$/.exec(item) ?? [];
    if (!first && !last) return { ranges, error: t('Plage incompréhensible : « {item} ».', { item }) };
    const from = Number(first || 1);
    const to = dash ? Number(last || pageCount) : from;
    if (from < 1 || to < 1) return { ranges, error: t('Les pages commencent à 1 (« {item} »).', { item }) };
    if (from > pageCount || to > pageCount) return { ranges, error: tooFar(pageCount, item) };
    if (from > to) return { ranges, error: t("Plage à l'envers : « {item} ».", { item }) };
    ranges.push([from, to]);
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
