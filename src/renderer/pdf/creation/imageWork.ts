// What the worker makes of picture files.

import { type ImageSheet, imagesToPdf } from '../../../core/creation/imagesToPdf';
import { extensionOf } from '../../../core/document/canOpenAttachment';
import { t } from '../../../core/i18n';
import { applyImageEffect, type ImageEffect } from '../../../core/images/imageEffects';
import { imageKind } from '../../../core/images/imageKind';
import { drawPicture, drawPixels, encodeCanvas, pixelsOf } from '../pictures/canvas';
import { decodeImage } from './decodeImage';
import { type PdfPieces, type PictureFile, piecesAround, standIn } from './photographs';
import { prepareImages } from './prepareImages';
import { tiffPages } from './tiffPages';

const kindOf = (name: string, bytes: Uint8Array) => imageKind(bytes, extensionOf(name));

/** Takes the files one after the other. */
export async function imageFilesToPdf(
  known: readonly Uint8Array[],
  files: readonly PictureFile[],
  sheet: ImageSheet,
): Promise<PdfPieces> {
  // Keeps the very arrays that the pictures are made from, since piecesAround recognises them
  // among the parts by identity, not by content.
  const standIns: Uint8Array[] = [];
  // The file that the generator reached last, so that an error can name it.
  let current = '';
  async function* pictures() {
    for (const [index, file] of files.entries()) {
      current = file.name;
      // Has the full length of the file, though perhaps only its beginning is filled and the rest
      // is zeros.
      const bytes = standIn(known[index] ?? new Uint8Array(), file);
      standIns.push(bytes);
      yield* prepareImages(bytes, kindOf(current, bytes));
    }
  }
  // Also catches what prepareImages throws, as the generator runs while imagesToPdf reads from it.
  const parts = await imagesToPdf(pictures(), sheet).catch(cause => {
    throw new Error(t('« {name} » : {error}', { name: current, error: cause.message }), { cause });
  });
  // Must wait for imagesToPdf, because `standIns` fills up only as the pictures are read.
  return piecesAround(standIns, parts);
}

export async function imageToPng(bytes: Uint8Array, name: string, page: number): Promise<Uint8Array> {
  const kind = kindOf(name, bytes);
  if (kind !== 'tiff') return encodeCanvas(drawPixels(await decodeImage(bytes, kind)));
  // Returns with the first PNG that comes, which also closes the generator. The error below is
  // reached only if there is none.
  for await (const png of tiffPages(bytes, page)) return png;
  throw new Error(t('TIFF sans image'));
}

export async function withEffect(
  bytes: Uint8Array,
  effect: ImageEffect,
  type: 'image/png' | 'image/jpeg',
): Promise<Uint8Array> {
  const image = pixelsOf(await drawPicture(bytes));
  // Works on the pixels in place; the same image is then drawn and encoded.
  applyImageEffect(image.pixels, effect);
  return encodeCanvas(drawPixels(image), type);
}
