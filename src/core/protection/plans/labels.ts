import { french, t } from '../../i18n';
import {
  deniedRights,
  type Permissions,
  permissionBits,
  permissionsOf,
  rightsFromBits,
} from '../../pdf/encryption/permissions';
import type { Algorithm } from '../security';

/** The main rights, in French and in the order of every list. */
export const PERMISSION_LABELS = {
  printing: french('Impression'),
  copying: french('Copie du texte et des images'),
  modifying: french('Modification du document'),
  annotating: french('Ajout de commentaires'),
  fillingForms: french('Remplissage des formulaires (et signature des champs)'),
} as const satisfies Partial<Record<keyof Permissions, string>>;

/** In French. */
export const ALGORITHM_LABELS: Readonly<Record<Algorithm, string>> = {
  'AES-256': french('AES 256 bits (recommandé)'),
  'AES-128': french('AES 128 bits (lecteurs PDF anciens)'),
  'RC4-128': french('RC4 128 bits (très anciens lecteurs — faible)'),
  'RC4-40': french('RC4 40 bits (tout premiers lecteurs — très faible)'),
};

/** As "AES 256 bits", in every language. */
export const shortAlgorithm = (algorithm: Algorithm = 'AES-256') => ALGORITHM_LABELS[algorithm].replace(/ \(.*/, '');

export const isWeakAlgorithm = (algorithm: Algorithm) => algorithm.startsWith('RC4');

/** What readers go by. The first encryption knows four rights only, which the others follow. */
export const permissionsInForce = (permissions: Permissions, algorithm?: Algorithm) =>
  algorithm === 'RC4-40' ? permissionsOf(rightsFromBits(permissionBits(permissions), 2)) : permissions;

export const printsLow = ({ printing, highResolution }: Permissions) => printing && highResolution === false;

interface SummarizedProtection {
  openPassword: boolean;
  restrict: boolean;
  permissions: Permissions;
  algorithm?: Algorithm;
}

/** What a protection by password asks for and denies, in a few lines. */
export function protectionSummary({ openPassword, restrict, permissions, algorithm }: SummarizedProtection): string[] {
  const inForce = permissionsInForce(permissions, algorithm);
  const denied = restrict ? deniedRights(inForce).join(', ') : '';
  const weak = algorithm && isWeakAlgorithm(algorithm) ? t(' — faible, à réserver aux lecteurs très anciens') : '';
  return [
    openPassword ? t('Ouverture : mot de passe exigé.') : t('Ouverture : sans mot de passe.'),
    denied
      ? t('Interdit sans le mot de passe propriétaire : {join}.', { join: denied })
      : t('Droits : tout est permis.'),
    restrict && printsLow(inForce) && t('Impression en basse résolution seulement (150 ppp).'),
    `${t('Chiffrement : ')}${shortAlgorithm(algorithm)}${weak}.`,
  ].filter(line => line !== false);
}
