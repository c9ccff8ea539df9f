import { copyFile, readFile } from 'node:fs/promises';
import { checkFile } from '../../files/openOutside';
import { t } from '../../i18n';
import { writeDocument, writeErrorMessage } from '../../saving/documentWrite';
import { writeError } from '../../saving/writeError';

/** The file as it was stays beside it, as ".ancien". Nothing is written unless the new one has been made. */
export async function changePfxPassword(location: string, makeNew: (file: Uint8Array) => Promise<Uint8Array>) {
  if (!/\.(pfx|p12)$/i.test(location)) throw new Error(t('Fichier de certificat (.pfx ou .p12) attendu.'));
  await checkFile(location);
  const made = await makeNew(await readFile(location));
  try {
    await copyFile(location, `${location}.ancien`);
    await writeDocument(location, [made]);
  } catch (cause) {
    throw new Error(writeErrorMessage(writeError(cause, location, { stage: 'write' }), location), { cause });
  }
}
