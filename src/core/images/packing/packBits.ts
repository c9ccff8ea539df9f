const LONGEST = 128;

/** One row as the PackBits data of a TIFF file. */
export function packBits(row: Uint8Array): Uint8Array<ArrayBuffer> {
  const packed = new Uint8Array(row.length + Math.ceil(row.length / LONGEST));
  const startsRun = (at: number) => at + 2 < row.length && row[at] === row[at + 1] && row[at] === row[at + 2];
  let end = 0;
  for (let at = 0; at < row.length; ) {
    const most = Math.min(at + LONGEST, row.length);
    let next = at + 1;
    if (startsRun(at)) {
      while (next < most && row[next] === row[at]) next++;
      packed[end++] = 257 - (next - at);
      packed[end++] = row[at] as number;
    } else {
      while (next < most && !startsRun(next)) next++;
      packed[end++] = next - at - 1;
      packed.set(row.subarray(at, next), end);
      end += next - at;
    }
    at = next;
  }
  return packed.subarray(0, end);
}
