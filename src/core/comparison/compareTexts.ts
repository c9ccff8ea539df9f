// From the words of two versions to their differences.

import type { CompareOptions, CompareOutcome, Difference, WordCounts } from './difference';
import { DifferenceList } from './differenceList';
import { excerptOf, placesOf } from './diffPlaces';
import { findMarked, type MarkedZones } from './markedWords';
import { withoutBrokenCells } from './matching/brokenCells';
import { type ChangedRun, restyledRuns } from './matching/changedRuns';
import { changesBetween } from './matching/changesBetween';
import { keysOfWords } from './matching/keysOfWords';
import { matchVersions, type Reading, readingOf } from './matching/matchVersions';
import type { Pairs } from './matching/pairPages';
import { countTextless, describePairs, ranksOf } from './pagePairs';
import type { PageWords } from './reading/pageWords';
import { createVocabulary, type Vocabulary } from './reading/vocabulary';
import { comparedApart } from './running/repeatedTexts';
import { findRunningLines, type RunningLines } from './running/runningLines';
import { markWhole, type RunningText, type Writing } from './running/runningText';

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

function withoutDoubtful(page: RunningLines, side: 'head' | 'foot'): RunningLines {
  return { ...page, [side]: page[side].filter(({ line }) => !page.doubtful.has(line)) };
}

const changedWords = ({ outcome: { words } }: Compared) => words.added + words.removed;

interface Compared {
  outcome: CompareOutcome;
  hasRunningChanged: boolean;
}

type Running = RunningLines[];

/** With these lines apart from the running text. */
function compareBeside(
  running: readonly [Running, Running],
  older: readonly PageWords[],
  newer: readonly PageWords[],
  writing: Writing,
  options: CompareOptions,
  zones: MarkedZones,
): Compared {
  const { words: vocabulary, keyTexts } = writing;
  const sizeOf = sizesOf(vocabulary);
  const readingA = readingOf(older, running[0], writing, sizeOf);
  const readingB = readingOf(newer, running[1], writing, sizeOf);
  const { a, b, places, runs, pairs } = matchVersions(readingA, readingB, writing);
  const ranks = ranksOf(pairs);
  const list = new DifferenceList(ranks, vocabulary);

  const wholePages = new Set(pagesWithoutText(pairs, a, b));
  for (const run of withoutBrokenCells(runs, a, b, vocabulary.textOf)) {
    const filled = pagesFilled(run, a, b)?.map(([side, page]) => ranks[side].get(page) as number);
    if (filled?.every(rank => pairs[rank]?.includes(null))) {
      list.count(run);
      for (const rank of filled) wholePages.add(rank);
    } else list.add(run, a, b);
  }
  if (options.formatting) for (const run of restyledRuns(places, a, b)) list.add(run, a, b);
  for (const rank of wholePages) {
    const difference = wholePage(pairs[rank] as Pairs[number], older, newer, vocabulary);
    list.found.push({ rank, section: 1, at: 0, difference });
  }

  // Comments of a page that stands in one version only are told with it.
  const notesOf = ({ read, notes }: Reading, side: 'older' | 'newer') =>
    read(page => (wholePages.has(ranks[side].get(page) as number) ? [] : (notes[page]?.lines ?? [])));
  const [notesA, notesB] = [notesOf(readingA, 'older'), notesOf(readingB, 'newer')];
  const noted = changesBetween(notesA, notesB, keyTexts);
  for (const run of noted.runs) list.add(run, notesA, notesB, NOTES);
  if (options.formatting)
    for (const run of restyledRuns(noted.places, notesA, notesB)) list.add(run, notesA, notesB, NOTES);

  const apart = comparedApart([a, b], running, pairs, { vocabulary, keys: writing.keys, keyTexts });
  list.words.added += apart.added;
  list.words.removed += apart.removed;
  list.found.push(...apart.found);

  const differences = list.inOrder();
  const marked = findMarked({ older: a, newer: b, places, differences, vocabulary }, zones, !!options.openIsOld);
  const outcome = {
    differences,
    pairs: describePairs(pairs, ranks, differences),
    words: countWords(list.words, newer),
    pageCount: { older: older.length, newer: newer.length },
    options,
    textless: countTextless(pairs, older, newer),
    ...(marked && { marked }),
  };
  return { outcome, hasRunningChanged: apart.hasRunningChanged };
}

/** Between what lies over the page, and its footer. */
const NOTES = 4;

/** Such a page, a scan for one, is in no run of words. */
function pagesWithoutText(pairs: Pairs, a: VersionText, b: VersionText): number[] {
  const [inOlder, inNewer] = [new Set(a.text.pages), new Set(b.text.pages)];
  return pairs.flatMap(([old, now], rank) =>
    (old === null && !inNewer.has(now as number)) || (now === null && !inOlder.has(old as number)) ? rank : [],
  );
}

/** The pages that a change fills from the first to the last word; nothing when it fills any only in part. */
function pagesFilled({ fromA, toA, fromB, toB }: ChangedRun, a: VersionText, b: VersionText) {
  const [gone, come] = [wholePagesOf(a.text, fromA, toA), wholePagesOf(b.text, fromB, toB)];
  if (!gone || !come) return undefined;
  return [...gone.map(page => ['older', page] as const), ...come.map(page => ['newer', page] as const)];
}

function wholePage(
  [old, now]: Pairs[number],
  older: readonly PageWords[],
  newer: readonly PageWords[],
  vocabulary: Vocabulary,
): Difference {
  const [pages, page] = now === null ? [older, old as number] : [newer, now];
  const words = pages[page] as PageWords;
  const all = { pages, text: textOfPage(words, page) };
  const text = excerptOf(all, 0, words.texts.length, vocabulary);
  const places = words.texts.length ? placesOf(all, 0, words.texts.length) : [{ page, rects: [] }];
  return now === null
    ? { kind: 'removed', older: places, newer: [], before: text, after: '', wholePage: true }
    : { kind: 'added', older: [], newer: places, before: '', after: text, wholePage: true };
}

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
