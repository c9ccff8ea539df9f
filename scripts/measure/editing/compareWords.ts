/*
 * Judges a changed PDF by the words that pdftotext finds in it and where they stand. compareWords
 * holds it against a file that shows the wanted result: words are grouped by text, paired by
 * place, and counted as missing, extra, on another page or moved. harmDone has no such file; it
 * compares letters, overlapping words and words beyond the page's edge with the state before the
 * change. Both answer lines of text, and an empty list means that nothing was found.
 */
import { intersect, type Rect } from '../../../src/core/geometry/geometry';
import { groupBy } from '../../../src/shared/groupBy';
import { type PopplerPage, popplerWords, type Word } from '../popplerWords';

const SHOWN = 8;

interface Place {
  page: number;
  left: number;
  foot: number;
}

const placesIn = (pages: readonly (readonly Word[])[]) =>
  groupBy(
    pages.flatMap((words, page) =>
      words.map(({ text, box: [left, , , foot] }) => ({ text, place: { page: page + 1, left, foot } })),
    ),
    ({ text }) => text,
  );

/**
 * Being on another page outweighs a distance within the page: 5 points off on the same page gives
 * 5, the same spot one page on gives 1,000,000. Within a page the larger of the two offsets
 * counts.
 */
const away = (a: Place, b: Place) =>
  1e6 * Math.abs(a.page - b.page) + Math.max(Math.abs(a.foot - b.foot), Math.abs(a.left - b.left));

/** In reading order where there are as many, else the nearest ones. */
function pairsOf(wanted: readonly Place[], result: readonly Place[]) {
  if (wanted.length === result.length) return wanted.map((place, at) => [place, result[at] as Place] as const);
  // Each place found is given away once, and earlier wanted places choose first. With 3 wanted and
  // 2 found, the third gets no pair; compareWords counts it as missing.
  const free = [...result];
  return wanted.flatMap(place => {
    const [near] = [...free].sort((a, b) => away(place, a) - away(place, b));
    if (!near) return [];
    free.splice(free.indexOf(near), 1);
    return [[place, near] as const];
  });
}

const inOrder = (places: readonly { place: Place }[] = []) =>
  places.map(({ place }) => place).sort((a, b) => a.page - b.page || a.foot - b.foot || a.left - b.left);

const at = ({ page, left, foot }: Place) => `page ${page} at ${left.toFixed(0)}, ${foot.toFixed(0)}`;

interface Comparing {
  /** In points: what is nearer stands where it should. */
  tolerance?: number;
  /** Also names the first of them. */
  isLong: boolean;
}

/** How many words are missing, too many, on another page, or more than some points away. */
export function compareWords(result: string, wanted: string, { tolerance = 3, isLong }: Comparing): string[] {
  const [now, should] = [popplerWords(result, ''), popplerWords(wanted, '')];
  if (!now || !should) return ["pdftotext can't read it"];
  const [found, sought] = [placesIn(now), placesIn(should)];
  const texts = [...new Set([...found.keys(), ...sought.keys()])];
  // Found minus sought: 1 found where 3 are sought gives -2, so 2 missing and none too many.
  const counts = texts.map(text => (found.get(text)?.length ?? 0) - (sought.get(text)?.length ?? 0));
  const pairs = texts.flatMap(text =>
    pairsOf(inOrder(sought.get(text)), inOrder(found.get(text))).map(([place, near]) => ({ text, place, near })),
  );
  const elsewhere = pairs.filter(({ place, near }) => place.page !== near.page);
  const moved = pairs.filter(({ place, near }) => place.page === near.page && away(place, near) > tolerance);
  const total = should.flat().length;
  const missing = counts.reduce((sum, count) => sum + Math.max(0, -count), 0);
  const extra = counts.reduce((sum, count) => sum + Math.max(0, count), 0);
  const all = missing + extra + elsewhere.length + moved.length;
  // A different number of pages is reported even when all words fit, as with an empty page at the
  // end.
  if (!all && now.length === should.length) return [];
  const pages = now.length === should.length ? '' : `, ${now.length} pages instead of ${should.length}`;
  return [
    `${total} words: ${missing} missing, ${extra} too many, ${elsewhere.length} on another page, ${moved.length} moved${pages}`,
    ...(isLong
      ? [
          ...texts.flatMap((text, index) => (counts[index] ? `${text}: ${counts[index]}` : [])).slice(0, SHOWN),
          ...[...elsewhere, ...moved]
            .sort((a, b) => a.place.page - b.place.page || a.place.foot - b.place.foot)
            .slice(0, SHOWN)
            .map(({ text, place, near }) => `${text}: ${at(place)}; now ${at(near)}`),
        ]
      : []),
  ];
}

