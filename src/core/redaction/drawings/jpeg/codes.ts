/** The shortest codes for values that come so often, as a file tells them: none is longer than 16 bits. */
export interface Codes {
  /** How many have each length, from 1 on. */
  counts: Uint8Array;
  /** What they stand for, in their order. */
  values: Uint8Array;
  /** By value. */
  bits: Uint16Array;
  lengths: Uint8Array;
}

const LONGEST = 16;

export function shortestCodes(frequencies: Uint32Array): Codes {
  const lengths = lengthsFor(frequencies);
  const values = Array.from(lengths.keys())
    .filter(value => lengths[value])
    .sort((a, b) => (lengths[a] as number) - (lengths[b] as number) || a - b);
  const counts = new Uint8Array(LONGEST);
  const bits = new Uint16Array(256);
  let code = 0;
  let length = 1;
  for (const value of values) {
    for (; length < (lengths[value] as number); length++) code <<= 1;
    bits[value] = code++;
    counts[length - 1] = (counts[length - 1] as number) + 1;
  }
  return { counts, values: Uint8Array.from(values), bits, lengths };
}

/** Huffman's way. Rare values are counted as less rare until none gets too long a code. */
function lengthsFor(frequencies: Uint32Array): Uint8Array {
  for (let least = 1; ; least *= 2) {
    const lengths = new Uint8Array(256);
    // One more, since no code may consist of ones only (ISO 10918-1, K.2).
    let groups = [{ weight: 0, values: [-1] }];
    for (const [value, frequency] of frequencies.entries()) {
      if (frequency) groups.push({ weight: Math.max(frequency, least), values: [value] });
    }
    while (groups.length > 1) {
      groups.sort((a, b) => b.weight - a.weight);
      const [a, b] = groups.splice(-2) as [(typeof groups)[0], (typeof groups)[0]];
      const values = [...a.values, ...b.values];
      for (const value of values) if (value >= 0) lengths[value] = (lengths[value] as number) + 1;
      groups = [...groups, { weight: a.weight + b.weight, values }];
    }
    if (Math.max(...lengths) <= LONGEST) return lengths;
  }
}
