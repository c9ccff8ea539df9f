import type { CertificateRecipient } from '../../../../core/pdf/encryption/certificateProtection';
import { t } from '../../../i18n';
import { askConfirm } from '../../kit/dialogs/prompts';
import { nameOf } from './describe';

/** Most certificates that come from signatures are made for nothing else. True when the user wants them all the same. */
export async function confirmSigners(recipients: readonly CertificateRecipient[]): Promise<boolean> {
  const signers = recipients.filter(({ signsOnly }) => signsOnly);
  if (!signers.length) return true;
  return askConfirm({
    title: t('Certificats faits pour signer'),
    message: t(
      '{names}\n\nCes certificats sont faits pour signer. S’ils sont sur une carte, ces personnes ne pourront sans doute pas ouvrir le document. Demandez-leur plutôt leur certificat de chiffrement.',
      { names: signers.map(nameOf).join(', ') },
    ),
    confirm: t('Chiffrer quand même'),
    cancel: t('Revoir les destinataires'),
  });
}
