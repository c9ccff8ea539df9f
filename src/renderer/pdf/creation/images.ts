import type { PlatformFile } from '../../../bridge/documents';
import type { ImageSheet } from '../../../core/creation/imagesToPdf';
import type { ImageEffect } from '../../../core/images/imageEffects';
import { jpegHeader } from '../../../core/pictures/jpegHeader';
import type { PictureToEmbed } from '../pictures/imageFiles';
import { inCreationWorker } from './inCreationWorker';
import { neededBytes, putTogether } from './photographs';

export type { ImageSheet };
export type NamedFile = Pick<PlatformFile, 'name' | 'bytes'>;

/** Picture files as one PDF, with a page for each picture. Fails with a sentence that names the file. */
export async function imageFilesToPdf(
  files: readonly NamedFile[],
  sheet: ImageSheet = 'a4',
  signal?: AbortSignal,
): Promise<Uint8Array> {
  const contents = files.map(({ bytes }) => bytes);
  const facts = files.map(({ name, bytes }) => ({ name, size: bytes.length }));
  const pieces = await inCreationWorker(signal, 'imageFilesToPdf', contents.map(neededBytes), facts, sheet);
  return putTogether(pieces, contents, signal);
}

/** Of any picture file, upright; `page` counts those of a TIFF file. Fails with a sentence for the user. */
export const imageToPng = ({ name, bytes }: NamedFile, signal?: AbortSignal, page = 0): Promise<Uint8Array> =>
  inCreationWorker(signal, 'imageToPng', [bytes], name, page);

/** Of a picture that the browser reads, in the format that it has: as a PNG, a photograph would be many times larger. */
export const withEffect = async (
  { format, bytes }: Pick<PictureToEmbed, 'format' | 'bytes'>,
  effect: ImageEffect,
  signal?: AbortSignal,
): Promise<Pick<PictureToEmbed, 'format' | 'bytes'>> => ({
  format,
  bytes: await inCreationWorker(signal, 'withEffect', [bytes], effect, format === 'png' ? 'image/png' : 'image/jpeg'),
});

/**
 * The pages in a file that a scanner has written, as small as they go: drivers give dozens of megabytes. What comes out
 * can become a PDF; what can't fails with a sentence for the user.
 */
export const smallScans = ({ bytes }: NamedFile, signal?: AbortSignal): Promise<Uint8Array[]> =>
  jpegHeader(bytes) ? Promise.resolve([bytes]) : inCreationWorker(signal, 'smallScans', [bytes]);
