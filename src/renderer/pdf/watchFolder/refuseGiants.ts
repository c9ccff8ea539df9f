import type { FileOptions } from '../../../core/batch/options';
import { scanPrepActive } from '../../../core/batch/options';
import type { Size } from '../../../core/geometry/geometry';
import { t } from '../../i18n';
import { orderFromKept } from '../building/keptBuilders';
import type { ArrivedPdf } from './arrivedPdf';

/** A sheet of A0 in colours at 400 dpi has fewer. */
const MOST_PIXELS = 250_000_000;

const isDrawn = ({ output, ocr, scanPrep }: FileOptions) =>
  !!ocr || scanPrepActive(scanPrep) || !['pdf', 'txt'].includes(output);

/**
 * A picture of a few KB may unfold to more than there is memory. The engine leaves out the largest ones: the page would be
 * white, and nobody would look.
 */
export async function refuseGiants({ name, bytes }: ArrivedPdf, options: FileOptions, signal: AbortSignal) {
  if (!isDrawn(options)) return;
  const largest = await orderFromKept<Size | undefined>([[name, bytes]], { type: 'largestPicture' }, { signal });
  if (!largest || largest.width * largest.height <= MOST_PIXELS) return;
  const { width, height } = largest;
  throw new Error(t('une de ses images est trop grande : {width} × {height} pixels', { width, height }));
}
