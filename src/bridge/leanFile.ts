/** A file of which the data of large pictures is left out. */
export interface LeanFile {
  /** What is there, without anything between. */
  bytes: Uint8Array;
  /** What is not, in the order of the file. */
  gaps: [at: number, length: number][];
}

/** The file with zeros for what is missing: all else is where it belongs. They take no memory until somebody reads them. */
export function withGaps({ bytes, gaps }: LeanFile): Uint8Array {
  if (gaps.length === 0) return bytes;
  const whole = new Uint8Array(gaps.reduce((sum, [, length]) => sum + length, bytes.length));
  let [at, taken] = [0, 0];
  for (const [gap, length] of [...gaps, [whole.length, 0] as const]) {
    whole.set(bytes.subarray(taken, taken + gap - at), at);
    taken += gap - at;
    at = gap + length;
  }
  return whole;
}
