// Glyphs of an embedded TrueType program (ISO 14496-22, chapter 5).
import { joinBytes } from '../../../shared/joinBytes';
import { bigEndian16, sfntTable, tableRecords, viewOf, writeSfnt } from '../../pdfFonts/sfnt';

/** From characters or codes to the numbers of glyphs. */
interface CharacterMap {
  platform: number;
  encoding: number;
  glyphs: Map<number, number>;
}

const NO_GLYPH = 0;
/** Of the lists in "cmap" that embedded fonts have. */
const [BY_BYTE, BY_SEGMENT, IN_A_ROW, BY_GROUP] = [0, 4, 6, 12];
const MACINTOSH = 1;
const POST_WITH_NAMES = 0x20000;

const at16 = (table: Uint8Array, at: number) => ((table[at] ?? 0) << 8) | (table[at + 1] ?? 0);
const at32 = (table: Uint8Array, at: number) => at16(table, at) * 65536 + at16(table, at + 2);

/** Those for up to 65,536 characters: PDF readers need no others. */
export function characterMaps(program: Uint8Array): CharacterMap[] {
  const table = sfntTable(program, 'cmap') ?? new Uint8Array();
  return Array.from({ length: at16(table, 2) }, (_, index) => 4 + 8 * index).flatMap(record => {
    const map = table.subarray(at32(table, record + 4));
    const isKnown = [BY_BYTE, BY_SEGMENT, IN_A_ROW, BY_GROUP].includes(at16(map, 0));
    const [platform, encoding] = [at16(table, record), at16(table, record + 2)];
    return isKnown ? { platform, encoding, glyphs: new Map(pairsOf(map)) } : [];
  });
}

function* pairsOf(map: Uint8Array): Iterable<[code: number, glyph: number]> {
  const format = at16(map, 0);
  if (format === BY_BYTE) for (let code = 0; code < 256; code++) yield [code, map[6 + code] ?? NO_GLYPH];
  else if (format === IN_A_ROW) {
    for (let rank = 0; rank < at16(map, 8); rank++) yield [at16(map, 6) + rank, at16(map, 10 + 2 * rank)];
  } else if (format === BY_GROUP) {
    for (let group = 16; group + 12 <= map.length && group < 16 + 12 * at32(map, 12); group += 12) {
      const [first, last, glyph] = [at32(map, group), at32(map, group + 4), at32(map, group + 8)];
      for (let code = first; code <= Math.min(last, 0xfffe); code++) yield [code, (glyph + code - first) & 0xffff];
    }
  } else {
    const size = at16(map, 6);
    for (let segment = 14; segment < 14 + size; segment += 2) {
      const start = segment + size + 2;
      const [first, delta, range] = [at16(map, start), at16(map, start + size), at16(map, start + 2 * size)];
      for (let code = first; code <= at16(map, segment) && code < 0xffff; code++) {
        const glyph = range ? at16(map, start + 2 * size + range + 2 * (code - first)) : code;
        if (glyph) yield [code, (glyph + delta) & 0xffff];
      }
    }
  }
}

/**
 * The same program with these glyphs empty, except those that `used` ones need: neither shapes, widths nor names tell
 * what they were.
 */
export function emptyGlyphs(program: Uint8Array, wanted: Iterable<number>, used: Iterable<number>): Uint8Array {
  const [head, hhea, loca, glyf] = ['head', 'hhea', 'loca', 'glyf'].map(tag => sfntTable(program, tag));
  if (!head || !hhea || !loca || !glyf) throw new Error('a font without glyphs');
  const isLong = at16(head, 50) === 1;
  const count = loca.length / (isLong ? 4 : 2) - 1;
  const offset = (glyph: number) => (isLong ? at32(loca, 4 * glyph) : 2 * at16(loca, 2 * glyph));
  const shapes = Array.from({ length: count }, (_, glyph) => glyf.subarray(offset(glyph), offset(glyph + 1)));
  // Written one after the other, those of a damaged font would fill a disk.
  if (shapes.reduce((sum, shape) => sum + shape.length, 0) > glyf.length)
    throw new Error('a font with glyphs in disorder');

  const kept = new Set([NO_GLYPH, ...used]);
  // A set's loop also goes through what is added meanwhile.
  for (const glyph of kept) for (const part of partsOf(shapes[glyph])) kept.add(part);
  const gone = new Set(Array.from(wanted).filter(glyph => !kept.has(glyph)));
  const left = shapes.map((shape, glyph) => (gone.has(glyph) ? new Uint8Array() : shape));

  const changed = new Map<string, Uint8Array>([
    ['glyf', joinBytes(left)],
    ['loca', offsetsOf(left, isLong)],
  ]);
  const edit = (tag: string, change: (view: DataView, glyph: number) => void) => {
    const table = sfntTable(program, tag)?.slice();
    if (!table) return;
    for (const glyph of gone) change(viewOf(table), glyph);
    changed.set(tag, table);
  };
  edit('hmtx', (view, glyph) => {
    const widths = at16(hhea, 34);
    const at = glyph < widths ? 4 * glyph : 4 * widths + 2 * (glyph - widths);
    if (at + 4 <= view.byteLength && glyph < widths) view.setUint32(at, 0);
    else if (at + 2 <= view.byteLength) view.setUint16(at, 0);
  });
  edit('post', (view, glyph) => {
    const at = 34 + 2 * glyph;
    if (view.getUint32(0) === POST_WITH_NAMES && at + 2 <= view.byteLength) view.setUint16(at, 0);
  });
  if (sfntTable(program, 'cmap')) changed.set('cmap', writeMaps(characterMaps(program), gone));
  return withTables(program, changed);
}

