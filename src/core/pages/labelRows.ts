import type { PageLabelRange } from '../document/pageLabels';

/** A `PageLabelRange` as the user types it. */
export interface LabelRow extends Omit<PageLabelRange, 'pageId'> {
  /** From 1. */
  page: number;
}

type Pages = readonly { id: string }[];

/** In the order of the pages. Of several rows on one page, the last. */
export function cleanRows(rows: readonly LabelRow[], pageCount: number): LabelRow[] {
  const valid = rows.filter(({ page }) => page >= 1 && page <= pageCount);
  const byPage = new Map(valid.map(row => [row.page, { ...row, start: Math.max(1, Math.floor(row.start) || 1) }]));
  return [...byPage.values()].sort((a, b) => a.page - b.page);
}

export function rowsOfRanges(ranges: readonly PageLabelRange[], pages: Pages): LabelRow[] {
  const numbers = new Map(pages.map(({ id }, index) => [id, index + 1]));
  const rows = ranges.map(({ pageId, ...range }) => ({ ...range, page: numbers.get(pageId) ?? 0 }));
  return cleanRows(rows, pages.length);
}

export const rangesOfRows = (rows: readonly LabelRow[], pages: Pages): PageLabelRange[] =>
  cleanRows(rows, pages.length).flatMap(({ page, ...range }) => {
    const pageId = pages[page - 1]?.id;
    return pageId === undefined ? [] : { ...range, pageId };
  });
