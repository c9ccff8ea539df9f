import { t } from '../../i18n';
import { latin1Bytes } from '../../pdf/strings';
import { cmykProfile, srgbProfile } from './ownProfiles';

/** As settings keep it. The file's own bytes are there too: it may be gone when it is needed. */
export type ColorProfileChoice = { kind: 'srgb' } | { kind: 'cmyk' } | { kind: 'file'; name: string; base64: string };

export function colorProfileBytes(choice: ColorProfileChoice): Uint8Array<ArrayBuffer> {
  if (choice.kind === 'file') return latin1Bytes(atob(choice.base64));
  return choice.kind === 'srgb' ? srgbProfile() : cmykProfile();
}

export function describeColorProfile(choice: ColorProfileChoice): string {
  if (choice.kind === 'file') return choice.name;
  return choice.kind === 'srgb' ? t('sRGB (écran)') : t('CMJN d’impression (Ostrel PDF)');
}
