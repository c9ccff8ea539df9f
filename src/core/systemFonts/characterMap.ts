import { viewOf } from '../pdfFonts/sfnt';

/** The tables for Windows and those for Unicode use the same two formats. */
const [BY_SEGMENTS, BY_GROUPS] = [4, 12];

/** Whether a font has a glyph for a code point, by its table "cmap" (ISO 14496-22, 5.2). A damaged one has none. */
export function characterMap(table: Uint8Array): (codePoint: number) => boolean {
  const view = viewOf(table);
  const at16 = (at: number) => (at >= 0 && at + 2 <= table.length ? view.getUint16(at) : 0);
  const at32 = (at: number) => at16(at) * 65536 + at16(at + 2);
  const maps = Array.from({ length: Math.min(at16(2), 64) }, (_, index) => at32(8 + 8 * index));
  const groups = maps.find(map => at16(map) === BY_GROUPS);
  const segments = maps.find(map => at16(map) === BY_SEGMENTS);

  /** The first entry of a sorted list that ends at or after the code point. */
  function search(count: number, endAt: (index: number) => number, codePoint: number) {
    let [low, high] = [0, count];
    while (low < high) {
      const middle = (low + high) >> 1;
      if (endAt(middle) < codePoint) low = middle + 1;
      else high = middle;
    }
    return low;
  }

  return codePoint => {
    if (groups !== undefined) {
      const group = (index: number) => groups + 16 + 12 * index;
      const count = at32(groups + 12);
      const found = search(count, index => at32(group(index) + 4), codePoint);
      return found < count && at32(group(found)) <= codePoint;
    }
    if (segments === undefined || codePoint > 0xffff) return false;
    const size = at16(segments + 6);
    const end = segments + 14 + 2 * search(size / 2, index => at16(segments + 14 + 2 * index), codePoint);
    const start = end + size + 2;
    if (codePoint < at16(start) || codePoint > at16(end)) return false;
    const [delta, range] = [at16(start + size), at16(start + 2 * size)];
    const glyph = range ? at16(start + 2 * size + range + 2 * (codePoint - at16(start))) : codePoint;
    return glyph !== 0 && ((glyph + delta) & 0xffff) !== 0;
  };
}
