/*
 * Turns a file into pictures to look at: PDF pages are drawn as PNG by a drawer, a TIFF is made
 * into a PDF first, and any other file is yielded unchanged.
 */
import type { PlatformFile } from '../../../bridge/documents';
import { fileType } from '../../../core/creation/fileType';
import { t } from '../../i18n';
import { imageFilesToPdf } from '../creation/images';
import { copyOf } from '../opening/engine';
import { startDrawer } from '../printing/startDrawer';
import { handOver } from '../workers/handOver';

const MOST_PAGES = 50;
const WIDTH = 360;

/** The first pages of a PDF or a picture file, one after the other, as files that the browser shows. */
export async function* previewImages(file: PlatformFile): AsyncGenerator<Blob, void> {
  const type = fileType(file);
  const isTiff = type === 'tif' || type === 'tiff';
  // Ends after this single blob, before a drawer is started.
  if (type !== 'pdf' && !isTiff) return yield new Blob([file.bytes as Uint8Array<ArrayBuffer>]);
  const { call, end } = startDrawer(() => t('Rendu de page impossible'));
  try {
    const pdf = isTiff ? await imageFilesToPdf([file], 'image') : await copyOf(file.bytes);
    const pages = await call('open', await call('share', handOver(pdf)));
    // Of 80 pages, the first 50 are drawn. Each waits until the caller asks for the next blob.
    for (let index = 0; index < Math.min(pages, MOST_PAGES); index++) {
      const { blob } = await call('draw', index, { width: WIDTH, type: 'image/png' });
      yield blob;
    }
  } finally {
    // Also runs when the caller stops early or a page fails.
    end();
  }
}
