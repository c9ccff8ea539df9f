// Sets of pages as the user gives them. Pages count from 1 here.
import { type PageSpan, readSpan } from './pageSpan';

/** "3-7, 12, 20-" in the order typed, each page once; or what is wrong with it. Of an empty text there is none. */
export function parsePageList(text: string, pageCount: number): { pages: number[]; error: string | null } {
  const { spans, error } = readSpans(text, pageCount);
  return { pages: pagesIn(spans), error };
}

/** Each once. */
function pagesIn(spans: readonly PageSpan[]): number[] {
  const pages = new Set<number>();
  for (let [page, last] of spans) for (; page <= last; page++) pages.add(page);
  return [...pages];
}

/** What is wrong with a range. For a file whose pages are not counted yet, as far as that can be told. */
export const rangeError = (text: string, pageCount = Number.POSITIVE_INFINITY) => readSpans(text, pageCount).error;

export function readSpans(text: string, pageCount: number): { spans: PageSpan[]; error: string | null } {
  const items = text.replace(/[–—]/g, '-').replace(/\s/g, '').split(/[,;]/).filter(Boolean);
  const spans: PageSpan[] = [];
  // Commas alone.
  if (items.length === 0 && text.trim()) items.push(text.trim());
  for (const item of items) {
    const span = readSpan(item, pageCount);
    if (typeof span === 'string') return { spans: [], error: span };
    spans.push(span);
  }
  return { spans, error: null };
}

/** Null for an empty text, and when any part is wrong. */
export function parsePageRange(text: string, pageCount: number): number[] | null {
  const { pages } = parsePageList(text, pageCount);
  return pages.length ? pages : null;
}

/** An empty text excludes nothing. */
export const parseExcludedPages = (text: string, pageCount: number) =>
  text.trim() ? parsePageRange(text, pageCount) : [];

/** Of a range for several files, the pages that this one has. Null when any part is wrong. */
export function presentPages(text: string, pageCount: number): number[] | null {
  const { spans, error } = readSpans(text, Number.POSITIVE_INFINITY);
  return error === null ? pagesIn(spans.map(([from, to]) => [from, Math.min(to, pageCount)])) : null;
}

/** The choice made in the rotation dialog. */
export interface RotationScope {
  pages: 'all' | 'current' | 'selected' | 'range';
  current: number;
  selected: readonly number[];
  range: string;
  parity: 'all' | 'even' | 'odd';
  orientation: 'any' | 'portrait' | 'landscape';
}

/** In the order of the document; null for a wrong range. */
export function rotationTargets(scope: RotationScope, pageCount: number, isLandscape: (page: number) => boolean) {
  const all = Array.from({ length: pageCount }, (_, index) => index + 1);
  const { current, selected, range, parity, orientation } = scope;
  const base = { all, current: [current], selected, range: parsePageRange(range, pageCount) }[scope.pages];
  if (!base) return null;
  const chosen = new Set(base);
  return all
    .filter(page => chosen.has(page) && (parity === 'all' || (page % 2 === 0) === (parity === 'even')))
    .filter(page => orientation === 'any' || isLandscape(page) === (orientation === 'landscape'));
}
