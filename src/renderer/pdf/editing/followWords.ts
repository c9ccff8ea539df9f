// Marks for redaction stay on their words while something is typed before these, also where a line parts them anew.
import { diffWords } from '../../../core/advancedEditor/textRules/diffWords';
import type { PageRef } from '../../../core/document/pageRef';
import type { PdfWord } from '../../../core/exports/pages/exportPage';
import { isWithin } from '../../../core/geometry/boxes';
import {
  centerOf,
  inflate,
  intersect,
  isInRect,
  moveRect,
  normalizeRect,
  type Point,
  type Rect,
  unionOf,
} from '../../../core/geometry/geometry';
import type { DocumentSource } from '../opening/source';
import { wordsInZone } from './pageEditing';

/** A word as it is said: two parts of it may stand at the end of a line and at the beginning of the next. */
interface SaidWord {
  said: string;
  parts: Rect[];
}

/** In sizes of its letters: under its baseline, over it, and beside it. */
const [BELOW, ABOVE, BESIDE] = [0.22, 0.85, 0.05];
/** Of a letter's height or of a short word: a mark mostly reaches a little into the words beside its own. */
const TOUCHED = 0.5;
/** In points. */
const [SAME_PLACE, TEXT_EDGE] = [0.5, 6];

const HYPHENS = /[-‐\u00ad]/g;

function saidWords(words: readonly PdfWord[]): SaidWord[] {
  const all: SaidWord[] = [];
  let last: PdfWord | undefined;
  for (const word of words) {
    const { text, x, y, width, height } = word;
    const part: Rect = [x, y - BELOW * height, x + width, y + ABOVE * height];
    const before = all.at(-1);
    if (before && last && /\p{L}[-‐\u00ad]$/u.test(last.text) && last.y - y > height / 2) {
      before.said += text.replace(HYPHENS, '');
      before.parts.push(part);
    } else all.push({ said: text.replace(HYPHENS, '') || text, parts: [part] });
    last = word;
  }
  return all;
}

const isUnder = ({ parts }: SaidWord, [x1, y1, x2, y2]: Rect) =>
  parts.some(([left, bottom, right, top]) => {
    const high = bottom + (top - bottom) / 2;
    const least = TOUCHED * Math.min(top - bottom, right - left);
    return high > y1 && high < y2 && Math.min(right, x2) - Math.max(left, x1) > least;
  });

