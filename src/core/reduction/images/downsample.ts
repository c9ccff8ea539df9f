import { inRoom } from '../../../shared/inRoom';
import type { PDFDocument } from '../../pdf/pdflib';
import type { ImageCodec } from '../../pictures/imageCodec';
import type { DownsampleOptions, DownsampleSettings } from '../reduction';
import { type ResampleCandidate, resampleCandidates } from './candidates';
import { imageDisplaySizes } from './displaySizes';
import { type ReducedImage, reduceImage } from './reduceImage';
import { replaceImage } from './replaceImage';

/** Lowers the resolution of the pictures that are finer than asked, where they become smaller. */
export async function downsample(
  doc: PDFDocument,
  options: DownsampleOptions,
  codec: ImageCodec,
  onProgress?: (done: number, total: number) => void,
): Promise<{ reduced: number; kept: number }> {
  const sizes = imageDisplaySizes(doc);
  const chosen = ({ dpi, above = 1.25 * dpi, packs, ...settings }: DownsampleSettings, isGray: boolean) =>
    resampleCandidates(doc, dpi, Math.max(1, above / dpi), sizes, packs)
      .filter(candidate => (candidate.components === 1) === isGray)
      .map(candidate => ({ candidate, settings: { dpi, ...settings } }));
  const { color = true, gray = options } = options;
  const all = [...(color ? chosen(options, false) : []), ...(gray ? chosen(gray, true) : [])];

  let done = 0;
  const results = await inRoom(
    all,
    ({ candidate }) => pixelsOf(candidate),
    async ({ candidate, settings }) => {
      onProgress?.(done, all.length);
      // A damaged image stays as it is.
      const result = await reduceImage(candidate, settings, codec).catch(() => undefined);
      done++;
      return result;
    },
  );

  let reduced = 0;
  for (const [index, { candidate }] of all.entries()) {
    const result = results[index];
    if (!result) continue;
    reduced++;
    put(doc, candidate, result);
  }
  return { reduced, kept: all.length - reduced };
}

/** Another image may have the same mask, at another size. */
function put(doc: PDFDocument, { ref, softMask }: ResampleCandidate, { image, softMask: mask }: ReducedImage) {
  if (!softMask || !mask) return replaceImage(doc, ref, image);
  const copy = doc.context.register(softMask.stream);
  replaceImage(doc, copy, mask);
  replaceImage(doc, ref, image, { SMask: copy });
}

/** JPEG files are decoded at about their target size, but for those of inks. */
const pixelsOf = ({ encoding, components, width, height, targetWidth, targetHeight }: ResampleCandidate) =>
  encoding === 'jpeg' && components !== 4 ? targetWidth * targetHeight : width * height;
