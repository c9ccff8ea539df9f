// Zones to redact, comments and links stay on their words while something is typed before these, also where a line parts them
// anew.
import { diffWords } from '../../../core/advancedEditor/textRules/diffWords';
import type { PageRef } from '../../../core/document/pageRef';
import type { PdfWord } from '../../../core/exports/pages/exportPage';
import { isWithin, touches } from '../../../core/geometry/boxes';
import {
  centerOf,
  IDENTITY,
  inflate,
  intersect,
  invertMatrix,
  isInRect,
  type Matrix,
  moveRect,
  normalizeRect,
  type Point,
  type Rect,
  transformRect,
  unionOf,
  vectorBetween,
} from '../../../core/geometry/geometry';
import { clamp } from '../../../shared/clamp';
import type { DocumentSource } from '../opening/source';
import { wordsInZone } from './pageEditing';

/** A word as it is said: two parts of it may stand at the end of a line and at the beginning of the next. */
interface SaidWord {
  said: string;
  parts: Rect[];
}

/** In sizes of its letters: under its baseline, over it, and beside it. */
const [BELOW, ABOVE, BESIDE] = [0.22, 0.85, 0.05];
/** Of a letter's height, of a short word or of a short mark: a mark mostly reaches a little into the words beside its own. */
const TOUCHED = 0.5;
/** Of a letter's height: the widest space that a mark may take in before its words and after them. */
const SPACE = 0.3;
/** In points, the width of a mark that has no words any more. */
const GAP = 1;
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
    const least = TOUCHED * Math.min(top - bottom, right - left, x2 - x1);
    return high > y1 && high < y2 && Math.min(right, x2) - Math.max(left, x1) > least;
  });

