/*
 * Cuts a document of a given page count into named parts, in a way that depends on the kind of
 * mode. Typed ranges are taken as they are and may overlap or leave pages out; for the kinds that
 * give beginnings, `fromStarts` turns these into parts that follow each other. Parity and
 * bookmarks bring names of their own. The other parts are numbered once all are known, because the
 * padding depends on the last number.
 */
import { withoutPdf } from '../../../shared/fileName';
import { t } from '../../i18n';
import { safeFileName, uniqueNames } from './fileNames';
import { type PageBytes, sizeStarts } from './pageBytes';
import type { BookmarkEntry, SplitPart } from './splitPart';
import { parseCuts, parseRanges } from './typedPages';

/** How a document is cut. Pages count from 1. */
export type SplitMode =
  | { kind: 'every'; n: number }
  /** As typed. */
  | { kind: 'ranges' | 'cuts'; text: string }
  | { kind: 'parity' }
  | { kind: 'size'; maxBytes: number; pageBytes: PageBytes }
  /** The blank pages end parts and are left out. */
  | { kind: 'blanks'; blanks: readonly number[] }
  /** Each of these pages begins a part. */
  | { kind: 'starts'; pages: readonly number[]; label?: string }
  | { kind: 'bookmarks'; starts: readonly BookmarkEntry[] };

/** The user's own names for numbered parts. */
export interface SplitNaming {
  prefix: string;
  suffix: string;
  /** At least so many; 0 for as many as the last number has. */
  digits: number;
  start: number;
  step: number;
}

/** Pages of a part that has no name yet. */
type Pages = Pick<SplitPart, 'from' | 'to' | 'pages'>;

/** What was typed wrongly gives no parts: `parseRanges` and `parseCuts` say why. */
export function splitRanges(
  pageCount: number,
  mode: SplitMode,
  baseName = t('Document'),
  naming: SplitNaming | null = null,
): SplitPart[] {
  if (pageCount < 1) return [];
  const stem = safeFileName(withoutPdf(baseName));
  if (mode.kind === 'parity') return parityParts(pageCount, stem);
  if (mode.kind === 'bookmarks') return bookmarkParts(pageCount, mode.starts, stem);

  const parts = numberedParts(pageCount, mode);
  const nameOf = uniqueNames();
  return parts.map((part, index) => ({ ...part, name: nameOf(numbered(stem, index, parts.length, naming)) }));
}

function numberedParts(
  pageCount: number,
  mode: Exclude<SplitMode, { kind: 'parity' } | { kind: 'bookmarks' }>,
): Pages[] {
  switch (mode.kind) {
    case 'every': {
      // Whole and at least 1, or the division below would have no usable count: 2.7 cuts every 2
      // pages, 0 every page.
      const step = Math.max(1, Math.floor(mode.n));
      const count = Math.ceil(pageCount / step);
      return fromStarts(
        pageCount,
        Array.from({ length: count }, (_, index) => index * step + 1),
      );
    }
    case 'ranges': {
      const { ranges, error } = parseRanges(mode.text, pageCount);
      return error ? [] : ranges.map(([from, to]) => ({ from, to }));
    }
    case 'cuts': {
      const { cuts, error } = parseCuts(mode.text, pageCount);
      return error ? [] : fromStarts(pageCount, cuts);
    }
    case 'size':
      return fromStarts(pageCount, sizeStarts(mode.pageBytes, mode.maxBytes));
    case 'blanks': {
      // A part begins after each blank page. With 1, 5 and 6 blank among 8 pages, the beginnings
      // are 1, 2, 6 and 7; the runs 1 and 6 hold nothing but a blank and vanish, which leaves 2-4
      // and 7-8.
      const afterEach = mode.blanks.map(page => page + 1);
      return fromStarts(pageCount, afterEach, new Set(mode.blanks));
    }
    case 'starts':
      return fromStarts(pageCount, mode.pages);
  }
}

function fromStarts(pageCount: number, pages: readonly number[], leftOut: ReadonlySet<number> = new Set()): Pages[] {
  // Page 1 is added so that the pages before the first beginning aren't lost. Duplicates and pages
  // outside the document go, and the order must rise, as each part ends just before the next
  // beginning.
  const starts = [...new Set([1, ...pages])].filter(page => page >= 1 && page <= pageCount).sort((a, b) => a - b);
  return starts.flatMap((start, index): Pages[] => {
    const end = (starts[index + 1] ?? pageCount + 1) - 1;
    const kept = run(start, end).filter(page => !leftOut.has(page));
    const [from, to] = [kept[0], kept.at(-1)];
    if (from === undefined || to === undefined) return [];
    // As many pages as the span has room for means no gap, so `pages` is needed only when a
    // left-out page lies between the first and the last kept.
    return [to - from + 1 === kept.length ? { from, to } : { from, to, pages: kept }];
  });
}

/**
 * Both ends are included where the step reaches them. From 2 to 1 by 2 gives floor(-1 / 2) + 1 = 0
 * pages, which is how a document of one page has no even part.
 */
const run = (from: number, to: number, step = 1) =>
  Array.from({ length: Math.floor((to - from) / step) + 1 }, (_, index) => from + index * step);

function numbered(stem: string, index: number, count: number, naming: SplitNaming | null) {
  const { start, step, digits } = naming ?? { start: 1, step: 1, digits: 0 };
  // The number of the last part sets the width for all, so that the files sort in order by name:
  // 500 parts begin with 001. Two digits are the least unless `digits` asks for another width.
  const last = start + (count - 1) * step;
  const padStart = `${start + index * step}`.padStart(digits || Math.max(2, `${last}`.length), '0');
  if (!naming) return t('{base} - partie {padStart}', { base: stem, padStart });
  return safeFileName(naming.prefix + padStart + naming.suffix);
}

function parityParts(pageCount: number, stem: string): SplitPart[] {
  const [odd, even] = [run(1, pageCount, 2), run(2, pageCount, 2)];
  const part = (pages: number[], name: string) => ({ from: pages[0] ?? 1, to: pages.at(-1) ?? 1, pages, name });
  const parts = [part(odd, t('{stem} - pages impaires.pdf', { stem }))];
  return even.length ? [...parts, part(even, t('{stem} - pages paires.pdf', { stem }))] : parts;
}

function bookmarkParts(pageCount: number, entries: readonly BookmarkEntry[], stem: string): SplitPart[] {
  const titles = new Map<number, string>();
  for (const { page, title } of entries) {
    // The first bookmark given for a page names the part; later ones on that page are ignored.
    if (page >= 1 && page <= pageCount && !titles.has(page)) titles.set(page, safeFileName(title));
  }
  if (titles.size === 0) return [];
  // Pages before the first bookmark get a part with a name of its own. This comes after the check
  // for emptiness, or a document without usable bookmarks would give one part of all its pages.
  if (!titles.has(1)) titles.set(1, t('{stem} - début', { stem }));
  const nameOf = uniqueNames();
  return fromStarts(pageCount, [...titles.keys()]).map(part => ({
    ...part,
    name: nameOf(titles.get(part.from) ?? stem),
  }));
}
