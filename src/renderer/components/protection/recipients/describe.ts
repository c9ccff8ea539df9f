/*
 * Turns recipients, permissions and scopes into the words that the recipients' components show,
 * and answers whether permissions restrict anything. The functions keep no state; missing names,
 * issuers and dates get a substitute, so a sentence has no gap.
 */
import type { CertificateRecipient } from '../../../../core/pdf/encryption/certificateProtection';
import {
  isRestricted,
  type Permissions,
  permissionBits,
  rightsFromBits,
} from '../../../../core/pdf/encryption/permissions';
import { PERMISSION_LABELS } from '../../../../core/protection/plans/labels';
import type { Scope } from '../../../../core/protection/security';
import { t } from '../../../i18n';
import { shownDate } from '../../kit/shownDate';

export const SCOPE_LABELS: Readonly<Record<Scope, string>> = {
  all: t('Tout le document'),
  allButMetadata: t('Tout sauf les métadonnées (titre, auteur, mots-clés lisibles par les moteurs de recherche)'),
  attachments: t('Seulement les pièces jointes (le document s’ouvre pour tous)'),
};

/** The main rights that are granted. */
export function rightsText(permissions: Permissions): string {
  // Object.keys returns plain strings, hence the cast. The order of the labels is the order in the
  // sentence.
  const rights = Object.keys(PERMISSION_LABELS) as (keyof typeof PERMISSION_LABELS)[];
  const granted = rights.filter(right => permissions[right]).map(right => t(PERMISSION_LABELS[right]));
  // Without any granted right the join is empty, and the text says that reading is all there is.
  return granted.join(', ') || t('aucun droit en plus de la lecture');
}

/**
 * Goes to bits and back before the test, so the answer rests on the rights that the bits can
 * express.
 */
export const restricts = (permissions: Permissions) => isRestricted(rightsFromBits(permissionBits(permissions)));

/** By rights of his own, as whoever adds his own certificate. */
export const hasAllRights = ({ permissions }: CertificateRecipient) => !!permissions && !restricts(permissions);

export const nameOf = ({ name }: Pick<CertificateRecipient, 'name'>) => name || t('Sans nom');

/** Tells the certificates of one person apart. */
export const issuedText = ({ issuer, validTo }: CertificateRecipient) =>
  t('— émis par {issuer}, valide jusqu’au {day}', {
    issuer: issuer || '?',
    day: shownDate(validTo, 'day') ?? '?',
  });

/** What his certificate lacks, as a few words beside his name. Empty for many. */
export function shortcomingsOf({ validTo, signsOnly }: CertificateRecipient): string {
  // A date that can't be parsed gives NaN, which is never less than now: such a certificate isn't
  // called expired.
  const hasExpired = new Date(validTo).getTime() < Date.now();
  return [
    signsOnly && t('pour signer seulement'),
    hasExpired && t('expiré depuis le {day}', { day: shownDate(validTo, 'day') ?? '?' }),
  ]
    .filter(Boolean)
    .join(', ');
}
