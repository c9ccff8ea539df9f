import { joinBytes } from '../../../shared/joinBytes';
import { asList, setEntry } from '../objects';
import { lastXref, lockOf } from '../openPdf';
import { type PDFDocument, PDFHexString, type PDFObject, PDFRawStream, PDFRef } from '../pdflib';
import { latin1Bytes, toHex } from '../strings';
import { numberedObject, serialise } from './serialise';

/** An object, or its text where every character has to stand in its place. */
export type UpdatedObject = PDFObject | string;

export interface Update {
  /** What follows the file: of the file itself nothing changes. */
  bytes: Uint8Array<ArrayBuffer>;
  /** Where an object begins in the file with its update. */
  placeOf(ref: PDFRef): number;
}

const randomId = () => PDFHexString.of(toHex(crypto.getRandomValues(new Uint8Array(16))));

/**
 * Adds objects to a file, or replaces them, without changing a byte of it (ISO 32000-1, 7.5.6): so its signatures stay
 * valid, and its protection as it is. `doc` was opened from the file, whose tables must not be damaged. An object counts
 * as changed only when it is given here.
 */
export function appendUpdate(file: Uint8Array, doc: PDFDocument, objects: ReadonlyMap<PDFRef, UpdatedObject>): Update {
  const { context } = doc;
  const last = lastXref(doc);
  if (!last) throw new Error('the tables of the file are damaged');
  const lock = lockOf(doc);
  const parts: Uint8Array[] = [];
  const places = new Map<PDFRef, number>();
  let at = file.length;
  function add(...more: (string | Uint8Array)[]) {
    for (const part of more) {
      const bytes = typeof part === 'string' ? latin1Bytes(part) : part;
      parts.push(bytes);
      at += bytes.length;
    }
  }

  if (!['\n', '\r'].includes(String.fromCharCode(file.at(-1) ?? 0))) add('\n');
  for (const [ref, object] of objects) {
    places.set(ref, at);
    const number = `${ref.objectNumber} ${ref.generationNumber}`;
    if (typeof object === 'string') add(`${number} obj\n${object}\nendobj\n`);
    else add(...numberedObject(number, lock?.seal(object, ref) ?? object, String));
  }

  const { Root, Info, ID } = context.trailerInfo;
  const trailer = context.obj({ Size: 0, Root, Info: Info instanceof PDFRef ? Info : undefined });
  const id = asList(context.lookup(ID))?.[0];
  // The key of a protected file depends on it, also on there being none.
  if (id || !lock) setEntry(trailer, 'ID', [id ?? randomId(), randomId()]);
  setEntry(trailer, 'Encrypt', lock?.encryption);
  setEntry(trailer, 'Prev', last.offset);
  const table = last.isStream ? context.nextRef() : undefined;
  setEntry(trailer, 'Size', context.largestObjectNumber + 1);
  const start = at - last.header;
  if (table) places.set(table, at);
  const rows = Array.from(places, ([ref, place]) => ({ ...ref, offset: place - last.header }));
  rows.sort((a, b) => a.objectNumber - b.objectNumber);
  if (table) {
    const data = packedRows(rows);
    setEntry(trailer, 'Type', 'XRef');
    setEntry(trailer, 'W', [1, 4, 2]);
    setEntry(
      trailer,
      'Index',
      rows.flatMap(row => [row.objectNumber, 1]),
    );
    add(...numberedObject(`${table.objectNumber} 0`, PDFRawStream.of(trailer, data), String));
  } else add(`xref\n${tableText(rows)}trailer\n${serialise(trailer, String)}\n`);
  add(`startxref\n${start}\n%%EOF\n`);

  return { bytes: joinBytes(parts), placeOf: ref => places.get(ref) ?? -1 };
}

export interface Row {
  objectNumber: number;
  generationNumber: number;
  offset: number;
}

/** In the order of their numbers. A heading for each run of them. */
export function tableText(rows: readonly Row[]): string {
  let text = '';
  for (const [index, { objectNumber, generationNumber, offset }] of rows.entries()) {
    if (rows[index - 1]?.objectNumber !== objectNumber - 1) {
      let count = 1;
      while (rows[index + count]?.objectNumber === objectNumber + count) count++;
      text += `${objectNumber} ${count}\n`;
    }
    text += `${String(offset).padStart(10, '0')} ${String(generationNumber).padStart(5, '0')} n\r\n`;
  }
  return text;
}

function packedRows(rows: readonly Row[]): Uint8Array {
  const view = new DataView(new ArrayBuffer(7 * rows.length));
  for (const [index, { generationNumber, offset }] of rows.entries()) {
    view.setUint8(7 * index, 1);
    view.setUint32(7 * index + 1, offset);
    view.setUint16(7 * index + 5, generationNumber);
  }
  return new Uint8Array(view.buffer);
}
