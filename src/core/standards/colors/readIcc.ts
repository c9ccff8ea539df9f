import { t } from '../../i18n';
import { bytesToNumber, latin1, utf16 } from '../../pdf/strings';

export type ProfileSpace = 'RGB' | 'CMYK' | 'GRAY';

export interface IccProfileInfo {
  space: ProfileSpace;
  /** How many values make a colour. */
  components: number;
  /** Of a screen, or of a printer. */
  deviceClass: 'mntr' | 'prtr';
  description: string;
}

const COMPONENTS = new Map([
  ['RGB', 3],
  ['CMYK', 4],
  ['GRAY', 1],
]);
const MAX_TAGS = 200;

/** Throws, for the user, when the file can't tell what a document's colours are. */
export function readIcc(bytes: Uint8Array): IccProfileInfo {
  const wordAt = (at: number) => latin1(bytes.subarray(at, at + 4));
  if (bytes.length < 132 || wordAt(36) !== 'acsp') {
    throw new Error(t('Ce fichier n’est pas un profil de couleur ICC.'));
  }
  const space = wordAt(16).trim();
  const components = COMPONENTS.get(space);
  if (!components) {
    const message = t('Profil de couleur {space} non pris en charge : un profil RVB, CMJN ou gris est attendu.', {
      space,
    });
    throw new Error(message);
  }
  const deviceClass = wordAt(12);
  if (deviceClass !== 'mntr' && deviceClass !== 'prtr') {
    throw new Error(t('Ce profil n’est ni un profil d’écran ni un profil d’impression.'));
  }
  const description = descriptionOf(bytes) || t('Profil ICC');
  return { space: space as ProfileSpace, components, deviceClass, description };
}

/** The text under a tag; empty when there is none. */
export function descriptionOf(bytes: Uint8Array, tag = 'desc'): string {
  const numberAt = (at: number) => bytesToNumber(bytes, at, at + 4);
  const count = Math.min(numberAt(128), MAX_TAGS);
  for (let entry = 132; entry < 132 + 12 * count && entry + 12 <= bytes.length; entry += 12) {
    if (latin1(bytes.subarray(entry, entry + 4)) !== tag) continue;
    const at = numberAt(entry + 4);
    if (at + 12 > bytes.length) return '';
    const type = latin1(bytes.subarray(at, at + 4));
    if (type === 'desc') return upToNul(latin1(bytes.subarray(at + 12, at + 12 + Math.min(numberAt(at + 8), 1000))));
    // In several languages. The first is the one in which it was written.
    if (type === 'mluc' && at + 28 <= bytes.length) {
      const start = at + numberAt(at + 24);
      const units = Math.min(numberAt(at + 20), 2000, bytes.length - start) >> 1;
      return upToNul(utf16(bytes.subarray(start, start + 2 * Math.max(units, 0))));
    }
  }
  return '';
}

const upToNul = (text: string) => (text.split('\0', 1)[0] ?? '').trim();
