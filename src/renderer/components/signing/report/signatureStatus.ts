import { isConfirmed, type SignatureReport, type SignatureStatus } from '../../../../core/signing/report';
import { locale, t } from '../../../i18n';

export const STATUS: Readonly<Record<SignatureStatus, string>> = {
  valid: t('Valide, document intact'),
  modified: t('Valide, document modifié depuis'),
  altered: t('Ne vaut plus pour ce document'),
  invalid: t('Non valide'),
  unknown: t('Non vérifiable'),
};

/**
 * Whether a good signature may be somebody else's: anybody can make one in any name. A green sign would deceive all who don't
 * read on.
 */
export const isDoubtful = ({ status, certificate }: Pick<SignatureReport, 'status' | 'certificate'>) =>
  (status === 'valid' || status === 'modified') && !!certificate && !isConfirmed(certificate);

/** Within a sentence. */
export const signatureStatusLabel = (status: SignatureStatus) => {
  const [first = '', ...rest] = STATUS[status];
  return first.toLocaleLowerCase(locale) + rest.join('');
};
