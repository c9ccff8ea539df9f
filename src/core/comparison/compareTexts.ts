// From the words of two versions to their differences.

import type { CompareOptions, CompareOutcome, Difference, DiffKind, PagePair, WordCounts } from './difference';
import { excerptOf, insertionAt, placesOf } from './diffPlaces';
import { findMarked, type MarkedZones } from './markedWords';
import { withoutBrokenCells } from './matching/brokenCells';
import { type ChangedRun, restyledRuns } from './matching/changedRuns';
import { changesBetween } from './matching/changesBetween';
import { keysOfWords } from './matching/keysOfWords';
import { pairPages } from './matching/pairPages';
import type { PageWords } from './reading/pageWords';
import { createVocabulary, type Vocabulary } from './reading/vocabulary';
import { findNotes, type PageNotes } from './running/findNotes';
import { orderLike } from './running/orderLike';
import { comparedApart } from './running/repeatedTexts';
import { findRunningLines } from './running/runningLines';
import { type LinesOfText, markWhole, type RunningText, runningText, type Writing } from './running/runningText';

/** A difference on its way into the list: pages in their order, and on each what runs over it, its text, then all else. */
export interface RankedDifference {
  rank: number;
  section: number;
  /** Its place in the section. */
  at: number;
  difference: Difference;
}

export interface VersionText {
  pages: readonly PageWords[];
  text: RunningText;
}

export function compareTexts(
  older: readonly PageWords[],
  newer: readonly PageWords[],
  vocabulary: Vocabulary,
  options: CompareOptions = {},
  zones: MarkedZones = new Map(),
): CompareOutcome {
  const keyTexts = createVocabulary();
  const keys = keysOfWords(vocabulary, keyTexts, options);
  const whole = new Uint8Array(vocabulary.size);
  for (const pages of [older, newer]) markWhole(pages, keys, whole);
  const writing = { words: vocabulary, keys, keyTexts, whole };
  let running = findRunningLines([older, newer], vocabulary.textOf, sizesOf(vocabulary)) as [Running, Running];
  let best = compareBeside(running, older, newer, writing, options, zones);
  // Tables have rows at the edge of page after page whose cells are often the same. Taken for headers or footers, they
  // would differ wherever the table flows on.
  for (const side of ['foot', 'head'] as const) {
    if (!best.hasRunningChanged) break;
    if (!running.flat().some(page => page[side].some(({ line }) => page.doubtful.has(line)))) continue;
    const fewer = running.map(pages => pages.map(page => withoutDoubtful(page, side))) as [Running, Running];
    const other = compareBeside(fewer, older, newer, writing, options, zones);
    if (changedWords(other) < changedWords(best)) [best, running] = [other, fewer];
  }
  return best.outcome;
}

function withoutDoubtful(page: Running[number], side: 'head' | 'foot'): Running[number] {
  return { ...page, [side]: page[side].filter(({ line }) => !page.doubtful.has(line)) };
}

const changedWords = ({ outcome: { words } }: Compared) => words.added + words.removed;

interface Compared {
  outcome: CompareOutcome;
  hasRunningChanged: boolean;
}