/** What stands beside a word: signs, or the article in « l’Anjou ». */
const BESIDE_WORD = /^(?:[^\p{L}\p{N}]|\p{L}{1,2}['’])+|[^\p{L}\p{N}]+$/gu;

/** A word as it may be said in another place. */
const withoutSigns = (word: string) => word.replace(BESIDE_WORD, '') || word;

/**
 * For each word, which of the others are the same now: one, or all that have come between two others in its place. Where as
 * many have come as have gone, they can be told `inPairs`. `added` are those that weren't there.
 */
function ranksNow(was: readonly SaidWord[], is: readonly SaidWord[], inPairs: boolean) {
  const ranks: [from: number, to: number][] = [];
  const added = new Set<number>();
  const [before, now] = [was, is].map(words => words.map(({ said }) => withoutSigns(said)).join(' ')) as [
    string,
    string,
  ];
  let [next, begun, gone] = [0, 0, 0];
  function endChange() {
    const arePairs = inPairs && gone === next - begun;
    for (; gone > 0; gone--) ranks.push(arePairs ? [next - gone, next - gone + 1] : [begun, next]);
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

interface WordsUnder {
  /** Those that some zones lie on, as they were, and how far each has gone that is still the same. */
  under: readonly { word: SaidWord; by: Point | undefined }[];
  /** How far all of them have gone together. */
  by?: Point | undefined;
  /** Otherwise, where they stand now: a box for each piece of a line. */
  rows: readonly Rect[];
  /** Where they stood between others, when none of them is left. */
  gap?: Rect | undefined;
  /** Those that have left the text. */
  gone: readonly string[];
}

function wordsUnder(
  before: readonly PdfWord[],
  now: readonly PdfWord[],
  zones: readonly Rect[],
  inPairs = false,
): WordsUnder {
  const [was, is] = [saidWords(before), saidWords(now)];
  const { ranks, added } = ranksNow(was, is, inPairs);
  const under: { word: SaidWord; by: Point | undefined }[] = [];
  const marked = new Set<number>();
  const parts: string[][] = [];
  let last: number | undefined;
  let gap: Rect | undefined;
  for (const [at, word] of was.entries()) {
    const [from, to] = ranks[at] ?? [0, is.length];
    if (!zones.some(zone => isUnder(word, zone))) continue;
    // What was typed between two marked words is marked as well.
    const [, typed] = (last === at - 1 && ranks[last]) || [from, from];
    for (let rank = Math.min(typed, from); rank < to; rank++) marked.add(rank);
    gap ??= gapBetween(is[from - 1], is[from]);
    under.push({ word, by: to === from + 1 ? moveTo(word, is[from]) : undefined });
    if (from === to) {
      const goesOn = last === at - 1 && ranks[last]?.[0] === ranks[last]?.[1];
      if (goesOn) parts.at(-1)?.push(word.said);
      else parts.push([word.said]);
    }
    last = at;
  }
  const by = under[0]?.by;
  if (by && under.every(word => word.by && isNear(word.by, by))) return { under, by, rows: [], gone: [] };

  const gone = parts.flatMap(part => {
    const there = saidAt(is, part.join(' '), added);
    for (const rank of there) marked.add(rank);
    return there.length ? [] : part.join(' ');
  });
  const rows = rowsOf(is, marked);
  return { under, rows, gone, ...(!rows.length && { gap }) };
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

function rowsOf(is: readonly SaidWord[], marked: ReadonlySet<number>): Rect[] {
  const rows: Rect[] = [];
  for (const [rank, { parts }] of is.entries()) {
    if (!marked.has(rank)) continue;
    for (const [at, part] of parts.entries()) {
      const last = rows.at(-1);
      const isBeside = at === 0 && marked.has(rank - 1) && last && Math.abs(last[1] - part[1]) < SAME_PLACE;
      if (isBeside) rows.splice(-1, 1, unionOf(last, part));
      else rows.push(part);
    }
  }
  return rows;
}

function gapBetween(before: SaidWord | undefined, after: SaidWord | undefined): Rect | undefined {
  const [last, first] = [before?.parts.at(-1), after?.parts[0]];
  if (last) return [last[2], last[1], last[2] + GAP, last[3]];
  return first && [first[0] - GAP, first[1], first[0], first[3]];
}

/** How far the words of a zone have moved; nothing unless all of them have gone together. */
export const commonMove = (before: readonly PdfWord[], now: readonly PdfWord[], zone: Rect) =>
  wordsUnder(before, now, [zone]).by;

export interface ZoneNow {
  /** Where its words are to be hidden: nowhere once all of them have left their text. */
  places: readonly Rect[];
  /** Those that have left it, to be pasted elsewhere perhaps. */
  gone: readonly string[];
}

/** Where the words under a zone stand now; nothing while they stand where they did. */
export function placesNow(before: readonly PdfWord[], now: readonly PdfWord[], zone: Rect): ZoneNow | undefined {
  const { under, by, rows, gone } = wordsUnder(before, now, [zone]);
  // It may be on a part of a word.
  if (by) return isNear(by, [0, 0]) ? undefined : { places: [moveRect(zone, by)], gone };
  return under.length ? { places: rows.map(widened), gone } : undefined;
}

/** Where words stand that have come into a text. */
export function placesOfAdded(before: readonly PdfWord[], now: readonly PdfWord[], sought: readonly string[]): Rect[] {
  const [was, is] = [saidWords(before), saidWords(now)];
  const { added } = ranksNow(was, is, false);
  return rowsOf(is, new Set(sought.flatMap(words => saidAt(is, words, added)))).map(widened);
}

/**
 * The same for the pieces of a mark, each on one line: they keep their height, and begin and end within a word where they did.
 * Of one that has lost all of its words, a narrow piece tells where these were: it must not lie on others.
 */
export function quadsNow(
  before: readonly PdfWord[],
  now: readonly PdfWord[],
  quads: readonly Rect[],
): readonly Rect[] | undefined {
  const { under, by, rows, gap } = wordsUnder(before, now, quads, true);
  const [quad] = quads;
  if (quad && !under.length) {
    // It lies between words.
    const at: Point = [quad[0], (quad[1] + quad[3]) / 2];
    const there = pointNow(before, now, at, inflate(quad, SPACE * (quad[3] - quad[1])));
    return there && quads.map(quad => moveRect(quad, vectorBetween(at, there)));
  }
  if (by) return isNear(by, [0, 0]) ? undefined : quads.map(quad => moveRect(quad, by));
  const [first, last] = [under[0], under.at(-1)].map(word => word && edgesOn(word, quads));
  if (!first || !last) return undefined;
  if (gap) return [[gap[0], gap[1] - first.below, gap[2], gap[3] + first.above]];
  if (!rows.length) return undefined;
  return rows.map(([x1, y1, x2, y2], at) => [
    x1 - (at ? 0 : first.left),
    y1 - first.below,
    x2 + (at < rows.length - 1 ? 0 : last.right),
    y2 + first.above,
  ]);
}

/** How far a mark reaches over a word that it begins or ends with. One that has changed is marked as a whole. */
function edgesOn({ word, by }: WordsUnder['under'][number], quads: readonly Rect[]) {
  for (const part of word.parts) {
    const [x1, y1, x2, y2] = part;
    const quad = quads.find(quad => isUnder({ ...word, parts: [part] }, quad));
    if (!quad) continue;
    const most = SPACE * (y2 - y1);
    const within = by ? -Infinity : 0;
    return {
      left: clamp(x1 - quad[0], within, most),
      right: clamp(quad[2] - x2, within, most),
      below: y1 - quad[1],
      above: quad[3] - y2,
    };
  }
  return undefined;
}

/** Where something stands now that stood at a word, and reached as far as `around`: a note, or words to be inserted. */
export function pointNow(
  before: readonly PdfWord[],
  now: readonly PdfWord[],
  [x, y]: Point,
  around: Rect,
): Point | undefined {
  const [was, is] = [saidWords(before), saidWords(now)];
  const { ranks } = ranksNow(was, is, true);
  const near = was.flatMap(({ said, parts }, at) => {
    const [from, to] = ranks[at] ?? [0, 0];
    const there = is[from];
    if (to !== from + 1 || there?.said !== said || there.parts.length !== parts.length) return [];
    return parts.flatMap((part, rank) => {
      const [x1, y1, x2, y2] = part;
      const [left, bottom, right, top] = there.parts[rank] ?? part;
      const isAtEnd = x - x1 > x2 - x;
      const distance = Math.hypot(Math.max(x1 - x, 0, x - x2), Math.max(y1 - y, 0, y - y2));
      const by: Point = [isAtEnd ? right - x2 : left - x1, (bottom - y1 + top - y2) / 2];
      return touches(part, around) ? { distance, by } : [];
    });
  });
  const [nearest] = near.sort((a, b) => a.distance - b.distance);
  return nearest && !isNear(nearest.by, [0, 0]) ? [x + nearest.by[0], y + nearest.by[1]] : undefined;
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

/** Those that cover nothing but words of a text. */
export const zonesWithin = (stood: Rect, zones: readonly Rect[]) =>
  zones.filter(
    zone =>
      isInRect(centerOf(normalizeRect(...zone)), stood) && isWithin(normalizeRect(...zone), inflate(stood, TEXT_EDGE)),
  );

/** A text of a page that has changed. */
export interface ChangedText {
  /** Where it stood. */
  stood: Rect;
  /** Turns the page so that it runs to the right; absent where it does. */
  turn?: Matrix | undefined;
  /** Its words on the page as it is turned, before and now. They are read once. */
  words(): Promise<readonly [before: readonly PdfWord[], now: readonly PdfWord[]]>;
}

export function changedText(
  source: DocumentSource,
  [before, page]: readonly [PageRef, PageRef],
  [stood, stands]: readonly [Rect, Rect],
  turn?: Matrix,
): ChangedText {
  let reading: ReturnType<ChangedText['words']> | undefined;
  async function read() {
    const [was, is] = await Promise.all([
      wordsInZone(source, before, stood, turn),
      wordsInZone(source, page, stands, turn),
    ]);
    return [was ?? [], is ?? []] as const;
  }
  const words = () => {
    reading ??= read();
    return reading;
  };
  return { stood, turn, words };
}

/**
 * By zone to redact, where its words stand now. One that reaches out of the text stays: it may cover a picture as well. So
 * does one on a text that runs in another direction.
 * `gone` tells which marked words have left the text.
 */
export async function followZones({ stood, turn, words }: ChangedText, zones: readonly Rect[]) {
  const places = new Map<Rect, readonly Rect[]>();
  const gone: string[] = [];
  for (const zone of zones) {
    const rect = normalizeRect(...zone);
    const found = intersect(rect, stood) && placesNow(...(await words()), transformRect(turn ?? IDENTITY, rect));
    if (!found) continue;
    gone.push(...found.gone);
    if (!turn && zonesWithin(stood, [zone]).length) places.set(zone, found.places);
  }
  return { places, gone };
}

/** For each piece of a mark that has to change, those that take its place. Pieces may lie on several texts. */
export async function piecesNow(quads: readonly Rect[], texts: readonly ChangedText[]) {
  const pieces = new Map<Rect, readonly Rect[]>();
  for (const { stood, turn = IDENTITY, words } of texts) {
    const own = zonesWithin(stood, quads);
    const turned = own.map(quad => transformRect(turn, quad));
    const now = own.length ? quadsNow(...(await words()), turned) : undefined;
    const back = now?.map(quad => transformRect(invertMatrix(turn), quad)) ?? [];
    if (now) for (const [at, quad] of own.entries()) pieces.set(quad, at ? [] : back);
  }
  // One that only tells where words were is for a mark that has no others.
  const isOnWords = ([x1, y1, x2, y2]: Rect) => Math.min(x2 - x1, y2 - y1) > GAP + 0.01;
  let isToldOf = quads.some(quad => (pieces.get(quad) ?? [quad]).some(isOnWords));
  for (const [quad, [piece, ...others]] of pieces) {
    if (!piece || others.length || isOnWords(piece)) continue;
    if (isToldOf) pieces.set(quad, []);
    isToldOf = true;
  }
  return pieces;
}
