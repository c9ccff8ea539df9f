import { mkdir } from 'node:fs/promises';
import { basename, dirname, join } from 'node:path';
import { FAILED_FOLDER, PROCESSED_FOLDER } from '../../core/watchFolder/watchCandidate';
import { fileFacts } from '../files/fileFacts';
import { moveWithin } from '../files/moveWithin';
import { checkFile } from '../files/openOutside';
import { linkOnWay } from '../files/openWithin';
import { t } from '../i18n';
import { writeErrorMessage } from '../saving/documentWrite';
import { codeOf, type WriteError, writeError } from '../saving/writeError';
import { fillFreeName } from './freeNames';
import { writeMessage } from './writeNewFile';

const MOST_NAMES = 999;

const processedPath = (path: string) => join(dirname(path), PROCESSED_FOLDER, basename(path));

/**
 * Moves a file into the subfolder "Traités" of its folder, or to the path `wanted` there, under a free name. Returns its
 * new path. Others may write into the folder `shared` around it: a link there could lead the file anywhere.
 */
export async function moveToProcessed(
  path: string,
  shared = dirname(path),
  wanted = processedPath(path),
): Promise<string> {
  await checkFile(path);
  const folder = dirname(wanted);
  const folders = basename(folder) === FAILED_FOLDER ? [dirname(folder), folder] : [folder];
  for (const folder of folders) {
    if (!(await fileFacts(folder))) continue;
    throw new Error(t('« {name} » y est un fichier, et non un dossier : renommez-le', { name: basename(folder) }));
  }
  const link = await linkOnWay(shared, folder);
  if (link) {
    const name = basename(link);
    throw new Error(t('« {name} » y est un lien, et non un dossier : remplacez-le par un dossier', { name }));
  }
  try {
    // Asked to make those above it too, a disk that is read only says that they are missing.
    for (const folder of folders) {
      await mkdir(folder).catch(error => {
        if (codeOf(error) !== 'EEXIST') throw error;
      });
    }
    const moved = await fillFreeName(wanted, free => moveWithin(shared, path, free), MOST_NAMES);
    if (moved) return moved;
  } catch (cause) {
    throw moveMessage(writeError(cause, path, { stage: 'replace' }), path);
  }
  throw new Error(t('trop de fichiers du même nom dans « Traités »'));
}

/** The usual sentences advise to save elsewhere. */
const moveMessage = (error: WriteError, path: string) =>
  error.reason === 'rights' || error.reason === 'diskFull'
    ? writeMessage(error, dirname(path), basename(path))
    : new Error(writeErrorMessage(error, path), { cause: error });
