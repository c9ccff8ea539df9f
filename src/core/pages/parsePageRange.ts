// Sets of pages as the user gives them. Pages count from 1 here.

/** "3-7, 12, 20-" in the order typed, each page once. Null for an empty text, and when any part is wrong. */
export function parsePageRange(text: string, pageCount: number): number[] | null {
  const parts = text.replace(/[–—]/g, '-').replace(/\s/g, '').split(/[,;]/).filter(Boolean);
  const pages = new Set<number>();
  for (const part of parts) {
    const match = part !== '-' && /^(\d*)(?:-(\d*))?$/.exec(part);
    if (!match) return null;
    const first = Number(match[1] || 1);
    const last = match[2] === undefined ? first : Number(match[2] || pageCount);
    if (first < 1 || first > last || last > pageCount) return null;
    for (let page = first; page <= last; page++) pages.add(page);
  }
  return pages.size ? [...pages] : null;
}

/** For a file whose pages are not counted yet: only signs that stand in a range. */
export const mayBeRange = (text: string) => /^[\d\s,;–—-]*$/.test(text);

/** An empty text excludes nothing. */
export const parseExcludedPages = (text: string, pageCount: number) =>
  text.trim() ? parsePageRange(text, pageCount) : [];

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