/** The glyphs that one is put together from, such as the letter under an accent. */
function* partsOf(shape: Uint8Array | undefined): Iterable<number> {
  if (!shape || at16(shape, 0) < 0x8000) return;
  for (let at = 10, flags = 0x20; flags & 0x20 && at < shape.length; ) {
    flags = at16(shape, at);
    yield at16(shape, at + 2);
    at += 4 + (flags & 1 ? 4 : 2) + (flags & 8 ? 2 : flags & 0x40 ? 4 : flags & 0x80 ? 8 : 0);
  }
}

function offsetsOf(shapes: readonly Uint8Array[], isLong: boolean): Uint8Array {
  const loca = new Uint8Array((shapes.length + 1) * (isLong ? 4 : 2));
  const view = viewOf(loca);
  let offset = 0;
  for (const [glyph, shape] of shapes.entries()) {
    offset += shape.length;
    if (isLong) view.setUint32(4 * (glyph + 1), offset);
    else view.setUint16(2 * (glyph + 1), offset / 2);
  }
  return loca;
}

function writeMaps(maps: readonly CharacterMap[], gone: ReadonlySet<number>): Uint8Array {
  const written = maps.map(({ platform, glyphs }) => {
    const pairs = [...glyphs].filter(([, glyph]) => glyph !== NO_GLYPH && !gone.has(glyph)).sort(([a], [b]) => a - b);
    return platform === MACINTOSH ? glyphsInARow(pairs) : segmentsOf(pairs);
  });
  let offset = 4 + 8 * maps.length;
  const records = maps.flatMap(({ platform, encoding }, index) => {
    const record = [platform, encoding, offset >>> 16, offset & 0xffff];
    offset += (written[index] as Uint8Array).length;
    return record;
  });
  return joinBytes([bigEndian16([0, maps.length, ...records]), ...written]);
}

type Pairs = readonly [code: number, glyph: number][];

function glyphsInARow(pairs: Pairs): Uint8Array {
  const [first, last] = [pairs[0]?.[0] ?? 0, pairs.at(-1)?.[0] ?? -1];
  const glyphs = new Map(pairs);
  const row = Array.from({ length: last - first + 1 }, (_, rank) => glyphs.get(first + rank) ?? NO_GLYPH);
  return bigEndian16([IN_A_ROW, 10 + 2 * row.length, 0, first, row.length, ...row]);
}

/** In each segment codes and glyphs count up together. */
function segmentsOf(pairs: Pairs): Uint8Array {
  const segments: { first: number; last: number; delta: number }[] = [];
  for (const [code, glyph] of pairs) {
    const segment = segments.at(-1);
    const delta = (glyph - code) & 0xffff;
    if (segment?.last === code - 1 && segment.delta === delta) segment.last = code;
    else segments.push({ first: code, last: code, delta });
  }
  segments.push({ first: 0xffff, last: 0xffff, delta: 1 });
  const size = 2 * segments.length;
  const selector = Math.floor(Math.log2(segments.length));
  const search = 2 * 2 ** selector;
  return bigEndian16([
    ...[BY_SEGMENT, 16 + 4 * size, 0, size, search, selector, size - search],
    ...[...segments.map(({ last }) => last), 0, ...segments.map(({ first }) => first)],
    ...[...segments.map(({ delta }) => delta), ...segments.map(() => 0)],
  ]);
}

function withTables(program: Uint8Array, changed: ReadonlyMap<string, Uint8Array>): Uint8Array {
  const parts: Uint8Array[] = [];
  let offset = 0;
  const records = tableRecords(program).map(record => {
    const table = changed.get(record.tag) ?? sfntTable(program, record.tag) ?? new Uint8Array();
    parts.push(table);
    offset += table.length;
    const checksum = changed.has(record.tag) ? checksumOf(table) : record.checksum;
    return { tag: record.tag, checksum, offset: offset - table.length, length: table.length };
  });
  return writeSfnt(at32(program, 0), joinBytes(parts), records);
}

function checksumOf(table: Uint8Array): number {
  let sum = 0;
  for (let at = 0; at < table.length; at += 4) sum = (sum + at32(table, at)) >>> 0;
  return sum;
}
