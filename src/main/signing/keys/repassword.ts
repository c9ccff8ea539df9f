import { t } from '../../i18n';
import { readPfx } from './readPfx';
import { MIN_PASSWORD } from './selfSigned';
import { writePfx } from './writePfx';

/** A file with the same keys and certificates, under another password. */
export async function repasswordPfx(p12: Uint8Array, password: string, newPassword: string): Promise<Uint8Array> {
  if (newPassword.length < MIN_PASSWORD) throw new Error(t('Nouveau mot de passe : 6 caractères au moins.'));
  const content = await readPfx(p12, password).catch(cause => {
    throw new Error(t('Mot de passe actuel incorrect, ou fichier illisible.'), { cause });
  });
  if (!content.keys.length || !content.certificates.length)
    throw new Error(t('Ce fichier ne contient pas de clé et de certificat utilisables.'));
  return writePfx(content, newPassword);
}
