// The numbers that readers show in place of a page's rank: "iii", "A-1". They are edited as ranges.

import { french } from '../i18n';
import type { PageRef } from './pageRef';

/** The styles of ISO 32000-1, 12.4.2; with the empty one a page shows its prefix alone. */
export const LABEL_STYLES = [
  { style: 'D', label: '1, 2, 3…' },
  { style: 'r', label: french('i, ii, iii…') },
  { style: 'R', label: french('I, II, III…') },
  { style: 'a', label: french('a, b, c…') },
  { style: 'A', label: french('A, B, C…') },
  { style: '', label: french('Préfixe seul') },
] as const;

export interface PageLabel {
  /** One of `LABEL_STYLES`; any other that a file has is carried, and shows the prefix alone. */
  style: string;
  prefix: string;
  value: number;
}

/** Up to the next range. It names its first page by id, and so travels with it. */
export interface PageLabelRange {
  pageId: string;
  style: string;
  prefix: string;
  start: number;
}

type Ranges = readonly PageLabelRange[];
type Pages = readonly { id: string }[];

/** The label of a page which has none: its number. */
const rankLabel = (index: number): PageLabel => ({ style: 'D', prefix: '', value: index + 1 });

/** Whether the second goes on from the first. */
export const sameRange = (a: PageLabel, b: PageLabel) =>
  a.style === b.style && a.prefix === b.prefix && b.value === a.value + 1;

const following = (label: PageLabel): PageLabel => ({ ...label, value: label.value + 1 });
const labelOf = ({ style, prefix, start }: PageLabelRange): PageLabel => ({ style, prefix, value: start });
const rangeOf = (pageId: string, { style, prefix, value }: PageLabel) => ({ pageId, style, prefix, start: value });

export function labelsOfRanges(ranges: Ranges, pages: Pages): PageLabel[] {
  const starting = new Map(ranges.toReversed().map(range => [range.pageId, range]));
  let label = rankLabel(-1);
  return pages.map(({ id }) => {
    const range = starting.get(id);
    label = range ? labelOf(range) : following(label);
    return label;
  });
}

const ROMAN = Object.entries({
  M: 1000,
  CM: 900,
  D: 500,
  CD: 400,
  C: 100,
  XC: 90,
  L: 50,
  XL: 40,
  X: 10,
  IX: 9,
  V: 5,
  IV: 4,
  I: 1,
});

export function roman(number: number): string {
  let [text, rest] = ['', number];
  for (const [sign, worth] of ROMAN) {
    text += sign.repeat(Math.floor(rest / worth));
    rest %= worth;
  }
  return text;
}

/** A to Z, then AA to ZZ, and so on. */
export const letters = (number: number) => String.fromCharCode(65 + ((number - 1) % 26)).repeat(Math.ceil(number / 26));

/** A file may start at any number, and these styles grow with it. */
const MAX_IN_LETTERS = 100_000;

export function formatPageLabel(style: string, prefix: string, value: number): string {
  const number = Math.max(1, Math.floor(value));
  if (!/^[DRrAa]$/.test(style)) return prefix;
  if (style === 'D' || number > MAX_IN_LETTERS) return `${prefix}${number}`;
  const text = style === 'R' || style === 'r' ? roman(number) : letters(number);
  return prefix + (style === style.toLowerCase() ? text.toLowerCase() : text);
}

export const labelTexts = (ranges: Ranges, pages: Pages) =>
  labelsOfRanges(ranges, pages).map(({ style, prefix, value }) => formatPageLabel(style, prefix, value));

/** 1, 2, 3… */
export const isPlainNumbering = (ranges: Ranges, pages: Pages) =>
  labelsOfRanges(ranges, pages).every((label, index) => sameRange(rankLabel(index - 1), label));

/**
 * The labels that the files give to the pages, by page id. A page that took the place of another has the label of that
 * one.
 */
export const labelsFromFiles = (
  pages: readonly PageRef[],
  labels: ReadonlyMap<string, readonly (PageLabel | null)[] | null>,
) =>
  pages.map(page => {
    const { sourceId, pageIndex } = page.replaces?.[0] ?? page;
    return labels.get(sourceId)?.[pageIndex] ?? null;
  });

/** What is written into the file; null for the plain numbering. */
export const pageLabelsOfRanges = (ranges: Ranges, pages: Pages) =>
  isPlainNumbering(ranges, pages) ? null : labelsOfRanges(ranges, pages);

/** The index and label of each page that does not go on from the one before. Null stands for a page's rank. */
export function rangeStarts(labels: readonly (PageLabel | null)[]): [index: number, label: PageLabel][] {
  const filled = labels.map((label, index) => label ?? rankLabel(index));
  return [...filled.entries()].filter(([index, label]) => !sameRange(filled[index - 1] ?? label, label));
}

export const rangesFromLabels = (pages: Pages, labels: readonly (PageLabel | null)[]): PageLabelRange[] =>
  rangeStarts(pages.map((_, index) => labels[index] ?? null)).map(([index, label]) =>
    rangeOf(pages[index]?.id as string, label),
  );

/** In the order of the pages, without those that change nothing. Of several on one page, the last. */
export function simplifyRanges(ranges: Ranges, pages: Pages): PageLabelRange[] {
  const starting = new Map(ranges.map(range => [range.pageId, range]));
  let label = rankLabel(-1);
  return pages.flatMap(({ id }) => {
    const range = starting.get(id);
    label = following(label);
    const goesOn = range?.style === label.style && range.prefix === label.prefix;
    if (!range || (goesOn && (range.style === '' || range.start === label.value))) return [];
    label = labelOf(range);
    return [range];
  });
}

export type Renumbering = { kind: 'new'; style: string; prefix: string; start: number } | { kind: 'continue' };

/** Renumbers the pages from one index to another, both included. The pages after them keep their numbers. */
export function renumberPages(ranges: Ranges, pages: Pages, from: number, to: number, how: Renumbering) {
  const [first, last] = [Math.max(0, Math.min(from, to)), Math.max(from, to)];
  const [firstPage, nextPage] = [pages[first], pages[last + 1]];
  if (!firstPage) return [...ranges];

  const replaced = new Set(pages.slice(first, last + 2).map(page => page.id));
  const changed = ranges.filter(range => !replaced.has(range.pageId));
  if (how.kind === 'new') {
    const start = Math.max(1, Math.floor(how.start) || 1);
    changed.push({ pageId: firstPage.id, style: how.style, prefix: how.prefix, start });
  }
  if (nextPage) changed.push(rangeOf(nextPage.id, labelsOfRanges(ranges, pages)[last + 1] as PageLabel));
  return simplifyRanges(changed, pages);
}
