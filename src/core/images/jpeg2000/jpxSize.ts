import type { Size } from '../../geometry/geometry';
import { t } from '../../i18n';
import { bytesToNumber, findWord } from '../../pdf/strings';
import { unreadable } from '../../pictures/rasterImage';

const SIZE_BOX = 'ihdr';
/** The marker of a bare codestream that tells its size. */
const SIZE_MARKER = '\xff\x51';
/** Size and colours stand at the beginning. */
const SEARCHED = 4096;

/** The size of a JPEG 2000 file in pixels. Fails with a sentence for the user. */
export function jpxSize(bytes: Uint8Array): Size {
  const number = (at: number) => bytesToNumber(bytes, at, at + 4);
  const start = bytes.subarray(0, SEARCHED + SIZE_BOX.length);
  const [box, marker] = [findWord(start, SIZE_BOX), findWord(start, SIZE_MARKER)];
  let size = { width: 0, height: 0 };
  if (box >= 0 && box + 12 <= bytes.length) size = { width: number(box + 8), height: number(box + 4) };
  else if (marker >= 0 && marker + 22 <= bytes.length)
    size = {
      width: number(marker + 6) - number(marker + 14),
      height: number(marker + 10) - number(marker + 18),
    };
  if (size.width < 1 || size.height < 1) throw unreadable('JPEG 2000', t('taille introuvable'));
  return size;
}
