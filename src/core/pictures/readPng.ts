import { t } from '../i18n';
import { PngEmbedder } from '../pdf/pdflib';
import { bytesToNumber, standsAt } from '../pdf/strings';
import { withoutInterlace } from './withoutInterlace';

/** Each pixel takes ten bytes of memory for a while. */
const MOST_PIXELS = 64e6;
/** Compressed data never unfolds to more. */
const LARGEST_RATIO = 1032;

/** The pixels of a PNG file. Fails with a sentence for the user. */
export async function readPng(bytes: Uint8Array): Promise<PngEmbedder> {
  const [width, height] = [bytesToNumber(bytes, 16, 20), bytesToNumber(bytes, 20, 24)];
  try {
    if (!standsAt(bytes, '\x89PNG', 0)) throw new Error('no PNG');
    // The library would first reserve the memory for it.
    if (width * height > 8 * LARGEST_RATIO * bytes.length) throw new Error('more pixels than data');
    // The library mixes up the rows of some interlaced files.
    if (width * height <= MOST_PIXELS) return await PngEmbedder.for(withoutInterlace(bytes));
  } catch (cause) {
    throw new Error(t('Cette image n’est pas lisible (PNG ou JPEG attendu).'), { cause });
  }
  throw new Error(t('Cette image est trop grande : {width} × {height} pixels.', { width, height }));
}