/** What stands beside a word: signs, or the article in « l’Anjou ». */
const BESIDE_WORD = /^(?:[^\p{L}\p{N}]|\p{L}{1,2}['’])+|[^\p{L}\p{N}]+$/gu;

/** A word as it may be said in another place. */
const withoutSigns = (word: string) => word.replace(BESIDE_WORD, '') || word;

/**
 * For each word, which of the others are the same now: one, or all that have come between two others in its place. `added`
 * are those that weren't there.
 */
function ranksNow(was: readonly SaidWord[], is: readonly SaidWord[]) {
  const ranks: [from: number, to: number][] = [];
  const added = new Set<number>();
  const [before, now] = [was, is].map(words => words.map(({ said }) => withoutSigns(said)).join(' ')) as [
    string,
    string,
  ];
  let [next, begun, gone] = [0, 0, 0];
  function endChange() {
    for (; gone > 0; gone--) ranks.push([begun, next]);
  }
  for (const { kind, text } of diffWords(before, now)) {
    const count = text.match(/\S+/g)?.length ?? 0;
    if (kind === 'del') gone += count;
    else if (kind === 'ins') for (let at = 0; at < count; at++) added.add(next++);
    else if (count) {
      endChange();
      for (let at = 0; at < count; at++) ranks.push([next, ++next]);
      begun = next;
    }
  }
  endChange();
  return { ranks, added };
}

/** Where each word of a zone stands now, in the same order. */
function followEach(before: readonly PdfWord[], now: readonly PdfWord[], zone: Rect) {
  const [was, is] = [saidWords(before), saidWords(now)];
  const { ranks, added } = ranksNow(was, is);
  const followed = was.flatMap((word, at) => {
    if (!isUnder(word, zone)) return [];
    const [from, to] = ranks[at] ?? [0, is.length];
    return { at, said: word.said, from, to, move: to === from + 1 ? moveTo(word, is[from]) : undefined };
  });
  return { is, added, followed };
}

function commonOf(followed: readonly { move: Point | undefined }[]): Point | undefined {
  const [first] = followed.map(({ move }) => move);
  return first && followed.every(({ move }) => move && isNear(move, first)) ? first : undefined;
}

/** How far the words of a zone have moved; nothing unless all of them have gone together. */
export const commonMove = (before: readonly PdfWord[], now: readonly PdfWord[], zone: Rect) =>
  commonOf(followEach(before, now, zone).followed);

export interface ZoneNow {
  /** Where its words are to be hidden: nowhere once all of them have left their text. */
  places: Rect[];
  /** Those that have left it, to be pasted elsewhere perhaps. */
  gone: string[];
}

/** Where the words under a zone stand now; nothing while they stand where they did. */
export function placesNow(before: readonly PdfWord[], now: readonly PdfWord[], zone: Rect): ZoneNow | undefined {
  const { is, added, followed } = followEach(before, now, zone);
  if (!followed.length) return undefined;
  const marked = new Set<number>();
  const parts: string[][] = [];
  for (const [rank, { at, said, from, to }] of followed.entries()) {
    const last = followed[rank - 1];
    // What was typed between two words of a name is a part of it.
    const start = last?.at === at - 1 ? Math.min(last.to, from) : from;
    for (let next = start; next < to; next++) marked.add(next);
    if (to > from) continue;
    if (last?.at === at - 1 && last.to === last.from) parts.at(-1)?.push(said);
    else parts.push([said]);
  }
  const move = marked.size === followed.length ? commonOf(followed) : undefined;
  // It may be on a part of a word.
  if (move) return isNear(move, [0, 0]) ? undefined : { places: [moveRect(zone, move)], gone: [] };

  const gone = parts.flatMap(part => {
    const there = saidAt(is, part.join(' '), added);
    for (const rank of there) marked.add(rank);
    return there.length ? [] : part.join(' ');
  });
  return { places: placesOf(is, marked), gone };
}

/** Where words stand that have come into a text. */
export function placesOfAdded(before: readonly PdfWord[], now: readonly PdfWord[], sought: readonly string[]): Rect[] {
  const [was, is] = [saidWords(before), saidWords(now)];
  const { added } = ranksNow(was, is);
  return placesOf(is, new Set(sought.flatMap(words => saidAt(is, words, added))));
}

/** The ranks of these words, wherever they stand one after the other and are all `added`. */
function saidAt(is: readonly SaidWord[], words: string, added: ReadonlySet<number>): number[] {
  const sought = words.split(' ').map(withoutSigns);
  return [...added].flatMap(from => {
    const isThere = sought.every(
      (word, at) => added.has(from + at) && withoutSigns(is[from + at]?.said ?? '') === word,
    );
    return isThere ? sought.map((_, at) => from + at) : [];
  });
}

function placesOf(is: readonly SaidWord[], marked: ReadonlySet<number>): Rect[] {
  const places: Rect[] = [];
  for (const [rank, { parts }] of is.entries()) {
    if (!marked.has(rank)) continue;
    for (const [at, part] of parts.entries()) {
      const last = places.at(-1);
      const isBeside = at === 0 && marked.has(rank - 1) && last && Math.abs(last[1] - part[1]) < SAME_PLACE;
      if (isBeside) places.splice(-1, 1, unionOf(last, part));
      else places.push(part);
    }
  }
  return places.map(widened);
}

/** How far a word has gone that is as long as before. */
function moveTo({ parts }: SaidWord, now: SaidWord | undefined): Point | undefined {
  const [[was], [is]] = [parts, now?.parts ?? []];
  if (!was || !is || parts.length > 1 || now?.parts.length !== 1) return undefined;
  const move: Point = [is[0] - was[0], is[1] - was[1]];
  return isNear(move, [is[2] - was[2], is[3] - was[3]]) ? move : undefined;
}

const isNear = (one: Point, other: Point) => Math.hypot(one[0] - other[0], one[1] - other[1]) < SAME_PLACE;

function widened([x1, y1, x2, y2]: Rect): Rect {
  const beside = (BESIDE * (y2 - y1)) / (ABOVE + BELOW);
  return [x1 - beside, y1, x2 + beside, y2];
}

/** Whether it covers nothing but words of a text that stood there. */
const isWithinText = (stood: Rect, zone: Rect) =>
  isInRect(centerOf(zone), stood) && isWithin(zone, inflate(stood, TEXT_EDGE));

/** A text of a page, before it was changed and now. */
export interface ChangedText {
  before: readonly PdfWord[];
  now: readonly PdfWord[];
  /** Where it stood. */
  stood: Rect;
}

/** It stood in the first box, and stands in the second; it was deleted if there is none. */
export async function changedText(
  source: DocumentSource,
  [before, page]: readonly [PageRef, PageRef],
  [stood, stands]: readonly [Rect, Rect | undefined],
): Promise<ChangedText> {
  const [was, is] = await Promise.all([
    wordsInZone(source, before, stood),
    stands && wordsInZone(source, page, stands),
  ]);
  return { before: was ?? [], now: is ?? [], stood };
}

/**
 * By zone, where its words stand now. One that reaches out of the text stays: it may cover a picture as well. `gone` tells
 * which marked words have left the text.
 */
export function followWords({ before, now, stood }: ChangedText, zones: readonly Rect[]) {
  const places = new Map<Rect, readonly Rect[]>();
  const gone: string[] = [];
  for (const zone of zones) {
    const rect = normalizeRect(...zone);
    const found = intersect(rect, stood) && placesNow(before, now, rect);
    if (!found) continue;
    gone.push(...found.gone);
    if (isWithinText(stood, rect)) places.set(zone, found.places);
  }
  return { places, gone };
}
