// From the words of two versions to their differences.
import { type ChangedRun, changedRuns, restyledRuns } from './changedRuns';
import type { CompareOptions, CompareOutcome, Difference, DiffKind, PagePair, WordCounts } from './difference';
import { excerptOf, insertionAt, placesOf } from './diffPlaces';
import { keysOfWords } from './keysOfWords';
import type { PageWords } from './pageWords';
import { pairPages } from './pairPages';
import { comparedApart } from './repeatedTexts';
import { findRunningLines } from './runningLines';
import { markWhole, type RunningText, runningText } from './runningText';
import { createVocabulary, type Vocabulary } from './vocabulary';

/** A difference on its way into the list: pages in their order, and on each what runs over it, its text, then all else. */
export interface RankedDifference {
  rank: number;
  section: number;
  /** Its place in the section. */
  at: number;
  difference: Difference;
}

export interface Version {
  pages: readonly PageWords[];
  text: RunningText;
}

export function compareTexts(
  older: readonly PageWords[],
  newer: readonly PageWords[],
  vocabulary: Vocabulary,
  options: CompareOptions = {},
): CompareOutcome {
  const keyTexts = createVocabulary();
  const keys = keysOfWords(vocabulary, keyTexts, options);
  const whole = new Uint8Array(vocabulary.size);
  for (const pages of [older, newer]) markWhole(pages, keys, whole);
  const running = [older, newer].map(pages => findRunningLines(pages, vocabulary.textOf)) as [Running, Running];
  const [a, b] = [older, newer].map((pages, side) => ({
    pages,
    text: runningText(pages, running[side] as Running, { words: vocabulary, keys, keyTexts, whole }),
  })) as [Version, Version];

  const changed = changedRuns(a.text, b.text, key => keyTexts.textOf(key).length);
  const { places } = changed;
  const respaced = new Set(changed.runs.filter(isRespaced));
  const areDeceptive = respaced.size > Math.max(FEW_RESPACED, RESPACED_SHARE * places.length);
  const runs = changed.runs.filter(run => !respaced.has(run) || !(areDeceptive || lacksSpaces(run)));
  const pairs = pairPages(older, newer, [a.text, b.text], places);
  const ranks = { older: new Map<number, number>(), newer: new Map<number, number>() };
  for (const [rank, [old, now]] of pairs.entries()) {
    if (old !== null) ranks.older.set(old, rank);
    if (now !== null) ranks.newer.set(now, rank);
  }
  const isAlone = (side: 'older' | 'newer', page: number) => {
    const pair = pairs[ranks[side].get(page) as number];
    return pair?.[0] === null || pair?.[1] === null;
  };

  const found: RankedDifference[] = [];
  const words = { added: 0, removed: 0, formatted: 0 };
  const styleIn =
    ({ pages, text }: Version) =>
    (at: number) =>
      pages[text.pages[at] as number]?.styles[text.words[at] as number] as number;
  const restyled = options.formatting ? restyledRuns(places, styleIn(a), styleIn(b)) : [];

  const wholePages = new Set<number>();
  for (const run of runs) {
    words.removed += run.toA - run.fromA;
    words.added += run.toB - run.fromB;
    const gone = wholePagesOf(a.text, run.fromA, run.toA);
    const come = wholePagesOf(b.text, run.fromB, run.toB);
    const areAlone = gone?.every(page => isAlone('older', page)) && come?.every(page => isAlone('newer', page));
    if (gone && come && areAlone) {
      for (const page of gone) wholePages.add(ranks.older.get(page) as number);
      for (const page of come) wholePages.add(ranks.newer.get(page) as number);
    } else found.push({ rank: rankOf(run), section: 1, at: run.fromB, difference: describe(run) });
  }
  for (const run of restyled) {
    words.formatted += run.toB - run.fromB;
    found.push({ rank: rankOf(run), section: 1, at: run.fromB, difference: describe(run) });
  }
  // A page without running text, such as a scan, is in no run.
  const hasText = [a, b].map(({ text }) => new Set(text.pages)) as [Set<number>, Set<number>];
  for (const [rank, [old, now]] of pairs.entries()) {
    const isBare = (old === null && !hasText[1].has(now as number)) || (now === null && !hasText[0].has(old as number));
    if (isBare) wholePages.add(rank);
  }
  for (const rank of wholePages) {
    const [old, now] = pairs[rank] as (typeof pairs)[number];
    found.push({ rank, section: 1, at: 0, difference: wholePage(old, now) });
  }
  const apart = comparedApart([a, b], running, pairs, { vocabulary, keys, keyTexts });
  words.added += apart.added;
  words.removed += apart.removed;
  found.push(...apart.found);

  const differences = found
    .sort((one, other) => one.rank - other.rank || one.section - other.section || one.at - other.at)
    .map(({ difference }) => difference);
  return {
    differences,
    pairs: describePairs(),
    words: countWords(words, newer),
    pageCount: { older: older.length, newer: newer.length },
    options,
    textless: pairs.filter(
      ([old, now]) =>
        old !== null &&
        now !== null &&
        [older[old], newer[now]].every(page => !page?.texts.length) &&
        (older[old]?.isPicture || newer[now]?.isPicture),
    ).length,
  };

  function isRespaced({ fromA, toA, fromB, toB }: ChangedRun) {
    const lettersOf = ({ text }: Version, from: number, to: number) =>
      Array.from(text.keys.subarray(from, to), key => keyTexts.textOf(key)).join('');
    const [gone, come] = [toA - fromA, toB - fromB];
    return gone > 0 && come > 0 && lettersOf(a, fromA, toA) === lettersOf(b, fromB, toB);
  }
  function lacksSpaces({ fromA, fromB }: ChangedRun) {
    const isWritten = ({ pages, text }: Version, at: number) => pages[text.pages[at] as number]?.hasSpaces;
    return !isWritten(a, fromA) || !isWritten(b, fromB);
  }

  function rankOf({ fromA, toA, fromB, toB }: ChangedRun) {
    const [text, side, at] =
      fromB < toB || fromA === toA ? ([b.text, 'newer', fromB] as const) : ([a.text, 'older', fromA] as const);
    return ranks[side].get(text.pages[at] as number) ?? 0;
  }

  function describe(run: ChangedRun): Difference {
    const { fromA, toA, fromB, toB, styles } = run;
    const [before, after] = [excerptOf(a, fromA, toA, vocabulary), excerptOf(b, fromB, toB, vocabulary)];
    const styled = (text: string, style: number) => `${text} (${vocabulary.textOf(style)})`;
    const kind: DiffKind = styles ? 'format' : fromA === toA ? 'added' : fromB === toB ? 'removed' : 'changed';
    return {
      kind,
      older: fromA < toA ? placesOf(a, fromA, toA) : insertionAt(a, fromA),
      newer: fromB < toB ? placesOf(b, fromB, toB) : insertionAt(b, fromB),
      before: styles ? styled(before, styles[0]) : before,
      after: styles ? styled(after, styles[1]) : after,
    };
  }

  function wholePage(old: number | null, now: number | null): Difference {
    const [version, page] = now === null ? [older, old as number] : [newer, now];
    const words = version[page] as PageWords;
    const all = { pages: version, text: textOfPage(words, page) };
    const text = excerptOf(all, 0, words.texts.length, vocabulary);
    const places = words.texts.length ? placesOf(all, 0, words.texts.length) : [{ page, rects: [] }];
    return now === null
      ? { kind: 'removed', older: places, newer: [], before: text, after: '', wholePage: true }
      : { kind: 'added', older: [], newer: places, before: '', after: text, wholePage: true };
  }

  function describePairs(): PagePair[] {
    const own: number[][] = pairs.map(() => []);
    for (const [index, { older, newer }] of differences.entries()) {
      const on = new Set([
        ...older.map(({ page }) => ranks.older.get(page) as number),
        ...newer.map(({ page }) => ranks.newer.get(page) as number),
      ]);
      for (const rank of on) own[rank]?.push(index);
    }
    return pairs.map(([old, now], rank) => ({
      older: old,
      newer: now,
      status: old === null ? 'added' : now === null ? 'removed' : own[rank]?.length ? 'different' : 'identical',
      differences: own[rank] as number[],
    }));
  }
}

/** In a justified text, some programs write spaces that deceive: then very many words differ in nothing else. */
const [FEW_RESPACED, RESPACED_SHARE] = [10, 0.003];

type Running = ReturnType<typeof findRunningLines>;

/** All of its words, those that stand apart from the running text included. */
function textOfPage({ texts }: PageWords, page: number): RunningText {
  const words = Int32Array.from(texts.keys());
  return { keys: words, pages: words.map(() => page), words, broken: new Map() };
}

/** The pages that these words fill from the first to the last; none for no words, and null for words that fill none. */
function wholePagesOf({ pages }: RunningText, from: number, to: number): number[] | null {
  if (from === to) return [];
  if ((from > 0 && pages[from - 1] === pages[from]) || (to < pages.length && pages[to] === pages[to - 1])) return null;
  return [...new Set(pages.subarray(from, to))];
}

function countWords(
  { added, removed, formatted }: Omit<WordCounts, 'identical'>,
  newer: readonly PageWords[],
): WordCounts {
  const all = newer.reduce((sum, { texts }) => sum + texts.length, 0);
  return { added, removed, formatted, identical: Math.max(0, all - added - formatted) };
}
