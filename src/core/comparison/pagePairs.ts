// What the pairs of pages tell: where a page of either version stands among them, and what has become of it.
import type { Difference, PagePair } from './difference';
import type { Pairs } from './matching/pairPages';
import type { PageWords } from './reading/pageWords';

/** The rank of its pair for each page of a version. */
export interface PageRanks {
  older: ReadonlyMap<number, number>;
  newer: ReadonlyMap<number, number>;
}

export function ranksOf(pairs: Pairs): PageRanks {
  const ranks = { older: new Map<number, number>(), newer: new Map<number, number>() };
  for (const [rank, [old, now]] of pairs.entries()) {
    if (old !== null) ranks.older.set(old, rank);
    if (now !== null) ranks.newer.set(now, rank);
  }
  return ranks;
}

export function describePairs(pairs: Pairs, ranks: PageRanks, differences: readonly Difference[]): PagePair[] {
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

/**
 * Counts the pages without a text, and scans whose text may be that of a page in the other version: a contract that came
 * back signed, on paper.
 */
export function countTextless(pairs: Pairs, older: readonly PageWords[], newer: readonly PageWords[]): number {
  const isPicture = ([old, now]: Pairs[number]) => !!(older[old ?? -1]?.isPicture || newer[now ?? -1]?.isPicture);
  const [gone, come] = [pairs.filter(([, now]) => now === null), pairs.filter(([old]) => old === null)];
  return (
    pairs.filter(pair => !pair.includes(null) && isPicture(pair)).length +
    Math.min(gone.filter(isPicture).length, come.length) +
    Math.min(come.filter(isPicture).length, gone.length)
  );
}
