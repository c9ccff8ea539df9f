import { passwordBytes, usedAlgorithm } from '../../../core/pdf/encryption/passwordBytes';
import { ALL_PERMISSIONS, type Permissions } from '../../../core/pdf/encryption/permissions';
import type { ProtectionPlan } from '../../../core/protection/plans/plan';
import {
  type Algorithm,
  type DocumentSecurity,
  isProtected,
  keptInForce,
  type Scope,
} from '../../../core/protection/security';
import { compact } from '../../../shared/compact';
import { t } from '../../i18n';

/** What stands in the dialog. */
export interface ProtectionForm {
  open: string;
  openAgain: string;
  restrict: boolean;
  owner: string;
  ownerAgain: string;
  permissions: Permissions;
  algorithm: Algorithm;
  scope: Scope;
}

const USUAL_PERMISSIONS: Permissions = { ...ALL_PERMISSIONS, modifying: false };

export const withPlan = (form: ProtectionForm, { restrict, permissions, algorithm }: ProtectionPlan) => ({
  ...form,
  restrict,
  permissions,
  algorithm,
});

export function startingForm(value: DocumentSecurity | null, plan: ProtectionPlan | undefined): ProtectionForm {
  const open = value && !lacksOpenPassword(value) ? value.userPassword : '';
  const owner = value?.ownerPassword ?? '';
  const form = {
    open,
    openAgain: open,
    restrict: !!owner || Object.values(value?.permissions ?? {}).includes(false),
    owner,
    ownerAgain: owner,
    permissions: value?.permissions ?? USUAL_PERMISSIONS,
    algorithm: value?.algorithm ?? 'AES-256',
    scope: value?.scope ?? 'all',
  };
  return plan ? withPlan(form, plan) : form;
}

/** The file opens with a password that nobody has typed here. */
export const lacksOpenPassword = (value: DocumentSecurity | null) => !!value && keptInForce(value)?.unknown === 'open';

/** Without a change it is the protection that the file came with, and keeps the passwords that nobody knows here. */
export const securityOf = (form: ProtectionForm, value: DocumentSecurity | null): DocumentSecurity =>
  compact({
    userPassword: form.open || !value || !lacksOpenPassword(value) ? form.open : value.userPassword,
    ownerPassword: form.restrict ? form.owner : '',
    permissions: form.restrict ? form.permissions : ALL_PERMISSIONS,
    algorithm: usedAlgorithm(form),
    scope: form.scope === 'all' ? undefined : form.scope,
    kept: value?.kept,
  });

/** Who opened the file with its owner's password will no longer do so. */
export const losesOwnerPassword = (form: ProtectionForm, value: DocumentSecurity | null) =>
  !!value &&
  keptInForce(value)?.unknown === 'owner' &&
  !securityOf(form, value).ownerPassword &&
  !keptInForce(securityOf(form, value));

/** The protection that the user has set; fails with a sentence on what is missing. */
export function checkedSecurity(
  form: ProtectionForm,
  plan: ProtectionPlan | undefined,
  value: DocumentSecurity | null,
): DocumentSecurity {
  const { open, openAgain, restrict, owner, ownerAgain, scope } = form;
  const security = securityOf(form, value);
  if (open !== openAgain) throw new Error(t('Les deux mots de passe d’ouverture ne correspondent pas.'));
  if (plan?.openPassword && !security.userPassword)
    throw new Error(t('Le plan « {name} » exige un mot de passe d’ouverture.', { name: plan.name }));
  if (restrict && owner && owner !== ownerAgain)
    throw new Error(t('Les deux mots de passe propriétaire ne correspondent pas.'));
  if (keptInForce(security)) return security;

  const fault =
    (!open &&
      lacksOpenPassword(value) &&
      t(
        'Le mot de passe d’ouverture de ce fichier n’est pas connu ici : pour changer la protection, saisissez-le, ou un nouveau.',
      )) ||
    (!open &&
      scope === 'attachments' &&
      t('Saisissez un mot de passe d’ouverture : sans lui, n’importe qui ouvrirait les pièces jointes.')) ||
    (restrict && !owner && t('Un mot de passe propriétaire est nécessaire pour restreindre les droits.')) ||
    (restrict &&
      owner === open &&
      t('Le mot de passe propriétaire doit être différent du mot de passe d’ouverture.')) ||
    (!isProtected(security) && t('Saisissez un mot de passe d’ouverture ou restreignez des droits.'));
  if (fault) throw new Error(fault);

  const algorithm = usedAlgorithm(security);
  for (const password of [security.userPassword, security.ownerPassword]) passwordBytes(password, algorithm);
  return security;
}
