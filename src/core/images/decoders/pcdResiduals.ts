import { clamp } from '../../../shared/clamp';
import { Bits } from '../packing/bits';
import type { YccPlanes } from './pcdPlanes';

/** 24 bits that open each row and the end of a resolution. */
const SYNC = 0xfffffe;
const SYNC_BITS = 24;
const HEADER_BITS = 16;
/** How far the next mark may be behind the last code of a row. */
const MOST_FILL = 64;
const [LUMA, C1, C2] = [0, 2, 3];

/** By the next 16 bits: the length of the code and, from bit 8 on, the signed difference; 0 where no code fits. */
type Table = Int16Array;

/**
 * Adds the stored differences to the enlarged planes. Gives the bit at which the mark of the end stands, or nothing when
 * the data are damaged, and the planes no longer good for anything.
 */
export function applyResiduals(
  bytes: Uint8Array,
  start: number,
  tableCount: 1 | 3,
  { width, height, luma, c1, c2 }: YccPlanes,
): number | undefined {
  const bits = new Bits(bytes);
  const tables: Table[] = [];
  let at = start;
  while (tables.length < tableCount) {
    const table = readTable(bytes, at);
    if (!table) return undefined;
    tables.push(table);
    at += 1 + 4 * ((bytes[at] as number) + 1);
  }
  const planes = new Map([[LUMA, { pixels: luma, table: tables[0], width, scale: 1, rows: new Set<number>() }]]);
  if (tableCount === 3) {
    planes.set(C1, { pixels: c1, table: tables[1], width: width / 2, scale: 2, rows: new Set() });
    planes.set(C2, { pixels: c2, table: tables[2], width: width / 2, scale: 2, rows: new Set() });
  }

  for (let mark = nextSync(bits, 8 * at, Infinity); mark !== undefined; ) {
    const header = bits.peek(mark + SYNC_BITS);
    const row = (header >> 1) & 0x1fff;
    if (row === height) {
      const isWhole = [...planes.values()].every(({ rows, scale }) => rows.size === height / scale);
      return isWhole ? mark : undefined;
    }
    const plane = planes.get(header >> 14);
    if (row > height || !plane?.table) return undefined;
    const line = Math.floor(row / plane.scale);
    plane.rows.add(line);
    const end = addRow(
      bits,
      mark + SYNC_BITS + HEADER_BITS,
      plane.table,
      plane.pixels,
      line * plane.width,
      plane.width,
    );
    if (end === undefined) return undefined;
    mark = nextSync(bits, end, end + MOST_FILL);
  }
  return undefined;
}

/** Gives the bit after the row, or nothing when it is damaged. */
function addRow(bits: Bits, start: number, table: Table, pixels: Uint8Array, first: number, count: number) {
  let at = start;
  for (let index = first; index < first + count; index++) {
    const next = bits.peek(at);
    const entry = table[next] as number;
    if (entry === 0 || (next === 0xffff && isSync(bits, at))) return undefined;
    pixels[index] = clamp((pixels[index] as number) + (entry >> 8), 0, 255);
    at += entry & 255;
  }
  return at;
}

/** A byte with the number of codes less 1; for each its length less 1, its 16 bits and its signed difference. */
function readTable(bytes: Uint8Array, start: number): Table | undefined {
  const count = (bytes[start] ?? 0) + 1;
  if (start + 1 + 4 * count > bytes.length) return undefined;
  const table = new Int16Array(65536);
  for (let at = start + 1; at < start + 1 + 4 * count; at += 4) {
    const length = (bytes[at] as number) + 1;
    if (length > 16) return undefined;
    const span = 2 ** (16 - length);
    const code = ((bytes[at + 1] as number) << 8) | (bytes[at + 2] as number);
    const first = code - (code % span);
    const entry = ((bytes[at + 3] as number) << 8) | length;
    // Of codes that overlap the earlier one holds.
    for (let index = first; index < first + span; index++) table[index] ||= entry;
  }
  return table;
}

const isSync = (bits: Bits, at: number) => ((bits.peek(at) << 8) | (bits.peek(at + 16) >> 8)) === SYNC;

/** The first mark that begins within these bits. */
function nextSync(bits: Bits, from: number, limit: number) {
  const { bytes } = bits;
  const last = Math.min(limit, bits.length - SYNC_BITS);
  // The 23 ones of a mark always fill two bytes.
  for (let byte = Math.ceil(from / 8); 8 * byte - 7 <= last; byte++) {
    if (bytes[byte] !== 255 || bytes[byte + 1] !== 255) continue;
    for (let at = Math.max(from, 8 * byte - 7); at <= Math.min(last, 8 * byte); at++) if (isSync(bits, at)) return at;
  }
  return undefined;
}
