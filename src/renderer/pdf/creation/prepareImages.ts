import type { PreparedImage } from '../../../core/creation/preparedImage';
import { t } from '../../../core/i18n';
import type { ImageKind } from '../../../core/images/imageKind';
import { isPhotoWebp } from '../../../core/images/isPhotoWebp';
import { standsAt } from '../../../core/pdf/strings';
import { jpegHeader } from '../../../core/pictures/jpegHeader';
import { drawPicture, drawPixels, encodeCanvas } from '../pictures/canvas';
import { decodeImage } from './decodeImage';

/** The pictures of a file in their order, each made when it is asked for. Fails with a sentence for the user. */
export async function* prepareImages(bytes: Uint8Array, kind: ImageKind | undefined): AsyncGenerator<PreparedImage> {
  if (kind === 'tiff') {
    let count = 0;
    for await (const page of (await import('./tiffPages')).packedTiffPages(bytes)) {
      yield page;
      count++;
    }
    if (!count) throw new Error(t('TIFF sans image'));
  } else if (kind === 'png' || (kind === 'jpx' && hasColors(bytes)) || (kind === 'jpg' && jpegHeader(bytes))) {
    yield { format: kind, bytes };
  } else if (kind === 'pcd') {
    yield await photograph(drawPixels(await decodeImage(bytes, kind)));
  } else if (kind === 'webp' && isPhotoWebp(bytes)) {
    yield await photograph(await drawPicture(bytes));
  } else {
    const { width, height, pixels } = await decodeImage(bytes, kind);
    yield { format: 'rgba', width, height, bytes: pixels };
  }
}

/** Without further losses it would take ten times as much space and time. */
const photograph = async (canvas: OffscreenCanvas): Promise<PreparedImage> => ({
  format: 'jpg',
  bytes: await encodeCanvas(canvas, 'image/jpeg'),
});

/** Of a JPEG 2000 file. Its bare codestream doesn't tell what its samples are, and PDF readers don't guess it. */
const hasColors = (bytes: Uint8Array) => standsAt(bytes, 'jP', 4);
