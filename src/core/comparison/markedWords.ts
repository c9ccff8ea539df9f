// What a comparison may not tell others: the open document has it marked for redaction, and the reference still shows it.
import { isCovered } from '../comments/commentsLeft';
import type { Rect } from '../geometry/geometry';
import { lostWords } from '../redaction/traces/lostWords';
import { createWordFinder } from '../redaction/traces/wordFinder';
import type { VersionText } from './compareTexts';
import { type Difference, type DiffPlace, type MarkedWords, sidesOf } from './difference';
import { excerptOf, placesOf } from './diffPlaces';
import { rectOfWord } from './reading/pageWords';
import type { Vocabulary } from './reading/vocabulary';

/** The zones of the open document, by its pages, which count from 0. */
export type MarkedZones = ReadonlyMap<number, readonly Rect[]>;

interface Compared {
  older: VersionText;
  newer: VersionText;
  /** Of each word of the older text the place of its partner; negative without one. */
  places: Int32Array;
  differences: readonly Difference[];
  vocabulary: Vocabulary;
}

/** Words go with those that stand in their place in the other version, wherever that has them. */
export function findMarked(
  { older, newer, places, differences, vocabulary }: Compared,
  zones: MarkedZones,
  openIsOld: boolean,
): MarkedWords | undefined {
  if (zones.size === 0) return undefined;
  const [open, reference] = openIsOld ? [older, newer] : [newer, older];
  const isMarked = (at: number) => {
    const page = open.text.pages[at] as number;
    const [own, words] = [zones.get(page), open.pages[page]];
    return !!own && !!words && isCovered(rectOfWord(words, open.text.words[at] as number), own);
  };

  const marked = Uint8Array.from(open.text.keys, (_, at) => Number(isMarked(at)));
  const stretches: string[] = [];
  for (let from = marked.indexOf(1); from >= 0; ) {
    const end = marked.indexOf(0, from);
    const to = end < 0 ? marked.length : end;
    stretches.push(excerptOf(open, from, to, vocabulary));
    from = marked.indexOf(1, to);
  }
  // The reference may name them elsewhere, too.
  const telling = lostWords(stretches).filter(({ isMeant, isCommon }) => isMeant || !isCommon);
  const { find } = createWordFinder(telling);

  const found: DiffPlace[] = [];
  let [atOlder, atNewer] = [0, 0];
  for (let at = 0; at <= places.length; at++) {
    const place = at < places.length ? (places[at] as number) : newer.text.keys.length;
    if (place < 0) continue;
    // Between two pairs of words, all of one side may have become all of the other.
    takeRange([atOlder, at], [atNewer, place]);
    if (at < places.length) takeRange([at, at + 1], [place, place + 1]);
    [atOlder, atNewer] = [at + 1, place + 1];
  }

  const own: number[] = [];
  for (const [rank, difference] of differences.entries()) {
    const sides = sidesOf(difference, openIsOld);
    const isUnder = sides.open.some(({ page, rects }) => rects.some(rect => isCovered(rect, zones.get(page) ?? [])));
    const said = openIsOld ? difference.after : difference.before;
    if (!isUnder && !(telling.length && find(said).size)) continue;
    own.push(rank);
    found.push(...sides.reference.filter(({ insertion }) => !insertion));
  }
  return { differences: own, reference: found };

  function takeRange(inOlder: readonly [number, number], inNewer: readonly [number, number]) {
    const [[from, to], [fromOther, toOther]] = openIsOld ? [inOlder, inNewer] : [inNewer, inOlder];
    if (fromOther < toOther && marked.subarray(from, to).includes(1))
      found.push(...placesOf(reference, fromOther, toOther));
  }
}
