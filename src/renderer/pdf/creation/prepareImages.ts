import type { PreparedImage } from '../../../core/creation/preparedImage';
import { t } from '../../../core/i18n';
import type { ImageKind } from '../../../core/images/imageKind';
import { standsAt } from '../../../core/pdf/strings';
import { jpegHeader } from '../../../core/pictures/jpegHeader';
import { drawPixels, encodeCanvas } from '../canvas';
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
  } else {
    const image = await decodeImage(bytes, kind);
    // These photographs would take many times as much without any loss.
    if (kind === 'pcd') yield { format: 'jpg', bytes: await encodeCanvas(drawPixels(image), 'image/jpeg') };
    else yield { format: 'rgba', bytes: image.pixels, width: image.width, height: image.height };
  }
}

/** Of a JPEG 2000 file. Its bare codestream doesn't tell what its samples are, and PDF readers don't guess it. */
const hasColors = (bytes: Uint8Array) => standsAt(bytes, 'jP', 4);
