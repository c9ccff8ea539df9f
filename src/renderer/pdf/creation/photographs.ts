// The data of photographs is in their PDF as it is, so it never leaves the page. In the worker an array of zeros stands in
// for it, which takes no memory: the system gives some only to what is written or read.

import { jpegHeader } from '../../../core/pictures/jpegHeader';
import { joinBytes } from '../../../shared/joinBytes';
import { createPauses } from '../drawing/inTurn';

/** What the worker knows of a picture file: as much as it needs. */
export interface PictureFile {
  name: string;
  size: number;
}

/** A PDF in pieces. In place of a number belongs the picture file with this index. */
export type PdfPieces = (Uint8Array | number)[];

/** The beginning of a photograph, which tells all about it, or a whole file of another kind. */
export function neededBytes(bytes: Uint8Array): Uint8Array {
  const photograph = jpegHeader(bytes);
  return photograph ? bytes.subarray(0, photograph.start + SCAN_HEAD) : bytes;
}
const SCAN_HEAD = 8;

/** In the worker, as long as the file. */
export function standIn(known: Uint8Array, { size }: PictureFile): Uint8Array {
  if (known.length === size) return known;
  const bytes = new Uint8Array(size);
  bytes.set(known);
  return bytes;
}

export function piecesAround(standIns: readonly Uint8Array[], parts: readonly Uint8Array[]): PdfPieces {
  const pieces: PdfPieces = [];
  let before: Uint8Array[] = [];
  for (const part of parts) {
    const file = standIns.indexOf(part);
    if (file < 0) before.push(part);
    else {
      pieces.push(joinBytes(before), file);
      before = [];
    }
  }
  return [...pieces, joinBytes(before)];
}

/** So many bytes are copied in a millisecond or a few. */
const STEP = 256 * 1024;

export async function putTogether(pieces: PdfPieces, files: readonly Uint8Array[], signal?: AbortSignal) {
  const parts = pieces.flatMap(piece => (typeof piece === 'number' ? (files[piece] ?? []) : piece));
  const pdf = new Uint8Array(parts.reduce((size, part) => size + part.length, 0));
  const pause = createPauses();
  let at = 0;
  for (const part of parts) {
    for (let from = 0; from < part.length; from += STEP) {
      const step = part.subarray(from, from + STEP);
      pdf.set(step, at);
      at += step.length;
      const wait = pause();
      if (wait) await wait;
      signal?.throwIfAborted();
    }
  }
  return pdf;
}