/** With these lines apart from the running text. */
function compareBeside(
  running: readonly [Running, Running],
  older: readonly PageWords[],
  newer: readonly PageWords[],
  writing: Writing,
  options: CompareOptions,
  zones: MarkedZones,
): Compared {
  const { words: vocabulary, keys, keyTexts } = writing;
  const sizeOf = sizesOf(vocabulary);
  const versions = [older, newer].map((pages, side): Reading => {
    const own = running[side] as Running;
    const notes = findNotes(pages, own, vocabulary.textOf, sizeOf);
    const apart = own.map(
      ({ head, foot, mark }, page) =>
        new Set([...[...head, ...foot, ...mark].map(({ line }) => line), ...(notes[page] as PageNotes).lines]),
    );
    const bodyOf = (page: number, order?: readonly number[]) =>
      (order ?? Array.from({ length: pages[page]?.linesOfPage ?? 0 }, (_, line) => line)).filter(
        line => !apart[page]?.has(line),
      );
    const read = (linesOf: LinesOfText) => ({ pages, text: runningText(pages, linesOf, writing, notes) });
    return { read, bodyOf, notes };
  });
  const [readingA, readingB] = versions as [Reading, Reading];
  const a = readingA.read(page => readingA.bodyOf(page));
  const { b, places, runs, pairs } = inSameOrder();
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
  const wholePages = new Set<number>();
  for (const run of withoutBrokenCells(runs, a, b, vocabulary.textOf)) {
    const gone = wholePagesOf(a.text, run.fromA, run.toA);
    const come = wholePagesOf(b.text, run.fromB, run.toB);
    const areAlone = gone?.every(page => isAlone('older', page)) && come?.every(page => isAlone('newer', page));
    if (gone && come && areAlone) {
      words.removed += run.toA - run.fromA;
      words.added += run.toB - run.fromB;
      for (const page of gone) wholePages.add(ranks.older.get(page) as number);
      for (const page of come) wholePages.add(ranks.newer.get(page) as number);
    } else tell(run, a, b);
  }
  if (options.formatting) for (const run of restyledRuns(places, a, b)) tell(run, a, b);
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
  compareNotes();
  const apart = comparedApart([a, b], running, pairs, { vocabulary, keys, keyTexts });
  words.added += apart.added;
  words.removed += apart.removed;
  found.push(...apart.found);

  const differences = found
    .sort((one, other) => one.rank - other.rank || one.section - other.section || one.at - other.at)
    .map(({ difference }) => difference);
  const marked = findMarked({ older: a, newer: b, places, differences, vocabulary }, zones, !!options.openIsOld);
  const outcome = {
    differences,
    pairs: describePairs(),
    words: countWords(words, newer),
    pageCount: { older: older.length, newer: newer.length },
    options,
    textless: countTextless(),
    ...(marked && { marked }),
  };
  return { outcome, hasRunningChanged: apart.hasRunningChanged };

  /**
   * Counts the pages without a text, and scans whose text may be that of a page in the other version: a contract that
   * came back signed, on paper.
   */
  function countTextless() {
    const isPicture = ([old, now]: (typeof pairs)[number]) =>
      !!(older[old ?? -1]?.isPicture || newer[now ?? -1]?.isPicture);
    const [gone, come] = [pairs.filter(([, now]) => now === null), pairs.filter(([old]) => old === null)];
    return (
      pairs.filter(pair => !pair.includes(null) && isPicture(pair)).length +
      Math.min(gone.filter(isPicture).length, come.length) +
      Math.min(come.filter(isPicture).length, gone.length)
    );
  }

  /** The newer version, its lines in the order of the older one where they stand in the same places. */
  function inSameOrder() {
    const match = (orders: ReadonlyMap<number, readonly number[]>) => {
      const b = readingB.read(page => readingB.bodyOf(page, orders.get(page)));
      const changes = changesBetween(a, b, keyTexts);
      return { ...changes, b, pairs: pairPages(older, newer, [a.text, b.text], changes.places) };
    };
    const first = match(new Map());
    const changed = new Set(first.runs.flatMap(({ fromB, toB }) => [...first.b.text.pages.subarray(fromB, toB)]));
    const orders = new Map<number, readonly number[]>();
    for (const [old, now] of first.pairs) {
      if (old === null || now === null || !changed.has(now)) continue;
      const order = orderLike(older[old] as PageWords, newer[now] as PageWords, keys);
      if (order) orders.set(now, order);
    }
    return orders.size ? match(orders) : first;
  }

  function tell(run: ChangedRun, one: VersionText, other: VersionText, section = 1) {
    const { fromA, toA, fromB, toB, styles } = run;
    if (styles) words.formatted += toB - fromB;
    else {
      words.removed += toA - fromA;
      words.added += toB - fromB;
    }
    const [text, side, at] =
      fromB < toB || fromA === toA ? ([other.text, 'newer', fromB] as const) : ([one.text, 'older', fromA] as const);
    const rank = ranks[side].get(text.pages[at] as number) ?? 0;
    found.push({ rank, section, at: fromB, difference: describe(run, one, other) });
  }

  function describe({ fromA, toA, fromB, toB, styles }: ChangedRun, one: VersionText, other: VersionText): Difference {
    const [before, after] = [excerptOf(one, fromA, toA, vocabulary), excerptOf(other, fromB, toB, vocabulary)];
    const styled = (text: string, style: number) => `${text} (${vocabulary.textOf(style)})`;
    const kind: DiffKind = styles ? 'format' : fromA === toA ? 'added' : fromB === toB ? 'removed' : 'changed';
    return {
      kind,
      older: fromA < toA ? placesOf(one, fromA, toA) : insertionAt(one, fromA),
      newer: fromB < toB ? placesOf(other, fromB, toB) : insertionAt(other, fromB),
      before: styles ? styled(before, styles[0]) : before,
      after: styles ? styled(after, styles[1]) : after,
    };
  }

  /** Comments of a page that stands in one version only are told with it. */
  function compareNotes() {
    const notesOf = ({ read, notes }: Reading, side: 'older' | 'newer') =>
      read(page => (wholePages.has(ranks[side].get(page) as number) ? [] : (notes[page]?.lines ?? [])));
    const [one, other] = [notesOf(readingA, 'older'), notesOf(readingB, 'newer')];
    const changed = changesBetween(one, other, keyTexts);
    for (const run of changed.runs) tell(run, one, other, NOTES);
    if (options.formatting) for (const run of restyledRuns(changed.places, one, other)) tell(run, one, other, NOTES);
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

/** Between what lies over the page, and its footer. */
const NOTES = 4;

interface Reading {
  read(linesOf: LinesOfText): VersionText;
  bodyOf(page: number, order?: readonly number[]): readonly number[];
  notes: readonly PageNotes[];
}

type Running = ReturnType<typeof findRunningLines>[number];

/** The size that the name of a style ends with, as "Arial-Bold 12 pt" does; 0 where it has none. */
function sizesOf(vocabulary: Vocabulary) {
  const sizes = new Map<number, number>();
  return (style: number) => {
    const size = sizes.get(style) ?? Number(/([\d.]+) pt$/.exec(vocabulary.textOf(style))?.[1] ?? 0);
    sizes.set(style, size);
    return size;
  };
}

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
