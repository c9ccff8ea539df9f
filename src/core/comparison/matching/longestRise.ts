/** The ranks of the longest run of rising numbers, with gaps. */
export function longestRise(numbers: readonly number[]): number[] {
  /** For each length, the rank at which the run ends that ends lowest. */
  const ends: number[] = [];
  const before = new Int32Array(numbers.length);
  for (const [rank, number] of numbers.entries()) {
    let [low, high] = [0, ends.length];
    // Mostly it goes on.
    if (high && (numbers[ends[high - 1] as number] as number) < number) low = high;
    while (low < high) {
      const middle = (low + high) >> 1;
      if ((numbers[ends[middle] as number] as number) < number) low = middle + 1;
      else high = middle;
    }
    before[rank] = low ? (ends[low - 1] as number) : -1;
    ends[low] = rank;
  }
  const rise = new Array<number>(ends.length);
  for (let at = ends.length - 1, rank = ends.at(-1) ?? -1; at >= 0; at--, rank = before[rank] as number)
    rise[at] = rank;
  return rise;
}
