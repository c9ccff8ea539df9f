import type { VersionText } from '../compareTexts';
import type { PageWords } from '../reading/pageWords';
import { findNotes, type PageNotes } from '../running/findNotes';
import { orderLike } from '../running/orderLike';
import type { RunningLines } from '../running/runningLines';
import { type LinesOfText, runningText, type Writing } from '../running/runningText';
import { changesBetween } from './changesBetween';
import { pairPages } from './pairPages';

/** A version whose lines can be read in any choice and order. */
export interface Reading {
  pages: readonly PageWords[];
  read(linesOf: LinesOfText): VersionText;
  /** The lines of a page without headers, footers, watermarks and notes. */
  bodyOf(page: number, order?: readonly number[]): readonly number[];
  notes: readonly PageNotes[];
}

export function readingOf(
  pages: readonly PageWords[],
  running: readonly RunningLines[],
  writing: Writing,
  sizeOf: (style: number) => number,
): Reading {
  const notes = findNotes(pages, running, writing.words.textOf, sizeOf);
  const apart = running.map(
    ({ head, foot, mark }, page) =>
      new Set([...[...head, ...foot, ...mark].map(({ line }) => line), ...(notes[page] as PageNotes).lines]),
  );
  return {
    pages,
    read: linesOf => ({ pages, text: runningText(pages, linesOf, writing, notes) }),
    bodyOf: (page, order) =>
      (order ?? Array.from({ length: pages[page]?.linesOfPage ?? 0 }, (_, line) => line)).filter(
        line => !apart[page]?.has(line),
      ),
    notes,
  };
}

/** Pairs words and pages. The newer version has its lines in the order of the older one where they stand in the same places. */
export function matchVersions(older: Reading, newer: Reading, { keys, keyTexts }: Writing) {
  const a = older.read(page => older.bodyOf(page));
  const match = (orders: ReadonlyMap<number, readonly number[]>) => {
    const b = newer.read(page => newer.bodyOf(page, orders.get(page)));
    const changes = changesBetween(a, b, keyTexts);
    return { ...changes, a, b, pairs: pairPages(older.pages, newer.pages, [a.text, b.text], changes.places) };
  };
  const first = match(new Map());
  const changed = new Set(first.runs.flatMap(({ fromB, toB }) => [...first.b.text.pages.subarray(fromB, toB)]));
  const orders = new Map<number, readonly number[]>();
  for (const [old, now] of first.pairs) {
    if (old === null || now === null || !changed.has(now)) continue;
    const order = orderLike(older.pages[old] as PageWords, newer.pages[now] as PageWords, keys);
    if (order) orders.set(now, order);
  }
  return orders.size ? match(orders) : first;
}
