import { readdir, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { isPrivate, privateFolder } from '../files/privateFolder';
import { t } from '../i18n';

const usualFolder = () => join(tmpdir(), 'ostrel-pdf-mise-a-jour');
export const installerFolder = () =>
  privateFolder(usualFolder()).catch(cause => {
    throw notWritten(usualFolder(), cause);
  });

export const notWritten = (folder: string, cause: unknown) =>
  new Error(
    t(
      'Téléchargement impossible : le disque de « {folder} » est plein, ou refuse le fichier. Libérez de la place, puis réessayez.',
      { folder },
    ),
    { cause },
  );

/** The name of its file here. Only the program's own server is asked for one. */
export function installerName(url: string, server: string): string {
  const { origin, pathname } = new URL(url);
  if (origin !== server || !/\.exe$/i.test(pathname)) {
    throw new Error(t('Lien de mise à jour refusé : il ne mène pas au serveur du logiciel.'));
  }
  const name = decodeURIComponent(pathname.slice(pathname.lastIndexOf('/') + 1));
  return name.replace(/[^\w.-]/g, '-');
}

/** What former updates have left, whole or in part. */
export async function removeInstallers(except?: string) {
  const folder = usualFolder();
  if (!(await isPrivate(folder).catch(() => false))) return;
  for (const name of await readdir(folder)) {
    if (except && (name === except || name === `${except}.part`)) continue;
    // An installer that is still at work stays until the next time.
    await rm(join(folder, name), { force: true }).catch(() => {});
  }
}
