/*
 * Reads an ICC profile and either returns its components and description or throws a translated
 * message that can be shown as it is.
 */
import { t } from '../../i18n';
import type { PrintStandard } from '../../metadata/standard';
import { type IccProfileInfo, readIcc } from '../colors/readIcc';

/** Throws, for the user, when no copy of this standard can embed the profile. */
export function checkOutputProfile(
  bytes: Uint8Array,
  standard: PrintStandard,
): Pick<IccProfileInfo, 'components' | 'description'> {
  const { space, components, deviceClass, description } = readIcc(bytes);
  // The ICC class for output devices is prtr, so the profile of a screen or a scanner stops here.
  if (deviceClass !== 'prtr') {
    const message = t(
      'Ce profil n’est pas un profil d’impression : un profil de sortie PDF/X décrit une condition d’impression.',
    );
    throw new Error(message);
  }
  // Grey passes as well as CMYK, since only RGB is turned down.
  if (standard === 'X-1a' && space === 'RGB')
    throw new Error(t('PDF/X-1a imprime en CMJN : choisissez un profil d’impression CMJN ou gris.'));
  return { components, description };
}
