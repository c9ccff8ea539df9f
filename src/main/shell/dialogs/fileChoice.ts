import { constants } from 'node:fs';
import { access, stat } from 'node:fs/promises';
import { homedir } from 'node:os';
import { basename, dirname, resolve } from 'node:path';
import type { FileFilter } from '../../../bridge/files';
import { withExtension } from '../../../shared/extensions';
import { deviceIn, isWindowsName } from '../../../shared/isWindowsName';
import { t } from '../../i18n';
import { folderTrouble } from './folderContents';

/** What people type: a name, a path from the folder shown or from the root, or one that starts with "~". */
export function typedPath(folder: string, typed: string) {
  const path = resolve(folder, typed.replace(/^~(?=$|[/\\])/, homedir));
  // Names end in neither on Windows, which drops them.
  return process.platform === 'win32' ? path.replace(/[. ]+$/, '') : path;
}

const kindOf = (path: string): Promise<'folder' | 'file' | null> =>
  stat(path).then(
    found => (found.isDirectory() ? 'folder' : 'file'),
    error => {
      if (error.code === 'ENOENT' || error.code === 'ENOTDIR') return null;
      throw folderTrouble(path, error);
    },
  );

/** The file or folder meant; the filter's extension may be left out. */
export async function findTyped(path: string, filter: FileFilter | undefined) {
  for (const candidate of [path, ...(filter?.extensions ?? []).map(extension => `${path}.${extension}`)]) {
    const kind = await kindOf(candidate);
    if (kind) return { path: candidate, kind };
  }
  throw folderTrouble(path, Object.assign(new Error(path), { code: 'ENOENT' }));
}

/** Where to save: a folder to look into instead, or a file with its extension that may exist already. */
export async function findTarget(path: string, filters: FileFilter[], chosen: FileFilter | undefined) {
  if ((await kindOf(path)) === 'folder') return { path, kind: 'folder' as const };
  const target = withExtension(path, filters, chosen);
  refuseWindowsName(target);
  const folder = dirname(target);
  if ((await kindOf(folder)) !== 'folder') {
    throw new Error(t('Le dossier « {name} » n’existe pas.', { name: basename(folder) || folder }));
  }
  await access(folder, constants.W_OK).catch(cause => {
    const sentence = t('Vous n’avez pas le droit d’enregistrer dans « {name} ».', { name: basename(folder) || folder });
    throw new Error(sentence, { cause });
  });
  const kind = await kindOf(target);
  if (kind === 'folder') throw new Error(t('Un dossier porte déjà le nom « {name} ».', { name: basename(target) }));
  return { path: target, kind };
}

/** For a new file or folder. */
export function refuseWindowsName(path: string) {
  if (process.platform !== 'win32') return;
  const name = basename(path);
  const device = deviceIn(name);
  if (device) {
    throw new Error(t('Windows réserve le nom « {device} » à un appareil : choisissez-en un autre.', { device }));
  }
  if (!isWindowsName(name)) {
    throw new Error(t('« {name} » n’est pas un nom de fichier possible : évitez les signes < > : " | ? *', { name }));
  }
}
