import { certificateFileName } from '../../core/signing/certificateFileName';
import { t } from '../i18n';
import { sendFiles } from '../mail/sendFiles';

/** Without a mail program it shows the file, which the user attaches himself. `ofContact` says that it is someone else's. */
export function mailCertificate(name: string, der: Uint8Array, ofContact: boolean) {
  const file = certificateFileName(name, t('Certificat'));
  const subject = ofContact
    ? t('Certificat public de {name} : à ajouter à vos identités approuvées', { name: file.replace(/\.cer$/, '') })
    : t('Mon certificat public : à ajouter à vos identités approuvées');
  return sendFiles([{ name: file, bytes: der }], subject);
}
