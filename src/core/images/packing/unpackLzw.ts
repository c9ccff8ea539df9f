const [CLEAR, END, FIRST] = [256, 257, 258];
const [LEAST_BITS, MOST_BITS] = [9, 12];
const MOST_CODES = 1 << MOST_BITS;

/** Expands the LZW data of a TIFF file, up to its end or its first damage, to `length` bytes at most. */
export function unpackLzw(data: Uint8Array, length: number): Uint8Array {
  const out = new Uint8Array(length);
  // A code stands for what the code before had written and the byte after it: a piece of what is there already.
  const starts = new Uint32Array(MOST_CODES);
  const lengths = new Uint16Array(MOST_CODES);
  let [at, held, heldBits] = [0, 0, 0];
  let [bits, next, lastLength, end] = [LEAST_BITS, FIRST, 0, 0];
  while (end < length) {
    for (; heldBits < bits; heldBits += 8) {
      if (at === data.length) return out.subarray(0, end);
      held = ((held << 8) | (data[at++] as number)) & 0xffffff;
    }
    heldBits -= bits;
    const code = (held >>> heldBits) & ((1 << bits) - 1);
    if (code === END) break;
    if (code === CLEAR) {
      [bits, next, lastLength] = [LEAST_BITS, FIRST, 0];
      continue;
    }
    if (lastLength > 0 && next < MOST_CODES) {
      starts[next] = end - lastLength;
      lengths[next] = lastLength + 1;
      next++;
      if (next + 1 === 1 << bits && bits < MOST_BITS) bits++;
    }
    if (code >= next) break;
    if (code < CLEAR) {
      out[end++] = code;
      lastLength = 1;
      continue;
    }
    lastLength = lengths[code] as number;
    // Byte by byte, since the piece may reach into what it writes.
    for (let from = starts[code] as number, left = lastLength; left > 0; left--) out[end++] = out[from++] as number;
  }
  return out.subarray(0, end);
}
