// Finds which words of one text are those of another: what is left has changed.
import { longestRise } from './longestRise';
import { shortestEdit } from './shortestEdit';

/** Runs of so many words that stand once in each text lead from one to the other, the longest first. */
const RUNS = [12, 5, 3, 2, 1];
/** Up to so many words in both, the shortest edit is found at once. */
const SMALL = 120;
/** The words of two texts that have nothing to do with each other meet here and there too. */
const LEAST_SHARE = 0.2;
/** As many words may go and come before two texts count as different ones. */
const MOST_EDITS = 1500;

type Span = readonly [fromA: number, toA: number, fromB: number, toB: number];

/** For each word of `a`, its place in `b`, or -1. They rise. */
export function matchWords(a: Int32Array, b: Int32Array): Int32Array {
  const places = new Int32Array(a.length).fill(-1);
  const open: Span[] = [[0, a.length, 0, b.length]];
  for (let span = open.pop(); span; span = open.pop()) {
    const inner = withoutEqualEnds(a, b, span, places);
    const [fromA, toA, fromB, toB] = inner;
    const [lengthA, lengthB] = [toA - fromA, toB - fromB];
    if (!lengthA || !lengthB) continue;
    const anchors = lengthA + lengthB > SMALL ? findAnchors(a, b, inner) : [];
    if (!anchors.length) {
      editWithin(a, b, inner, places);
      continue;
    }
    let [nextA, nextB] = [fromA, fromB];
    for (const [atA, atB, length] of anchors) {
      // A run of equal words may reach into the next.
      const skip = Math.max(nextA - atA, nextB - atB, 0);
      if (skip >= length) continue;
      open.push([nextA, atA + skip, nextB, atB + skip]);
      for (let step = skip; step < length; step++) places[atA + step] = atB + step;
      [nextA, nextB] = [atA + length, atB + length];
    }
    open.push([nextA, toA, nextB, toB]);
  }
  return places;
}

function withoutEqualEnds(a: Int32Array, b: Int32Array, span: Span, places: Int32Array): Span {
  let [fromA, toA, fromB, toB] = span;
  while (fromA < toA && fromB < toB && a[fromA] === b[fromB]) places[fromA++] = fromB++;
  while (fromA < toA && fromB < toB && a[toA - 1] === b[toB - 1]) places[--toA] = --toB;
  return [fromA, toA, fromB, toB];
}

function editWithin(a: Int32Array, b: Int32Array, [fromA, toA, fromB, toB]: Span, places: Int32Array) {
  const [lengthA, lengthB] = [toA - fromA, toB - fromB];
  const most = Math.min(MOST_EDITS, Math.ceil((lengthA + lengthB) * (1 - LEAST_SHARE / 2)));
  const pairs = shortestEdit(a.subarray(fromA, toA), b.subarray(fromB, toB), most);
  if (!pairs || (lengthA + lengthB > SMALL && pairs.length < LEAST_SHARE * Math.min(lengthA, lengthB))) return;
  for (const [atA, atB] of pairs) places[fromA + atA] = fromB + atB;
}

/** Runs that stand once in each part, in the same order in both. */
function findAnchors(a: Int32Array, b: Int32Array, span: Span): [number, number, number][] {
  const [fromA, toA, fromB, toB] = span;
  const shorter = Math.min(toA - fromA, toB - fromB);
  for (const length of RUNS) {
    if (length > shorter) continue;
    const { starts, partners } = uniqueRuns(a, b, span, length);
    const rise = longestRise(partners);
    // Single words cross each other everywhere in texts that differ.
    const isTelling = length >= 3 || (rise.length > 0.6 * starts.length && rise.length > 0.08 * shorter);
    if (!rise.length || !isTelling) continue;
    const anchors: [number, number, number][] = [];
    for (const index of rise) {
      const [atA, atB] = [starts[index] as number, partners[index] as number];
      const last = anchors.at(-1);
      if (last && atA < last[0] + last[2] && atA - last[0] === atB - last[1]) continue;
      let reach = length;
      while (atA + reach < toA && atB + reach < toB && a[atA + reach] === b[atB + reach]) reach++;
      anchors.push([atA, atB, reach]);
    }
    return anchors;
  }
  return [];
}

/** Of so many words, only some runs are looked at, the same ones in both texts: each leads on to its neighbours. */
const MANY = 20_000;
const [NONE, SEVERAL] = [-1, -2];

function uniqueRuns(a: Int32Array, b: Int32Array, [fromA, toA, fromB, toB]: Span, length: number) {
  const count = toA - fromA + toB - fromB;
  const skipped = count > MANY && length >= 5 ? 7 : 0;
  let size = 1024;
  while (size < (2 * count) / (skipped + 1) + 1024) size *= 2;
  /** Where a run was first met; from `a.length` on, in `b`. */
  const firsts = new Int32Array(size).fill(NONE);
  const [inA, inB] = [new Int32Array(size).fill(NONE), new Int32Array(size).fill(NONE)];

  function isRunAt(first: number, text: Int32Array, at: number) {
    const [other, from] = first < a.length ? [a, first] : [b, first - a.length];
    for (let step = 0; step < length; step++) if (other[from + step] !== text[at + step]) return false;
    return true;
  }
  function note(text: Int32Array, from: number, to: number, places: Int32Array, offset: number) {
    for (let at = from; at + length <= to; at++) {
      let hash = 0;
      for (let step = 0; step < length; step++) hash = mixed(hash ^ (text[at + step] as number));
      if (hash & skipped) continue;
      let slot = (hash >>> 3) & (size - 1);
      while (firsts[slot] !== NONE && !isRunAt(firsts[slot] as number, text, at)) slot = (slot + 1) & (size - 1);
      if (firsts[slot] === NONE) firsts[slot] = at + offset;
      places[slot] = places[slot] === NONE ? at : SEVERAL;
    }
  }
  note(a, fromA, toA, inA, 0);
  note(b, fromB, toB, inB, a.length);

  const slots: number[] = [];
  for (let slot = 0; slot < size; slot++)
    if ((inA[slot] as number) >= 0 && (inB[slot] as number) >= 0) slots.push(slot);
  slots.sort((one, other) => (inA[one] as number) - (inA[other] as number));
  return { starts: slots.map(slot => inA[slot] as number), partners: slots.map(slot => inB[slot] as number) };
}

function mixed(hash: number) {
  const product = Math.imul(hash, 0x9e3779b1);
  return product ^ (product >>> 15);
}
