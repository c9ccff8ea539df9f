/**
 * The words that stay in the shortest edit from `a` to `b` (Myers, 1986), in pairs of their places. Null when more than
 * `most` words would go or come.
 */
export function shortestEdit(a: Int32Array, b: Int32Array, most: number): [number, number][] | null {
  const max = Math.min(a.length + b.length, most);
  const ends = new Int32Array(2 * max + 3);
  const middle = max + 1;
  const traces: Int32Array[] = [];
  for (let edits = 0; edits <= max; edits++) {
    traces.push(ends.slice(middle - edits - 1, middle + edits + 2));
    for (let k = -edits; k <= edits; k += 2) {
      const [left, right] = [ends[middle + k - 1] as number, ends[middle + k + 1] as number];
      let x = k === -edits || (k !== edits && left < right) ? right : left + 1;
      while (x < a.length && x - k < b.length && a[x] === b[x - k]) x++;
      ends[middle + k] = x;
      if (x >= a.length && x - k >= b.length) return keptBy(traces, a.length, b.length);
    }
  }
  return null;
}

function keptBy(traces: readonly Int32Array[], lengthA: number, lengthB: number) {
  const kept: [number, number][] = [];
  let [x, y] = [lengthA, lengthB];
  for (let edits = traces.length - 1; edits >= 0; edits--) {
    const trace = traces[edits] as Int32Array;
    const endAt = (k: number) => trace[k + edits + 1] as number;
    const k = x - y;
    const before = k === -edits || (k !== edits && endAt(k - 1) < endAt(k + 1)) ? k + 1 : k - 1;
    const fromX = edits ? endAt(before) : 0;
    const fromY = edits ? fromX - before : 0;
    while (x > fromX && y > fromY) kept.push([--x, --y]);
    if (edits) [x, y] = [fromX, fromY];
  }
  return kept.reverse();
}
