// Marks for redaction stay on their words while something is typed before these, also where a line parts them anew.
import { diffWords } from '../../../core/advancedEditor/textRules/diffWords';
import type { PageRef } from '../../../core/document/pageRef';
import type { PdfWord } from '../../../core/exports/pages/exportPage';
import { isWithin } from '../../../core/geometry/boxes';
import {
  centerOf,
  inflate,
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

/** For each word, which of the others are the same now: one, or all that have come between two others in its place. */
function ranksNow(was: readonly SaidWord[], is: readonly SaidWord[]) {
  const ranks: [from: number, to: number][] = [];
  const [before, now] = [was, is].map(words => words.map(({ said }) => said).join(' ')) as [string, string];
  let [next, begun, gone] = [0, 0, 0];
  function endChange() {
    for (; gone > 0; gone--) ranks.push([begun, next]);
  }
  for (const { kind, text } of diffWords(before, now)) {
    const count = text.match(/\S+/g)?.length ?? 0;
    if (kind === 'del') gone += count;
    else if (kind === 'ins') next += count;
    else if (count) {
      endChange();
      for (let at = 0; at < count; at++) ranks.push([next, ++next]);
      begun = next;
    }
  }
  endChange();
  return ranks;
}

/** Where the words under a zone stand now; nothing while they stand where they did. */
export function placesNow(before: readonly PdfWord[], now: readonly PdfWord[], zone: Rect): Rect[] | undefined {
  const [was, is] = [saidWords(before), saidWords(now)];
  const ranks = ranksNow(was, is);
  const marked = new Set<number>();
  const moves: (Point | undefined)[] = [];
  for (const [at, word] of was.entries()) {
    const [from, to] = ranks[at] ?? [0, is.length];
    if (!isUnder(word, zone)) continue;
    for (let rank = from; rank < to; rank++) marked.add(rank);
    moves.push(to === from + 1 ? moveTo(word, is[from]) : undefined);
  }
  const [first] = moves;
  // It may be on a part of a word.
  if (first && moves.every(move => move && isNear(move, first)))
    return isNear(first, [0, 0]) ? undefined : [moveRect(zone, first)];
  if (!moves.length) return undefined;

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

/** Those that cover nothing but words of a text. */
export const zonesWithin = (stood: Rect, zones: readonly Rect[]) =>
  zones.filter(
    zone =>
      isInRect(centerOf(normalizeRect(...zone)), stood) && isWithin(normalizeRect(...zone), inflate(stood, TEXT_EDGE)),
  );

/** By zone, where its words stand now in a text that stood in the first box, and stands in the second. */
export async function followWords(
  source: DocumentSource,
  [before, page]: readonly [PageRef, PageRef],
  [stood, stands]: readonly [Rect, Rect],
): Promise<Map<Rect, Rect[]>> {
  const own = zonesWithin(stood, page.redactions);
  const followed = new Map<Rect, Rect[]>();
  if (!own.length) return followed;
  const [was, is] = await Promise.all([wordsInZone(source, before, stood), wordsInZone(source, page, stands)]);
  for (const zone of own) {
    const places = placesNow(was ?? [], is ?? [], normalizeRect(...zone));
    if (places?.length) followed.set(zone, places);
  }
  return followed;
}
