import { copyFile, readFile } from 'node:fs/promises';
import { t } from '../../i18n';
import { writeDocument } from '../../saving/documentWrite';

/** The file as it was stays beside it, as ".ancien". Nothing is written unless the new one has been made. */
export async function changePfxPassword(location: string, makeNew: (file: Uint8Array) => Promise<Uint8Array>) {
  if (!/\.(pfx|p12)$/i.test(location)) throw new Error(t('Fichier de certificat (.pfx ou .p12) attendu.'));
  const made = await makeNew(await readFile(location));
  await copyFile(location, `${location}.ancien`);
  await writeDocument(location, [made]);
}
