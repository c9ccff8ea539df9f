import { stat, unlink, writeFile } from 'node:fs/promises';
import { basename, join, parse } from 'node:path';
import { note } from '../journal/journal';
import { profileFolder } from '../profile';
import { createRegistry } from '../saving/registry';
import { codeOf, writeError } from '../saving/writeError';
import { isTooLong, shortened } from './targetIn';

/** "Rapport.pdf", then "Rapport (2).pdf", "Rapport (3).pdf"… */
export function numberedPath(path: string, number: number): string {
  if (number === 1) return path;
  const { dir, base, name, ext } = parse(path);
  const numbered = `${name} (${number})${ext}`;
  return isTooLong(numbered) ? numberedPath(join(dir, shortened(base)), number) : join(dir, numbered);
}

/**
 * Finds a free name for the file that `fill` puts there, from the path wanted on. An empty file holds the name
 * meanwhile: whoever else writes in the folder, no file replaces another. Undefined when all names are taken.
 */
export async function fillFreeName(
  wanted: string,
  fill: (path: string) => Promise<unknown>,
  mostNames = Number.POSITIVE_INFINITY,
): Promise<string | undefined> {
  for (let number = 1; number <= mostNames; number++) {
    const path = numberedPath(wanted, number);
    if (!(await hold(path))) continue;
    try {
      await fill(path);
    } catch (error) {
      await removeEmpty(path);
      throw error;
    }
    heldNames().remove(path);
    return path;
  }
  return undefined;
}

/** Removes the empty files that an abrupt end of the program has left. */
export async function removeHeldNames() {
  for (const path of heldNames().list()) {
    if (await removeEmpty(path)) note('AVERT', 'export', `${basename(path)} · interrompu, fichier vide retiré`);
  }
}

const heldNames = () => createRegistry(join(profileFolder(), 'noms-reserves'));

async function hold(path: string): Promise<boolean> {
  try {
    await writeFile(path, '', { flag: 'wx' });
  } catch (error) {
    if (codeOf(error) === 'EEXIST') return false;
    throw writeError(error, path, { stage: 'temp' });
  }
  heldNames().add(path);
  return true;
}

/** Removes a file only while it is empty: a server may have done what it then reported as failed. */
async function removeEmpty(path: string): Promise<boolean> {
  try {
    const isEmpty = (await stat(path)).size === 0;
    if (isEmpty) await unlink(path);
    heldNames().remove(path);
    return isEmpty;
  } catch (error) {
    // What can't be reached now is left to the next start.
    if (codeOf(error) === 'ENOENT') heldNames().remove(path);
    return false;
  }
}
