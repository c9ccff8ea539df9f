import { mkdir } from 'node:fs/promises';
import { basename, dirname, join } from 'node:path';
import { checkFile } from '../files/openOutside';
import { renamePatiently } from '../files/renamePatiently';
import { t } from '../i18n';
import { writeErrorMessage } from '../saving/documentWrite';
import { codeOf, writeError } from '../saving/writeError';
import { fillFreeName } from './freeNames';

const PROCESSED_FOLDER = 'Traités';
const MOST_NAMES = 999;

/** Where the file goes if nothing of its name is there. */
export const processedPath = (path: string) => join(dirname(path), PROCESSED_FOLDER, basename(path));

/** Moves a file into the subfolder "Traités" of its folder, under a free name. Returns its new path. */
export async function moveToProcessed(path: string): Promise<string> {
  await checkFile(path);
  const wanted = processedPath(path);
  try {
    await mkdir(dirname(wanted), { recursive: true });
    const moved = await fillFreeName(wanted, free => renamePatiently(path, free), MOST_NAMES);
    if (moved) return moved;
  } catch (cause) {
    if (codeOf(cause) === 'EEXIST')
      throw new Error(t('« Traités » y est un fichier, et non un dossier : renommez-le'), { cause });
    throw new Error(writeErrorMessage(writeError(cause, path, { stage: 'replace' }), path), { cause });
  }
  throw new Error(t('trop de fichiers du même nom dans « Traités »'));
}
