/*
 * Turns the protection of a profile into what a dialog can edit, and into a short line of text.
 * The stored passwords aren't carried into the dialog.
 */
import type { ProfileSecurity } from '../../../../core/creationProfiles/profile';
import type { DocumentSecurity } from '../../../../core/protection/security';
import { t } from '../../../i18n';

/** For the dialog, in which the passwords are typed again. */
export const editedSecurity = ({ algorithm, permissions, scope = 'all' }: ProfileSecurity): DocumentSecurity => ({
  userPassword: '',
  ownerPassword: '',
  algorithm,
  permissions,
  scope,
});

/**
 * Absent parts are filtered out: an owner password alone gives “droits restreints” and the
 * algorithm, joined by a comma.
 */
export const securitySummary = ({ userPasswordEnc, ownerPasswordEnc, algorithm }: ProfileSecurity) =>
  [userPasswordEnc && t('mot de passe d’ouverture'), ownerPasswordEnc && t('droits restreints'), algorithm]
    .filter(Boolean)
    .join(', ');
