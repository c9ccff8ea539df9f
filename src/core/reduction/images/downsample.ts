import type { PDFDocument } from '../../pdf/pdflib';
import type { ImageCodec } from '../../pictures/imageCodec';
import type { DownsampleOptions, DownsampleSettings } from '../reduction';
import { type ResampleCandidate, resampleCandidates } from './candidates';
import { imageDisplaySizes } from './displaySizes';
import { type ReducedImage, reduceImage } from './reduceImage';
import { putImage } from './replaceImage';

/** Lowers the resolution of the pictures that are finer than asked, where they become smaller. */
export async function downsample(
  doc: PDFDocument,
  options: DownsampleOptions,
  codec: ImageCodec,
  onProgress?: (done: number, total: number) => void,
): Promise<{ reduced: number; kept: number }> {
  const sizes = imageDisplaySizes(doc);
  const chosen = ({ dpi, above = 1.25 * dpi, ...settings }: DownsampleSettings, components: 1 | 3) =>
    resampleCandidates(doc, dpi, Math.max(1, above / dpi), sizes)
      .filter(candidate => candidate.components === components)
      .map(candidate => ({ candidate, settings: { dpi, ...settings } }));
  const { color = true, gray = options } = options;
  const all = [...(color ? chosen(options, 3) : []), ...(gray ? chosen(gray, 1) : [])];

  let done = 0;
  const results = await inRoom(
    all,
    ({ candidate }) => pixelsOf(candidate),
    async ({ candidate, settings }) => {
      onProgress?.(done, all.length);
      // One that is damaged stays as it is.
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
  if (!softMask || !mask) return putImage(doc, ref, image);
  const copy = doc.context.register(softMask.stream);
  putImage(doc, copy, mask);
  putImage(doc, ref, image, { SMask: copy });
}

/** JPEG files are decoded at about their target size. */
const pixelsOf = ({ encoding, width, height, targetWidth, targetHeight }: ResampleCandidate) =>
  encoding === 'jpeg' ? targetWidth * targetHeight : width * height;

const MOST_AT_ONCE = 8;
const MOST_PIXELS = 50_000_000;

/** Works on several at once, as far as memory goes: each takes so many pixels. */
async function inRoom<Item, Result>(
  items: readonly Item[],
  pixelsOf: (item: Item) => number,
  work: (item: Item) => Promise<Result>,
): Promise<Result[]> {
  const running = new Set<Promise<Result>>();
  const all: Promise<Result>[] = [];
  let taken = 0;
  for (const item of items) {
    const pixels = pixelsOf(item);
    while (running.size === MOST_AT_ONCE || (running.size && taken + pixels > MOST_PIXELS)) await Promise.race(running);
    taken += pixels;
    const result = work(item).finally(() => {
      taken -= pixels;
      running.delete(result);
    });
    running.add(result);
    all.push(result);
  }
  return Promise.all(all);
}
