import type { SignatureStatus } from '../../../../core/signing/report';
import { locale, t } from '../../../i18n';

export const STATUS: Readonly<Record<SignatureStatus, string>> = {
  valid: t('Valide, document intact'),
  modified: t('Valide, document modifié depuis'),
  invalid: t('Non valide'),
  unknown: t('Non vérifiable'),
};

/** Within a sentence. */
export const signatureStatusLabel = (status: SignatureStatus) => {
  const [first = '', ...rest] = STATUS[status];
  return first.toLocaleLowerCase(locale) + rest.join('');
};
