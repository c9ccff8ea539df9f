import { t } from '../../i18n';
import { checkSize, emptyImage, type RasterImage, unreadable } from '../../pictures/rasterImage';

const FORMAT = 'WBMP';

/** A bitmap of the first mobile phones. Fails with a sentence for the user. */
export function decodeWbmp(bytes: Uint8Array): RasterImage {
  let at = 0;
  /** Seven bits of each byte; the highest says that another follows. */
  function readNumber() {
    for (let value = 0; at < bytes.length; ) {
      const byte = bytes[at++] as number;
      value = value * 128 + (byte & 127);
      if (byte < 128) return value;
    }
    throw unreadable(FORMAT, t('en-tête incomplet'));
  }

  if (readNumber() !== 0) throw unreadable(FORMAT, t('type non pris en charge'));
  at++;
  const [width, height] = [readNumber(), readNumber()];
  checkSize(FORMAT, width, height);
  const rowBytes = Math.ceil(width / 8);
  if (at + rowBytes * height > bytes.length) throw unreadable(FORMAT, t('données incomplètes'));

  const image = emptyImage(width, height);
  const { pixels } = image;
  for (let y = 0, to = 0; y < height; y++, at += rowBytes) {
    for (let x = 0; x < width; x++, to += 4) {
      const value = ((bytes[at + (x >> 3)] as number) >> (7 - (x & 7))) & 1 ? 255 : 0;
      for (let part = to; part < to + 3; part++) pixels[part] = value;
      pixels[to + 3] = 255;
    }
  }
  return image;
}
