// Which number of a header or footer is that of the page. Word, RTF and WordPerfect ask it, and the headers of Excel.

import { heaviest } from '../../../shared/heaviest';

/** Text that many pages repeat at one place, numbers aside. */
export interface RepeatedText {
  /** From 0. */
  page: number;
  text: string;
}

export type MarginPart = string | { field: 'page' | 'pages' };

export interface NumberedText {
  parts: MarginPart[];
  /** What the first page would have for its number. */
  firstPage?: number;
  /** Whether the parts say what stands there. */
  fits(text: RepeatedText): boolean;
}

/**
 * The number of the page is the one that grows with the pages, and their count the one after it that is this count on
 * every page: in "Rapport 2023 - page 4 sur 12", the year is text. At least one text; all have the same `edgeShape`.
 */
export function numberedText(texts: readonly RepeatedText[], pageCount: number): NumberedText {
  const rows = texts.map(({ page, text }) => ({ page, parts: partsOf(text) }));
  const usual = (rows[0]?.parts ?? []).map((_, index) => mostFrequent(rows.map(({ parts }) => parts[index] ?? '')));

  const growing = usual
    .flatMap((_, index) => {
      if (index % 2 === 0) return [];
      const first = mostFrequent(rows.map(({ page, parts }) => firstPageOf(parts[index], page)));
      const those = rows.filter(({ page, parts }) => firstPageOf(parts[index], page) === first);
      return first !== undefined && those.length > 1 && those.length * 2 > rows.length ? [{ index, first }] : [];
    })
    .toSorted((a, b) => Math.abs(a.first - 1) - Math.abs(b.first - 1))[0];
  const total = growing
    ? usual.findIndex((part, index) => index % 2 === 1 && index > growing.index && part === String(pageCount))
    : -1;

  const parts: MarginPart[] = [];
  usual.forEach((part, index) => {
    const last = parts.at(-1);
    if (index === growing?.index) parts.push({ field: 'page' });
    else if (index === total) parts.push({ field: 'pages' });
    else if (typeof last === 'string') parts[parts.length - 1] = last + part;
    else if (part) parts.push(part);
  });
  return {
    parts,
    ...(growing && { firstPage: growing.first }),
    fits: ({ text }) =>
      partsOf(text).every((part, index) => index % 2 === 0 || index === growing?.index || part === usual[index]),
  };
}

const ONLY_PAGE = /^(.*\b(?:page|seite|página|pág\.|p\.)\s*|\W*)1(?:(\s*(?:\/|sur|of|von|de)\s*)1)?(\W*)$/i;

/** On a single page, only the words around a number tell that it is that of the page. */
export function onlyPage(text: string): MarginPart[] {
  const [, before = '', between, after = ''] = ONLY_PAGE.exec(text) ?? [];
  if (!ONLY_PAGE.test(text)) return [text];
  const total: MarginPart[] = between ? [between, { field: 'pages' }] : [];
  return [before, { field: 'page' as const }, ...total, after].filter(part => part !== '');
}

/** Text and numbers in turn; text comes first. */
const partsOf = (text: string) => text.split(/(\d+)/);

/** "007" is a number of another kind. */
const firstPageOf = (number: string | undefined, page: number) =>
  number && /^(?:0|[1-9]\d{0,5})$/.test(number) ? Number(number) - page : undefined;

/** Of the values that are met most often, the first. */
const mostFrequent = <Value>(values: readonly Value[]) => heaviest(values.map(value => [value, 1])) as Value;