/** Of the height of a word: its box reaches from the ascent of its font to the descent. */
const [ABOVE, BELOW] = [0.3, 0.25];

/**
 * A box from 100 to 112 has a core from 103.6 to 109, so words of tightly set lines may touch with
 * their boxes and still not count as lying on each other.
 */
function coreOf({ box: [left, top, right, foot] }: Word): Rect {
  const height = foot - top;
  return [left + 0.5, top + ABOVE * height, right - 0.5, foot - BELOW * height];
}

function pairsOnEachOther(words: readonly Word[]) {
  const cores = words
    .map(word => ({ word, core: coreOf(word) }))
    .filter(({ core: [left, top, right, foot] }) => right > left && foot > top)
    .sort((a, b) => a.core[1] - b.core[1]);
  return cores.flatMap(({ word, core }, index) => {
    const pairs: string[] = [];
    // The cores are sorted by their tops: once one starts at or below this core's foot, the later
    // ones can't reach it either. Starting at index + 1 meets each pair once.
    for (let next = index + 1; next < cores.length && (cores[next]?.core[1] ?? 0) < core[3]; next++) {
      const other = cores[next] as (typeof cores)[number];
      // The two texts are sorted so that a pair reads the same whichever word is higher, and can
      // be found again among the pairs from before.
      if (intersect(core, other.core)) pairs.push([word.text, other.word.text].sort().join(' / '));
    }
    return pairs;
  });
}

const countOf = (texts: readonly string[]) =>
  new Map([...groupBy(texts, text => text)].map(([text, all]) => [text, all.length]));

/**
 * A text is named once, however much its count has grown.
 */
function more(now: readonly string[], before: readonly string[]) {
  const counts = countOf(before);
  return [...countOf(now)].flatMap(([text, count]) => (count > (counts.get(text) ?? 0) ? text : []));
}

const wordsBeyond = (pages: readonly PopplerPage[]) =>
  pages.flatMap(({ size, words }) =>
    words.filter(
      ({ box: [left, top, right, foot] }) => left < -1 || top < -1 || right > size.width + 1 || foot > size.height + 1,
    ),
  ).length;

/** What a sentence has done to the words around it that it should not have done. */
export function harmDone(before: readonly PopplerPage[], now: readonly PopplerPage[], sentence: string): string[] {
  const textsOf = (pages: readonly PopplerPage[]) => pages.flatMap(({ words }) => words.map(({ text }) => text));
  // A word may be parted at the end of a line, or whole again: only letters count.
  const letters = (texts: readonly string[]) => countOf([...texts.join('').replace(/[-\u2010\u00ad\s]/g, '')]);
  // The sentence is added to the old letters because the result should contain it. If that makes
  // 40 times e and the result has 38, the line says "e -2".
  const [had, has] = [letters([...textsOf(before), sentence]), letters(textsOf(now))];
  const lost = [...new Set([...had.keys(), ...has.keys()])].flatMap(letter => {
    const count = (has.get(letter) ?? 0) - (had.get(letter) ?? 0);
    return count ? `${letter} ${count > 0 ? '+' : ''}${count}` : [];
  });
  const onEachOther = (pages: readonly PopplerPage[]) => pages.flatMap(({ words }) => pairsOnEachOther(words));
  const pairs = more(onEachOther(now), onEachOther(before));
  // Words that already stood beyond the edge before the change are subtracted.
  const out = wordsBeyond(now) - wordsBeyond(before);
  return [
    ...(lost.length ? [`letters lost or added: ${lost.join(', ')}`] : []),
    ...(pairs.length ? [`${pairs.length} pairs of words lie on each other: ${pairs.slice(0, 5).join(', ')}`] : []),
    ...(out > 0 ? [`${out} words beyond the edge of the page`] : []),
  ];
}
