import { t } from '../i18n';
import { checksum } from '../pdf/joinPng';
import { bytesToNumber, latin1 } from '../pdf/strings';
import { unreadable } from './rasterImage';

/** The data of a PNG file by the names of its chunks. Fails with a sentence for one that is cut off or damaged. */
export function pngChunks(png: Uint8Array): ReadonlyMap<string, Uint8Array[]> {
  const chunks = new Map<string, Uint8Array[]>();
  for (let at = 8; at + 12 <= png.length; ) {
    const end = at + 8 + bytesToNumber(png, at, at + 4);
    const name = latin1(png.subarray(at + 4, at + 8));
    if (name === 'IEND') return chunks;
    // Viewers mind damage only in what they need: the names of that begin with a capital.
    const isSound = /^[a-z]/.test(name) || checksum(png.subarray(at + 4, end)) === bytesToNumber(png, end, end + 4);
    if (!isSound) break;
    const sameName = chunks.get(name) ?? [];
    sameName.push(png.subarray(at + 8, end));
    chunks.set(name, sameName);
    at = end + 4;
  }
  throw unreadable('PNG', t('données incomplètes'));
}
