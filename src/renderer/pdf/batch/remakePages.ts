/*
 * Replaces the pages of a finished PDF by pictures or by compact layers, one of two ways chosen by
 * `output`, and returns the new bytes with a note for the user. Both ways run inside
 * `inDrawingRoom` and report their steps through `progressWatch`.
 */
import { t } from '../../i18n';
import { inExportWorker } from '../exporting/inExportWorker';
import { convertToMrc } from '../mrc/convertToMrc';
import type { FileWatch } from './fileInWork';
import { inDrawingRoom } from './inDrawingRoom';
import { progressWatch } from './progressWatch';

interface Remade {
  bytes: Uint8Array;
  note: string;
}

/** The pages of a finished PDF anew: as their pictures, or scans in compact layers. The bytes are used up. */
export const remakePages = (pdf: Uint8Array, output: 'pdfimage' | 'mrc', watch: FileWatch): Promise<Remade> =>
  inDrawingRoom(watch.signal, () => (output === 'mrc' ? asLayers(pdf, watch) : asPictures(pdf, watch)));

async function asPictures(pdf: Uint8Array, watch: FileWatch) {
  watch.onStep(t('Pages en image…'));
  const drawing = progressWatch(watch, (done, total) => t('Pages en image : {done}/{total}…', { done, total }));
  return { ...(await inExportWorker('picturePdf', pdf, drawing)), note: t('PDF image') };
}

async function asLayers(pdf: Uint8Array, watch: FileWatch) {
  watch.onStep(t('PDF MRC…'));
  const { signal, onProgress } = progressWatch(watch, (x, length) => t('PDF MRC : page {x}/{length}…', { x, length }));
  // `convertToMrc` is handed no signal, so a stop reaches it as an exception thrown from this
  // progress callback.
  const copy = await convertToMrc(pdf, undefined, (done, total) => {
    signal.throwIfAborted();
    onProgress(done, total);
  });
  // With a sum of 0 the note goes without a count.
  const kept = copy.kept + copy.compact + copy.undrawn;
  return {
    bytes: copy.bytes,
    note: kept ? t('PDF MRC ({kept} page(s) gardée(s) telle(s) quelle(s))', { kept }) : t('PDF MRC'),
  };
}
