import { latin1 } from '../pdf/strings';

/** Whether a WebP file is compressed as photographs are: with losses, and nowhere clear. */
export function isPhotoWebp(bytes: Uint8Array): boolean {
  const view = new DataView(bytes.buffer, bytes.byteOffset, bytes.length);
  for (let at = 12; at + 8 <= bytes.length; ) {
    const chunk = latin1(bytes.subarray(at, at + 4));
    if (chunk === 'VP8 ') return true;
    if (['VP8L', 'ALPH', 'ANIM'].includes(chunk)) return false;
    const size = view.getUint32(at + 4, true);
    at += 8 + size + (size % 2);
  }
  return false;
}
