/** How much the pages of a document bring into a file: never less than it really becomes. */
export interface PageBytes {
  /** What every file has, however short. */
  base: number;
  /** For each page, what it alone needs. */
  own: readonly number[];
  /** For each page, the ranks in `sizes` of what it has in common with others, such as fonts: a file has each once. */
  shared: readonly (readonly number[])[];
  sizes: readonly number[];
}

/** The first page of each part, from 1, so that no part of several pages is larger than `limit` bytes. */
export function sizeStarts(measured: PageBytes, limit: number): number[] {
  const starts: number[] = [];
  let has = new Set<number>();
  let length = Number.POSITIVE_INFINITY;
  for (const index of measured.own.keys()) {
    const added = bytesOnTop(measured, index, has);
    if (length + added > limit) {
      starts.push(index + 1);
      has = new Set();
      length = measured.base + bytesOnTop(measured, index, has);
    } else length += added;
    for (const rank of measured.shared[index] ?? []) has.add(rank);
  }
  return starts;
}

function bytesOnTop({ own, shared, sizes }: PageBytes, index: number, has: ReadonlySet<number>): number {
  const ranks = shared[index] ?? [];
  return ranks.reduce((sum, rank) => (has.has(rank) ? sum : sum + (sizes[rank] ?? 0)), own[index] ?? 0);
}
