/*
 * Puts what a certificate lacks in brackets, or renders nothing when shortcomingsOf gives an empty
 * string; the longer explanation on hover is for certificates that only sign.
 */
import type { CertificateRecipient } from '../../../../core/pdf/encryption/certificateProtection';
import { t } from '../../../i18n';
import { shortcomingsOf } from './describe';

/** Stands beside a name. */
export function Shortcomings({ recipient }: { recipient: CertificateRecipient }) {
  const words = shortcomingsOf(recipient);
  const title = recipient.signsOnly
    ? t('Avec un certificat fait pour signer, une carte n’ouvre souvent pas de document.')
    : undefined;
  return (
    words && (
      <span className="trouble" title={title}>
        {` (${words})`}
      </span>
    )
  );
}
