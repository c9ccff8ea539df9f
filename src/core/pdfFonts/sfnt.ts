// The container of TrueType and OpenType fonts: a header, then one record for each table (ISO 14496-22, 4.5).
import { joinBytes } from '../../shared/joinBytes';
import { latin1 } from '../pdf/strings';

export const HEADER_SIZE = 12;
export const RECORD_SIZE = 16;
/** The first four bytes of a TrueType font. */
export const TRUETYPE_VERSION = 0x10000;

export interface TableRecord {
  tag: string;
  checksum: number;
  /** From the start of the file, in a collection too. */
  offset: number;
  length: number;
}

export const viewOf = (bytes: Uint8Array) => new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength);
export const tagAt = (bytes: Uint8Array, at: number) => latin1(bytes.subarray(at, at + 4));

export function bigEndian16(values: readonly number[]): Uint8Array {
  const bytes = new Uint8Array(2 * values.length);
  const view = viewOf(bytes);
  for (const [index, value] of values.entries()) view.setUint16(2 * index, value);
  return bytes;
}

/** The size of the header and the records that it announces. */
export const directorySize = (header: Uint8Array) => HEADER_SIZE + RECORD_SIZE * viewOf(header).getUint16(4);

/** The records of the font whose header begins these bytes; of a directory that is cut off, the whole ones. */
export function tableRecords(directory: Uint8Array): TableRecord[] {
  if (directory.length < HEADER_SIZE) return [];
  const view = viewOf(directory);
  const end = Math.min(directorySize(directory), directory.length);
  const records: TableRecord[] = [];
  for (let at = HEADER_SIZE; at + RECORD_SIZE <= end; at += RECORD_SIZE) {
    records.push({
      tag: tagAt(directory, at),
      checksum: view.getUint32(at + 4),
      offset: view.getUint32(at + 8),
      length: view.getUint32(at + 12),
    });
  }
  return records;
}

/**
 * A table of a single font, as a view on its bytes, or null. Never fails: fonts in PDF files are often cut off, and
 * then the table is shorter than its record says.
 */
export function sfntTable(font: Uint8Array, tag: string): Uint8Array | null {
  const record = tableRecords(font).find(record => record.tag === tag);
  return record && record.offset < font.length ? font.subarray(record.offset, record.offset + record.length) : null;
}

/** A font file of these tables of `source`, in this order. Checksums are copied, not computed again. */
export function writeSfnt(version: number, source: Uint8Array, records: TableRecord[]): Uint8Array {
  const padded = (length: number) => Math.ceil(length / 4) * 4;
  let next = HEADER_SIZE + RECORD_SIZE * records.length;
  const file = new Uint8Array(records.reduce((size, { length }) => size + padded(length), next));
  const view = viewOf(file);

  const entrySelector = Math.floor(Math.log2(Math.max(records.length, 1)));
  const searchRange = RECORD_SIZE * 2 ** entrySelector;
  view.setUint32(0, version);
  view.setUint16(4, records.length);
  view.setUint16(6, searchRange);
  view.setUint16(8, entrySelector);
  view.setUint16(10, RECORD_SIZE * records.length - searchRange);

  for (const [index, { tag, checksum, offset, length }] of records.entries()) {
    const at = HEADER_SIZE + RECORD_SIZE * index;
    for (let letter = 0; letter < 4; letter++) file[at + letter] = tag.charCodeAt(letter);
    view.setUint32(at + 4, checksum);
    view.setUint32(at + 8, next);
    view.setUint32(at + 12, length);
    file.set(source.subarray(offset, offset + length), next);
    next += padded(length);
  }
  return file;
}

/** The TrueType font with these tables added or replaced, all of them in order, aligned and with their checksums. */
export function withTables(font: Uint8Array, tables: Readonly<Record<string, Uint8Array>>): Uint8Array {
  const added = Object.entries(tables);
  const source = joinBytes([font, ...added.map(([, table]) => table)]);
  const records = tableRecords(font).filter(({ tag }) => !(tag in tables));
  let offset = font.length;
  for (const [tag, { length }] of added) {
    records.push({ tag, checksum: 0, offset, length });
    offset += length;
  }
  for (const record of records) {
    record.checksum = checksum(source.subarray(record.offset, record.offset + record.length));
  }
  return writeSfnt(
    TRUETYPE_VERSION,
    source,
    records.sort((a, b) => (a.tag < b.tag ? -1 : 1)),
  );
}

function checksum(table: Uint8Array) {
  let sum = 0;
  for (let at = 0; at < table.length; at++) sum += (table[at] as number) * 2 ** (24 - 8 * (at % 4));
  return sum % 2 ** 32;
}
