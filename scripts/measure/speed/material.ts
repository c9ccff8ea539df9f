// The documents of the table. Long texts come from Debian's packages; the others are made once, and kept in
// `dist/measure/material`.
import { existsSync, mkdirSync, renameSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { PDFDocument } from '@cantoo/pdf-lib';
import { createCanvas } from '@napi-rs/canvas';

/** 2,415 pages of text. */
export const LONG_MANUAL = '/usr/share/R/doc/manual/refman.pdf';
/** 236 pages of text. */
export const MIDDLE_MANUAL = '/usr/share/R/doc/manual/R-exts.pdf';
/** 52 pages of text. */
export const SHORT_MANUAL = '/usr/share/R/doc/manual/R-FAQ.pdf';

/** The file of this name, made where it is missing. */
export async function material(name: string, make: () => Promise<Uint8Array>) {
  const folder = join(import.meta.dirname, 'material');
  const file = join(folder, name);
  if (existsSync(file)) return file;
  mkdirSync(folder, { recursive: true });
  writeFileSync(`${file}.part`, await make());
  renameSync(`${file}.part`, file);
  return file;
}

const A4 = [595, 842] as const;

/** Pages of one photo each, as scanners make them, with the words of `textOf` unseen above it. */
export const scans = (name: string, pages: number, megabytes: number, textOf?: (page: number) => string[]) =>
  material(name, async () => {
    const photo = photoOf((megabytes * 1e6) / pages);
    const doc = await PDFDocument.create();
    const font = await doc.embedFont('Helvetica');
    for (let index = 0; index < pages; index++) {
      const page = doc.addPage([...A4]);
      page.drawImage(await doc.embedJpg(named(photo, index)), { x: 0, y: 0, width: A4[0], height: A4[1] });
      const lines = textOf?.(index) ?? [];
      for (const [line, text] of lines.entries()) {
        page.drawText(text, { font, size: 10, x: 50, y: A4[1] - 50 - 12 * line, opacity: 0 });
      }
    }
    return doc.save();
  });

/** A grainy picture of about that many bytes. */
function photoOf(bytes: number) {
  // Grain of this strength takes 0.3 bytes for each dot.
  const width = Math.round(Math.sqrt(bytes / 0.3 / Math.SQRT2));
  const canvas = createCanvas(width, Math.round(width * Math.SQRT2));
  const context = canvas.getContext('2d');
  const picture = context.createImageData(canvas.width, canvas.height);
  let seed = 1;
  for (let at = 0; at < picture.data.length; at += 4) {
    seed = (seed * 48271) % 0x7fffffff;
    picture.data.fill(200 + (seed % 55), at, at + 3);
    picture.data[at + 3] = 255;
  }
  context.putImageData(picture, 0, 0);
  return new Uint8Array(canvas.toBuffer('image/jpeg', 80));
}

/** The same picture with another remark in it: no two pages share their data. */
function named(jpeg: Uint8Array, index: number) {
  const remark = new Uint8Array([0xff, 0xfe, 0, 6, ...new Uint8Array(new Uint32Array([index]).buffer)]);
  return Buffer.concat([jpeg.subarray(0, 2), remark, jpeg.subarray(2)]);
}
