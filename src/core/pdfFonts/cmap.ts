/** Codes of so many bytes, each of which lies between the same byte of `lo` and of `hi`. */
export interface CodeRange {
  bytes: number;
  lo: number;
  hi: number;
}

/** A code is the big-endian value of its bytes. Maps and lists are in the order of the CMap. */
export interface ParsedCMap {
  ranges: CodeRange[];
  toUnicode: Map<number, string>;
  toCid: Map<number, number>;
  /** `cid` is that of `lo`. */
  cidRanges: { lo: number; hi: number; cid: number }[];
  vertical: boolean;
  /** The name of the CMap that this one adds to. */
  base?: string;
}

export const emptyCMap = (): ParsedCMap => ({
  ranges: [],
  toUnicode: new Map(),
  toCid: new Map(),
  cidRanges: [],
  vertical: false,
});

/** The text of the code that stands so far into a range: its last unit counts up, without a carry. */
export const textInRange = (first: string, distance: number) =>
  first && first.slice(0, -1) + String.fromCharCode(first.charCodeAt(first.length - 1) + distance);

/** Byte by byte (ISO 32000-1, 9.7.6.2): as a number, 82 30 lies between 81 40 and FE FE, yet begins a longer code. */
export function rangeHolds({ bytes, lo, hi }: CodeRange, code: number): boolean {
  if (code < lo || code > hi) return false;
  for (let shift = 0; shift < bytes * 8; shift += 8) {
    const byte = (code >>> shift) & 255;
    if (byte < ((lo >>> shift) & 255) || byte > ((hi >>> shift) & 255)) return false;
  }
  return true;
}

export function cidOf(cmap: ParsedCMap, code: number): number | undefined {
  const single = cmap.toCid.get(code);
  if (single !== undefined) return single;
  const range = cmap.cidRanges.find(({ lo, hi }) => code >= lo && code <= hi);
  return range && range.cid + code - range.lo;
}
