/** The pages that carry a header, a watermark or an overlay, by their numbers from 1. */
export interface PageRange {
  from: number;
  /** 0 or less: to the end of the document. */
  to: number;
  parity?: 'odd' | 'even';
}

export const ALL_PAGES: Readonly<PageRange> = { from: 1, to: 0 };

export function inRange({ from, to, parity }: PageRange, page: number): boolean {
  if (parity === (page % 2 === 0 ? 'odd' : 'even')) return false;
  return page >= Math.max(1, from) && (to <= 0 || page <= to);
}

/** Null when the range takes no page of a document of that length. */
export function firstPageOf(range: PageRange, pageCount: number): number | null {
  const from = Math.max(1, range.from);
  return [from, from + 1].find(page => page <= pageCount && inRange(range, page)) ?? null;
}
