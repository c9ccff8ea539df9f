import { certificateFileName } from '../../../../core/signing/certificateFileName';
import { t } from '../../../i18n';
import type { Platform } from '../../../platform/platform';
import type { AppWindow } from '../../../window/appWindow';
import { saveMade } from '../../files/saving/writeMade';

interface PublicCertificate {
  name: string;
  der: Uint8Array;
}

/** Gives the path of the file; undefined when the user cancels. */
export const exportCertificate = async (app: AppWindow, { name, der }: PublicCertificate, otherwise: string) =>
  (await saveMade(app, der, certificateFileName(name, otherwise), {
    name: t('Certificat'),
    extensions: ['cer'],
  })) ?? undefined;

/** Gives what is to be said afterwards. */
export async function mailCertificate(
  { signing }: Platform,
  { name, der }: PublicCertificate,
  { ofContact, sent }: { ofContact: boolean; sent: string },
) {
  const result = await signing.mailCertificate(name, der, ofContact);
  if (result === 'sent') return sent;
  if (result === 'cancelled') return t('Envoi annulé.');
  return t('Aucune messagerie compatible : le fichier .cer est montré dans l’Explorateur, joignez-le à votre message.');
}
