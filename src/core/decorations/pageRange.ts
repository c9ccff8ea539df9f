import { compact, unlessEmpty } from '../../shared/compact';

/** Numbers from 1. */
export interface Span {
  from: number;
  /** 0 or less: to the end of the document. */
  to: number;
}

/** The pages that carry a header, a watermark or an overlay. An older version reads only the first span. */
export interface PageRange extends Span {
  parity?: 'odd' | 'even';
  /** The spans after the first. */
  more?: readonly Span[];
}

export const ALL_PAGES: Readonly<PageRange> = { from: 1, to: 0 };

export const spansOf = ({ from, to, more = [] }: PageRange): [Span, ...Span[]] => [{ from, to }, ...more];

export function inRange(range: PageRange, page: number): boolean {
  if (range.parity === (page % 2 === 0 ? 'odd' : 'even')) return false;
  return spansOf(range).some(({ from, to }) => page >= Math.max(1, from) && (to <= 0 || page <= to));
}

/** From the page `start` on. Null when the range takes none there in a document of that length. */
export function firstPageOf(range: PageRange, pageCount: number, start = 1): number | null {
  const candidates = spansOf(range).flatMap(({ from }) => {
    const first = Math.max(start, from);
    return [first, first + 1];
  });
  return (
    candidates.filter(page => page <= pageCount && inRange(range, page)).sort((one, other) => one - other)[0] ?? null
  );
}

/** Null when there is no span. */
export function rangeOfSpans(spans: readonly Span[], parity: PageRange['parity']): PageRange | null {
  const [first, ...more] = spans;
  return first ? compact({ ...first, parity, more: unlessEmpty(more) } as PageRange) : null;
}

/** The range without the pages after `last`. Null when nothing is left. */
export const endRange = (range: PageRange, last: number): PageRange | null =>
  rangeOfSpans(
    spansOf(range)
      .filter(({ from }) => Math.max(1, from) <= last)
      .map(({ from, to }) => ({ from, to: to > 0 ? Math.min(to, last) : last })),
    range.parity,
  );
