import { withoutAccents } from '../../shared/withoutAccents';
import type { Rect } from '../document/geometry';
import { editDistance, fuzzyTolerance } from './editDistance';
import { findPatterns, type PatternPlace } from './findPatterns';
import { normalizeQuery, type SearchOptions } from './normalize';
import { linesOf, type PageTextItem, type PreparedText, placesOf, prepare, rectsOf, type TextPlace } from './prepare';
import type { RedactPatternId } from './redactPatterns';
import { stemFr } from './stemFr';

export interface Excerpt {
  before: string;
  match: string;
  after: string;
  /** It is only nearly what was asked for. */
  approximate?: true;
}

export interface SearchMatch {
  /** In page space, and near the letters only. */
  rects: Rect[];
  excerpt: Excerpt;
  /** In the text of the page: from here its letters are found. */
  places?: readonly TextPlace[];
  pattern?: PatternPlace['pattern'];
}

/** Characters on either side of an excerpt. */
export const CONTEXT = 30;

const oneLine = (text: string) => text.replace(/\s+/g, ' ');

export function excerptOf(display: string, start: number, end: number): Excerpt {
  const [before, after] = [display.slice(Math.max(start - CONTEXT, 0), start), display.slice(end, end + CONTEXT)];
  return {
    before: oneLine(start > CONTEXT ? `…${before.replace(/^\S*\s/, '')}` : before),
    match: oneLine(display.slice(start, end)),
    after: oneLine(end + CONTEXT < display.length ? `${after.replace(/\s\S*$/, '')}…` : after),
  };
}

const matchOf = (text: PreparedText, start: number, end: number): SearchMatch => ({
  rects: rectsOf(text, start, end),
  excerpt: excerptOf(text.display, start, end),
  places: placesOf(text, start, end),
});

/** From positions of the compared form. */
function matchAt(text: PreparedText, start: number, end: number) {
  const [first = 0, last = 0] = [text.toDisplay[start], text.toDisplay[end - 1]];
  return matchOf(text, first, last + ((text.display.codePointAt(last) ?? 0) > 0xffff ? 2 : 1));
}

/** In the order of the text. */
export function findInPage(items: readonly PageTextItem[], query: string, options: SearchOptions = {}): SearchMatch[] {
  if (options.stem) return stemInPage(items, query, options.ignoreAccents === false);
  const needle = normalizeQuery(query, options);
  if (!needle) return [];
  const text = prepare(items, options);
  const words = needle.split(' ');
  if (!options.fuzzy || !words.some(({ length }) => fuzzyTolerance(length))) return exactly(text, needle, options);
  return byWords(text, /[\p{L}\p{N}_'-]+/gu, words, (word, asked) =>
    editDistance(word, asked, fuzzyTolerance(asked.length)),
  );
}

function exactly(text: PreparedText, needle: string, { wholeWord }: SearchOptions) {
  const { norm } = text;
  const splitsWord = (at: number) =>
    /[\p{L}\p{N}_]$/u.test(norm.slice(Math.max(at - 2, 0), at)) && /^[\p{L}\p{N}_]/u.test(norm.slice(at, at + 2));
  const matches: SearchMatch[] = [];
  for (let at = norm.indexOf(needle); at >= 0; ) {
    const end = at + needle.length;
    const counts = !wholeWord || !(splitsWord(at) || splitsWord(end));
    if (counts) matches.push(matchAt(text, at, end));
    at = norm.indexOf(needle, counts ? end : at + 1);
  }
  return matches;
}

/** Words that follow each other. `distance` is infinite between two that are not alike. */
function byWords(
  text: PreparedText,
  word: RegExp,
  asked: readonly string[],
  distance: (word: string, asked: string) => number,
) {
  const words = [...text.norm.matchAll(word)];
  const matches: SearchMatch[] = [];
  for (let at = 0; asked.length > 0 && at + asked.length <= words.length; at++) {
    let total = 0;
    for (const [rank, one] of asked.entries())
      if (total < Infinity) total += distance(words[at + rank]?.[0] ?? '', one);
    const [first, last] = [words[at], words[at + asked.length - 1]];
    if (total === Infinity || !first || !last) continue;
    const match = matchAt(text, first.index, last.index + last[0].length);
    matches.push(total ? { ...match, excerpt: { ...match.excerpt, approximate: true } } : match);
    at += asked.length - 1;
  }
  return matches;
}

function stemInPage(items: readonly PageTextItem[], query: string, keepsAccents: boolean) {
  const [word, accented] = [/[\p{L}\p{N}]+/gu, { ignoreAccents: false }];
  const stemOf = (text: string) => (keepsAccents ? stemFr(text) : withoutAccents(stemFr(text)));
  const stems = (normalizeQuery(query, accented).match(word) ?? []).map(stemOf);
  return byWords(prepare(items, accented), word, stems, (found, stem) => (stemOf(found) === stem ? 0 : Infinity));
}

const NUMBER = /-?\d{1,3}(?:[ \u00a0\u202f.]\d{3})+(?!\d)(?:,\d+)?|-?\d+(?:[.,]\d+)?/g;

/** Written the French or the English way; NaN for what is neither. */
export function parseNumber(text: string) {
  const digits = text.replace(/\s/g, '');
  const isFrench = /^-?(\d+|\d{1,3}(\.\d{3})+)(,\d+)?$/.test(digits);
  if (isFrench) return Number(digits.replaceAll('.', '').replace(',', '.'));
  return /^-?\d+\.\d+$/.test(digits) ? Number(digits) : Number.NaN;
}

/** The numbers between two bounds, both included. */
export function findRangeInPage(items: readonly PageTextItem[], low: number, high: number): SearchMatch[] {
  const text = prepare(items);
  return [...text.display.matchAll(NUMBER)].flatMap(({ 0: written, index }) => {
    const value = parseNumber(written);
    return value >= Math.min(low, high) && value <= Math.max(low, high)
      ? matchOf(text, index, index + written.length)
      : [];
  });
}

/** Personal data, and what has the form of a mask. */
export function findPatternsInPage(
  items: readonly PageTextItem[],
  ids: readonly RedactPatternId[],
  masks?: readonly string[],
): SearchMatch[] {
  const text = prepare(items);
  let withLines = '';
  for (const end of text.lineEnds) withLines += `${text.display.slice(withLines.length, end)}\n`;
  withLines += text.display.slice(withLines.length);
  return findPatterns(withLines, ids, masks).map(({ start, end, pattern }) => ({
    ...matchOf(text, start, end),
    pattern,
  }));
}

/** For a text that lies on no page: a title, a comment. */
export function findInText(text: string, terms: readonly string[], options?: SearchOptions): Excerpt[] {
  const items = linesOf(text);
  return terms.flatMap(term => findInPage(items, term, options).map(({ excerpt }) => excerpt));
}

export const exactFirst = <Found extends Pick<SearchMatch, 'excerpt'>>(list: readonly Found[]) => [
  ...list.filter(({ excerpt }) => !excerpt.approximate),
  ...list.filter(({ excerpt }) => excerpt.approximate),
];

/** From the top of the page down. */
export function byPosition(a: SearchMatch, b: SearchMatch) {
  const [[ax = 0, ay = 0] = [], [bx = 0, by = 0] = []] = [a.rects[0], b.rects[0]];
  return by - ay || ax - bx;
}
