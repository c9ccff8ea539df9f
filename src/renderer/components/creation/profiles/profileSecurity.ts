import type { ProfileSecurity } from '../../../../core/creationProfiles/profile';
import { ALL_PERMISSIONS } from '../../../../core/protection/permissions';
import type { DocumentSecurity } from '../../../../core/protection/security';
import { t } from '../../../i18n';

/** Gives the form in which a password may be kept; nothing where the system has none. */
export type ProtectSecret = (password: string) => Promise<string | null>;

/** As a profile keeps it. Fails with a sentence where its passwords can't be protected. */
export async function storedSecurity(
  { algorithm = 'AES-256', permissions, scope, userPassword, ownerPassword }: DocumentSecurity,
  protect: ProtectSecret,
): Promise<ProfileSecurity> {
  const hide = async (password: string) => {
    const hidden = password && (await protect(password));
    if (hidden !== null) return hidden;
    throw new Error(
      t('Le chiffrement de Windows n’est pas disponible : la protection ne peut pas être enregistrée dans le profil.'),
    );
  };
  return {
    ...{ algorithm, permissions, ...(scope && scope !== 'all' && { scope }) },
    userPasswordEnc: await hide(userPassword),
    ownerPasswordEnc: await hide(ownerPassword),
  };
}

/** For the dialog, in which the passwords are typed again. */
export const editedSecurity = ({ algorithm, permissions, scope = 'all' }: ProfileSecurity): DocumentSecurity => ({
  ...{ userPassword: '', ownerPassword: '', algorithm, scope },
  permissions: permissions ?? ALL_PERMISSIONS,
});

export const securitySummary = ({ userPasswordEnc, ownerPasswordEnc, algorithm }: ProfileSecurity) =>
  [userPasswordEnc && t('mot de passe d’ouverture'), ownerPasswordEnc && t('droits restreints'), algorithm]
    .filter(Boolean)
    .join(', ');
