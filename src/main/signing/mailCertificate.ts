import { writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { certificateFileName } from '../../core/signing/certificateFileName';
import { lentFolder } from '../files/lentFolders';
import { t } from '../i18n';
import { mailPdf } from '../mail/mailPdf';
import { selectInFolder } from '../system/openWithSystem';

/** Without a mail program it shows the file, which the user attaches himself. `ofContact` says that it is someone else's. */
export async function mailCertificate(name: string, der: Uint8Array, ofContact: boolean) {
  const file = certificateFileName(name, t('Certificat'));
  const path = join(await lentFolder('mails'), file);
  await writeFile(path, der);
  const subject = ofContact
    ? t('Certificat public de {name} : à ajouter à vos identités approuvées', { name: file.replace(/\.cer$/, '') })
    : t('Mon certificat public : à ajouter à vos identités approuvées');
  const result = await mailPdf(path, subject);
  if (result === 'unavailable') await selectInFolder(path);
  return result;
}
