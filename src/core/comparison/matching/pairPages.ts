// Which page of one version is which of the other.
import { type PageWords, wordCount } from '../reading/pageWords';
import type { RunningText } from '../running/runningText';

/** A page has become another one when it has less than this share of its words in common. */
const LEAST_SHARE = 0.2;
/** So many pages in a row without counterpart are looked at one by one; of more, they are taken as they come. */
const MOST_COMPARED = 3000;

/** In their order: a page of each version, or one without counterpart. Pages that have come stand before those that have gone. */
export type Pairs = [older: number | null, newer: number | null][];

export function pairPages(
  older: readonly PageWords[],
  newer: readonly PageWords[],
  texts: readonly [RunningText, RunningText],
  places: Int32Array,
): Pairs {
  const lengths = [bodyLengths(older, texts[0]), bodyLengths(newer, texts[1])] as const;
  const chain = heaviestChain(sharedWords(texts, places), lengths);
  const pairs: Pairs = [];
  let [a, b] = [0, 0];
  for (const [nextA, nextB] of [...chain, [older.length, newer.length] as const]) {
    pairs.push(...pairAlone(older, newer, [a, nextA], [b, nextB], lengths));
    if (nextA < older.length && nextB < newer.length) pairs.push([nextA, nextB]);
    [a, b] = [nextA + 1, nextB + 1];
  }
  return pairs;
}

function bodyLengths(pages: readonly PageWords[], text: RunningText) {
  const lengths = new Int32Array(pages.length);
  for (const page of text.pages) lengths[page] = (lengths[page] as number) + 1;
  return lengths;
}

type Shared = [a: number, b: number, words: number];

/** Both pages rise along the list. */
function sharedWords([one, other]: readonly [RunningText, RunningText], places: Int32Array): Shared[] {
  const shared: Shared[] = [];
  for (let at = 0; at < places.length; at++) {
    const place = places[at] as number;
    if (place < 0) continue;
    const [a, b] = [one.pages[at] as number, other.pages[place] as number];
    const last = shared.at(-1);
    if (last?.[0] === a && last[1] === b) last[2]++;
    else shared.push([a, b, 1]);
  }
  return shared;
}

type Lengths = readonly [Int32Array, Int32Array];

function heaviestChain(shared: readonly Shared[], [lengthsA, lengthsB]: Lengths): [number, number][] {
  const isPage = ([a, b, words]: Shared) =>
    words >= LEAST_SHARE * Math.min(lengthsA[a] as number, lengthsB[b] as number) &&
    words >= (LEAST_SHARE / 2) * Math.max(lengthsA[a] as number, lengthsB[b] as number);
  const able = shared.filter(isPage);
  const weights: number[] = [];
  const before: number[] = [];
  /** The heaviest chain among those that end before both pages of the present pair. */
  let [best, seen] = [-1, 0];
  for (const [a, b, words] of able) {
    for (; (able[seen] as Shared)[0] < a && (able[seen] as Shared)[1] < b; seen++)
      if (best < 0 || (weights[seen] as number) > (weights[best] as number)) best = seen;
    before.push(best);
    weights.push(words + (best < 0 ? 0 : (weights[best] as number)));
  }
  const chain: [number, number][] = [];
  let last = weights.reduce((most, weight, rank) => (most < 0 || weight > (weights[most] as number) ? rank : most), -1);
  for (; last >= 0; last = before[last] as number) {
    const [a, b] = able[last] as Shared;
    chain.push([a, b]);
  }
  return chain.reverse();
}

/** Pages that have no running text in common: those that have none at all, and those whose every word stands still. */
function pairAlone(
  older: readonly PageWords[],
  newer: readonly PageWords[],
  [fromA, toA]: readonly [number, number],
  [fromB, toB]: readonly [number, number],
  [bodyA, bodyB]: Lengths,
): Pairs {
  const [n, m] = [toA - fromA, toB - fromB];
  const alone = (): Pairs => [
    ...Array.from({ length: m }, (_, at): [null, number] => [null, fromB + at]),
    ...Array.from({ length: n }, (_, at): [number, null] => [fromA + at, null]),
  ];
  if (!n || !m) return alone();
  function likeness(a: number, b: number) {
    const [one, other] = [older[a] as PageWords, newer[b] as PageWords];
    const isSameScan = one.picture !== undefined && one.picture === other.picture;
    if (bodyA[a] || bodyB[b]) return isSameScan && !(wordCount(one) && wordCount(other)) ? 0.5 : 0;
    if (!wordCount(one) || !wordCount(other)) return wordCount(one) === wordCount(other) ? 1 : 0.4;
    return isSameList(one.texts, other.texts) ? 2 : 0.5;
  }
  if (n * m > MOST_COMPARED ** 2) {
    const both = Math.min(n, m);
    return [
      ...Array.from({ length: both }, (_, at): [number, number] => [fromA + at, fromB + at]),
      ...Array.from({ length: m - both }, (_, at): [null, number] => [null, fromB + both + at]),
      ...Array.from({ length: n - both }, (_, at): [number, null] => [fromA + both + at, null]),
    ];
  }
  const width = m + 1;
  const scores = new Float32Array((n + 1) * width);
  for (let i = 1; i <= n; i++)
    for (let j = 1; j <= m; j++) {
      const like = likeness(fromA + i - 1, fromB + j - 1);
      const apart = Math.max(scores[(i - 1) * width + j] as number, scores[i * width + j - 1] as number);
      scores[i * width + j] = like ? Math.max(apart, (scores[(i - 1) * width + j - 1] as number) + like) : apart;
    }
  const pairs: Pairs = [];
  for (let [i, j] = [n, m]; i || j; ) {
    const score = scores[i * width + j];
    const like = i && j ? likeness(fromA + i - 1, fromB + j - 1) : 0;
    if (like && score === Math.fround((scores[(i - 1) * width + j - 1] as number) + like))
      pairs.push([fromA + --i, fromB + --j]);
    else if (i && (!j || score === scores[(i - 1) * width + j])) pairs.push([fromA + --i, null]);
    else pairs.push([null, fromB + --j]);
  }
  return pairs.reverse();
}

const isSameList = (a: Uint32Array, b: Uint32Array) => a.length === b.length && a.every((value, at) => value === b[at]);
