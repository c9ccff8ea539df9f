import { withoutAccents } from '../../shared/withoutAccents';
import { dot, type Rect, vectorBetween } from '../geometry/geometry';
import { RAISED_DIGIT } from '../text/raisedDigits';
import { behindCells, cutWords } from './cutWords';
import { editDistance, fuzzyTolerance } from './editDistance';
import { findPatterns, outermost, type PatternPlace } from './findPatterns';
import { goesOnBelow } from './goesOnBelow';
import { cellsAsSeen } from './linesAsSeen';
import { matchesBeside } from './matchesBeside';
import { normalizeQuery, type SearchOptions } from './normalize';
import { numberForms } from './numberForms';
import {
  frameOf,
  linesOf,
  type PageTextItem,
  type PreparedText,
  placesOf,
  prepare,
  rectsOf,
  type TextPlace,
  wideGaps,
} from './prepare';
import type { RedactPatternId } from './redactPatterns';
import { stemFr } from './stemFr';

export interface Excerpt {
  before: string;
  match: string;
  after: string;
  /** The match is only nearly what was asked for. */
  approximate?: true;
}

export interface SearchMatch {
  /** In page space, and near the letters only. */
  rects: Rect[];
  excerpt: Excerpt;
  /** In the text of the page: from here its letters are found. */
  places?: readonly TextPlace[];
  pattern?: PatternPlace['pattern'];
  /** It stands in a comment. */
  isComment?: true;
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

/** In the text as it reads. */
interface Span {
  start: number;
  end: number;
  isApproximate?: boolean;
}

/** From positions of the compared form. */
function spanAt(text: PreparedText, start: number, end: number): Span {
  const [first = 0, last = 0] = [text.toDisplay[start], text.toDisplay[end - 1]];
  return { start: first, end: last + ((text.display.codePointAt(last) ?? 0) > 0xffff ? 2 : 1) };
}

function matchesAt(text: PreparedText, spans: readonly Span[]): SearchMatch[] {
  return spans.map(({ start, end, isApproximate }) => {
    const match = matchOf(text, start, end);
    return isApproximate ? { ...match, excerpt: { ...match.excerpt, approximate: true } } : match;
  });
}

const HYPHENED = /[\p{L}\p{N}]-[\p{L}\p{N}]/u;
const DOUBLE = /[\p{L}\p{N}] [\p{L}\p{N}]/u;
/** A line may have ended there in the text that it was copied from. */
const HYPHEN_IN_WORD = /\p{L}[-‐]\p{L}/u;
/** « LEFEB-VRE » at the end of a line may be a broken name or a double one. */
const BROKEN_CAPITALS = /\p{Lu}[-‐\u00ad]\s+\p{Lu}/u;

/** In the order of the text. */
export function findInPage(items: readonly PageTextItem[], query: string, options: SearchOptions = {}): SearchMatch[] {
  if (options.stem) return stemInPage(items, query, options.ignoreAccents === false);
  const needle = normalizeQuery(query, options);
  if (!needle) return [];
  const words = needle.split(' ');
  const isFuzzy = options.fuzzy && words.some(({ length }) => fuzzyTolerance(length));
  const spansIn = (text: PreparedText) =>
    isFuzzy
      ? byWords(text, /[\p{L}\p{N}_'-]+/gu, words, (word, asked) =>
          editDistance(word, asked, fuzzyTolerance(asked.length)),
        )
      : exactly(text, needle, options);
  const text = prepare(items, options);
  const spans = spansIn(text);
  const others = [
    ...numbersIn(text, needle, options),
    // A line may end at a hyphen that is asked for.
    ...((options.asTyped ? DOUBLE : HYPHENED).test(needle) ? spansIn(prepare(items, options, 'keep')) : []),
    ...(BROKEN_CAPITALS.test(text.display) || (options.asTyped && HYPHEN_IN_WORD.test(text.display))
      ? spansIn(prepare(items, options, 'drop'))
      : []),
  ];
  return matchesAt(text, others.length ? withOthers(spans, others) : spans);
}

function withOthers(spans: readonly Span[], others: readonly Span[]) {
  const all = [...spans];
  for (const other of others)
    if (!all.some(known => known.start < other.end && other.start < known.end)) all.push(other);
  return all.sort((a, b) => a.start - b.start);
}

/** Whether a word goes on there. The number of a note is no part of it. */
const splitsWord = ({ norm, display, toDisplay }: PreparedText, at: number) =>
  !RAISED_DIGIT.test(display.charAt(toDisplay[at] ?? display.length)) &&
  /[\p{L}\p{N}_]$/u.test(norm.slice(Math.max(at - 2, 0), at)) &&
  /^[\p{L}\p{N}_]/u.test(norm.slice(at, at + 2));

/** Long numbers whose digits are grouped in another way. */
function numbersIn(text: PreparedText, needle: string, { wholeWord }: SearchOptions) {
  const forms = numberForms(needle);
  const splits = (at: number) =>
    splitsWord(text, at) && (wholeWord || /^\d\d$/.test(text.norm.slice(Math.max(at - 1, 0), at + 1)));
  return (forms ? [...text.norm.matchAll(forms)] : []).flatMap(({ 0: { length }, index }) =>
    splits(index) || splits(index + length) ? [] : spanAt(text, index, index + length),
  );
}

/** A short name whose letters stand apart, some of them joined by its font. */
const SHORT_APART = /^(?:ff?[il]|ff|[\p{L}\p{N}])(?: (?:ff?[il]|ff|[\p{L}\p{N}])){2,3}$/u;
const GOES_ON = /\p{L}\p{L}|\p{N}\p{N}/u;

const LONG_APART = /^['’]?\p{L}['’]?(?: ['’]?\p{L}['’]?){4,}$/u;

/** In boxes of one width, wide letters stand so near to the next ones that no space is read there: « Va n d e n b r o u c k e ». */
function inBoxes(text: PreparedText, needle: string): Span[] {
  const letters = needle.split(' ');
  const pattern = new RegExp(`(?<![\\p{L}\\p{N}])${letters.join(' ?')}(?![\\p{L}\\p{N}])`, 'gu');
  return Array.from(text.norm.matchAll(pattern)).flatMap(({ 0: found, index }) =>
    2 * (found.split(' ').length - 1) >= letters.length ? spanAt(text, index, index + found.length) : [],
  );
}

function exactly(text: PreparedText, needle: string, { wholeWord, asTyped }: SearchOptions) {
  if (asTyped && LONG_APART.test(needle)) return inBoxes(text, needle);
  const { norm } = text;
  const spans: Span[] = [];
  // « Bernard a noté » has no « D a n ».
  const isApart = asTyped && SHORT_APART.test(needle);
  const isInWord = (at: number) => GOES_ON.test(norm.slice(Math.max(at - 1, 0), at + 1));
  for (let at = norm.indexOf(needle); at >= 0; ) {
    const end = at + needle.length;
    const counts =
      !(wholeWord && (splitsWord(text, at) || splitsWord(text, end))) && !(isApart && (isInWord(at) || isInWord(end)));
    if (counts) spans.push(spanAt(text, at, end));
    at = norm.indexOf(needle, counts ? end : at + 1);
  }
  return spans;
}

/** Words that follow each other. `distance` is infinite between two that are not alike. */
function byWords(
  text: PreparedText,
  word: RegExp,
  asked: readonly string[],
  distance: (word: string, asked: string) => number,
) {
  const words = [...text.norm.matchAll(word)];
  const spans: Span[] = [];
  for (let at = 0; asked.length > 0 && at + asked.length <= words.length; at++) {
    let total = 0;
    for (const [rank, one] of asked.entries())
      if (total < Infinity) total += distance(words[at + rank]?.[0] ?? '', one);
    const [first, last] = [words[at], words[at + asked.length - 1]];
    if (total === Infinity || !first || !last) continue;
    spans.push({ ...spanAt(text, first.index, last.index + last[0].length), isApproximate: total > 0 });
    at += asked.length - 1;
  }
  return spans;
}

function stemInPage(items: readonly PageTextItem[], query: string, keepsAccents: boolean) {
  const [word, accented] = [/[\p{L}\p{N}]+/gu, { ignoreAccents: false }];
  const stemOf = (text: string) => (keepsAccents ? stemFr(text) : withoutAccents(stemFr(text)));
  const stems = (normalizeQuery(query, accented).match(word) ?? []).map(stemOf);
  const text = prepare(items, accented);
  return matchesAt(
    text,
    byWords(text, word, stems, (found, stem) => (stemOf(found) === stem ? 0 : Infinity)),
  );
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

/** Personal data whose form tells that it goes on in the next line. Any column of amounts would hold other numbers. */
const GOING_ON: readonly RedactPatternId[] = ['email', 'iban', 'phone'];
const MAY_GO_ON = /@|[A-Z]{2}\s?\d\d|0\d[ .]\d\d/;

/** Personal data, and what has the form of a mask. */
export function findPatternsInPage(
  items: readonly PageTextItem[],
  ids: readonly RedactPatternId[],
  masks?: readonly string[],
): SearchMatch[] {
  // What a narrow cell breaks is one thing.
  const found = joined(patternsIn(items, ids, masks), patternsIn(cutWords(items), ids, masks));
  const goingOn = ids.filter(id => GOING_ON.includes(id));
  if (!goingOn.length || !items.some(({ str }) => MAY_GO_ON.test(str))) return found;
  const inCells = patternsIn(cellsAsSeen(items), goingOn, [], goesOnBelow).filter(({ rects }) => rects.length > 1);
  return joined(found, inCells);
}

/** With what another reading of the page has found whole, or alone. */
function joined(found: SearchMatch[], others: readonly SearchMatch[]) {
  const more = matchesBeside(others, found);
  return more.length ? [...matchesBeside(found, more), ...more].sort(byPosition) : found;
}

function patternsIn(
  items: readonly PageTextItem[],
  ids: readonly RedactPatternId[],
  masks?: readonly string[],
  counts: (text: string, place: PatternPlace) => boolean = () => true,
): SearchMatch[] {
  const text = prepare(items);
  let withLines = '';
  for (const end of text.lineEnds) withLines += `${text.display.slice(withLines.length, end)}\n`;
  withLines += text.display.slice(withLines.length);
  const behind = behindCells(items);
  for (const { item, start } of text.pieces)
    if (behind.has(item)) withLines = `${withLines.slice(0, start - 1)}${CELL_END}${withLines.slice(start)}`;
  const all = [...findPatterns(withLines, ids, masks), ...patternsApart(text, withLines, ids)];
  const found = outermost(all).filter(place => counts(withLines, place));
  return (masks?.length ? inCells(found, text, withLines, masks) : found).flatMap(({ start, end, pattern }) => {
    const match = { ...matchOf(text, start, end), pattern };
    return pattern === 'postal' && !isInOneText(match) ? [] : match;
  });
}

/** In font sizes: how far the lines of one text stand apart at most, and how much their letters differ. */
const [NEXT_LINE, ALIKE] = [2.6, 0.05];

/** « matricule 12417 » may end a header, and « COMMUNE DE… » begin the text below it. */
function isInOneText({ places = [] }: SearchMatch) {
  const frames = places.flatMap(({ item }) => (item.str.trim() && frameOf(item)) || []);
  return frames.every((frame, at) => {
    const { origin, v, height } = frames[at - 1] ?? frame;
    const step = Math.abs(dot(vectorBetween(origin, frame.origin), v)) / height;
    return step < 0.5 || (step < NEXT_LINE && Math.abs(frame.height - height) < ALIKE * height);
  });
}

/** A word whose letters stand apart, as in a title: the engine gives each one by itself, since a wider gap parts them. */
const APART = /^\S(?: \S)+$/;
/** Without these, it is a number in the boxes of a form, or a row of them. */
const TELLS_WORD = /[\p{Ll}@+]/u;

/** « j e a n @ v i l l e . f r », in text with such words. */
function patternsApart({ pieces }: PreparedText, withLines: string, ids: readonly RedactPatternId[]): PatternPlace[] {
  const apart = pieces.filter(({ text }) => APART.test(text));
  if (!apart.some(({ text }) => TELLS_WORD.test(text))) return [];
  const gaps = new Set(
    apart.flatMap(({ text, start }) => Array.from(text.matchAll(/ /g), ({ index }) => start + index)),
  );
  const at = Array.from({ length: withLines.length }, (_, index) => index).filter(index => !gaps.has(index));
  const joined = at.map(index => withLines.charAt(index)).join('');
  return findPatterns(joined, ids).flatMap(({ start, end, pattern }) => {
    const place = { start: at[start] as number, end: (at[end - 1] as number) + 1, pattern };
    return place.end - place.start > end - start ? place : [];
  });
}

/** Stands for a gap as wide as between two cells, which is no space of a mask. */
const CELL_END = '\ufffc';

/** A quantity is no part of the amount in the cell behind it, where that has the form of a mask by itself. */
function inCells(found: readonly PatternPlace[], text: PreparedText, withLines: string, masks: readonly string[]) {
  let withCells = withLines;
  for (const at of wideGaps(text)) withCells = withCells.slice(0, at) + CELL_END + withCells.slice(at + 1);
  const cells = findPatterns(withCells, [], masks);
  return found.flatMap(place => {
    if (place.pattern !== 'mask' || !withCells.slice(place.start, place.end).includes(CELL_END)) return place;
    const own = cells.filter(({ start, end }) => start >= place.start && end <= place.end);
    return own.length ? own : place;
  });
}

/** For a text that lies on no page: a title, a comment. */
export function findInText(text: string, terms: readonly string[], options?: SearchOptions): Excerpt[] {
  const items = linesOf(text);
  const found = terms.flatMap(term => findInPage(items, term, options));
  return eachOnce(found, item => items.indexOf(item)).map(({ excerpt }) => excerpt);
}

/** The same letters may be found by several terms, or forms of a term: « +33 6 12 34 56 78 » also as a mere number. */
export function eachOnce(matches: readonly SearchMatch[], placeOf: (item: PageTextItem) => unknown): SearchMatch[] {
  const known = new Set<string>();
  return matches.filter(({ excerpt: { match }, places }) => {
    const last = places?.at(-1);
    if (!last) return true;
    const letters = match.replace(/[^\p{L}\p{N}]/gu, '');
    const signsBehind = /[^\p{L}\p{N}]*$/u.exec(match)?.[0].length ?? 0;
    const key = `${placeOf(last.item)} ${last.end - signsBehind} ${letters}`;
    return !known.has(key) && known.add(key);
  });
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
