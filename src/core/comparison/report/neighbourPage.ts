import type { CompareOutcome } from '../difference';

/**
 * Tells beside which page of one version a page stood that only the other one has: the next one, or for the last pages
 * the one before. Takes the rank of a difference; nothing where that version has no page at all.
 */
export function neighbourPages({ pairs }: Pick<CompareOutcome, 'pairs'>, side: 'older' | 'newer') {
  const pairOf = new Map<number, number>();
  for (const [at, { differences }] of pairs.entries())
    for (const rank of differences) if (!pairOf.has(rank)) pairOf.set(rank, at);

  return (rank: number) => {
    const at = pairOf.get(rank) ?? 0;
    const hasPage = (pair: (typeof pairs)[number]) => pair[side] !== null;
    return (pairs.slice(at).find(hasPage) ?? pairs.slice(0, at).findLast(hasPage))?.[side] ?? undefined;
  };
}
