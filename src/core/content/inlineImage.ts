// An inline image doesn't say how long its data is: its two keywords are searched (ISO 32000-1, 8.9.7).
import { isWhite } from '../pdf/file/byteClasses';

const [D, E, I, Q, OPEN, PERCENT] = Array.from('DEIQ(%', letter => letter.charCodeAt(0));

/** How many bytes after an "EI" must look like operations. */
const LOOK_AHEAD = 10;

const whiteAt = (data: Uint8Array, at: number) => at >= data.length || isWhite(data[at] ?? -1);

/** Where the data begins of the image whose "BI" ends at `from`. */
export function findInlineImageData(data: Uint8Array, from: number): number {
  for (let at = from; at + 1 < data.length; at++) {
    if (data[at] === I && data[at + 1] === D && whiteAt(data, at - 1) && whiteAt(data, at + 2)) {
      return Math.min(at + 3, data.length);
    }
  }
  return data.length;
}

/**
 * Just after the "EI" of the image whose data begins at `from`. Pixels may spell that word too, and some writers put no
 * space before the real one: what follows tells them apart. A mistake here would hide the text after the image.
 */
export function findInlineImageEnd(data: Uint8Array, from: number): number {
  for (let at = from; at + 1 < data.length; at++) {
    if (data[at] !== E || data[at + 1] !== I || !whiteAt(data, at + 2)) continue;
    const restores = data[at + 3] === Q && whiteAt(data, at + 4);
    if ((whiteAt(data, at - 1) || restores) && looksLikeOperations(data, at + 3)) return at + 2;
  }
  return data.length;
}

function looksLikeOperations(data: Uint8Array, from: number) {
  const ahead = data.subarray(from, from + LOOK_AHEAD);
  for (const [at, byte] of ahead.entries()) {
    // Strings and comments may hold any byte.
    if (byte === OPEN || byte === PERCENT) return true;
    const blackPixels = byte === 0 && ahead[at + 1] === 0;
    if (byte > 126 || (byte < 32 && !isWhite(byte)) || blackPixels) return false;
  }
  return true;
}
