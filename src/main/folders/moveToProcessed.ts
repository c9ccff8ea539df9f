import { mkdir, rename } from 'node:fs/promises';
import { basename, dirname, join } from 'node:path';
import { setTimeout } from 'node:timers/promises';
import { checkFile } from '../files/openOutside';
import { t } from '../i18n';
import { writeErrorMessage } from '../saving/documentWrite';
import { TRANSIENT_CODES } from '../saving/safeWrite';
import { codeOf, writeError } from '../saving/writeError';
import { fillFreeName } from './freeNames';

const PROCESSED_FOLDER = 'Traités';
const MOST_NAMES = 999;

/** Moves a file into the subfolder "Traités" of its folder, under a free name. Returns its new path. */
export async function moveToProcessed(path: string): Promise<string> {
  await checkFile(path);
  const folder = join(dirname(path), PROCESSED_FOLDER);
  try {
    await mkdir(folder, { recursive: true });
    const wanted = join(folder, basename(path));
    const moved = await fillFreeName(wanted, free => renamePatiently(path, free), MOST_NAMES);
    if (moved) return moved;
  } catch (cause) {
    throw new Error(writeErrorMessage(writeError(cause, path, { stage: 'replace' }), path), { cause });
  }
  throw new Error(t('trop de fichiers du même nom dans « Traités »'));
}

/** Antivirus and indexer hold a file for a moment when it is new, as the scan and the name held for it are. */
async function renamePatiently(from: string, to: string) {
  for (const waitMs of [100, 300, 1000]) {
    try {
      return await rename(from, to);
    } catch (error) {
      if (!TRANSIENT_CODES.has(codeOf(error))) throw error;
      await setTimeout(waitMs);
    }
  }
  return rename(from, to);
}
