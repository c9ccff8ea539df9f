import { stat, unlink, writeFile } from 'node:fs/promises';
import { basename, join, parse } from 'node:path';
import { note } from '../journal/journal';
import { jsonFile } from '../jsonFile';
import { profileFolder } from '../profile';
import { createRegistry } from '../saving/registry';
import { codeOf, writeError } from '../saving/writeError';

/** "Rapport.pdf", "Rapport (2).pdf", "Rapport (3).pdf"… */
export function* numberedNames(name: string, most = Number.POSITIVE_INFINITY): Generator<string, void> {
  const { name: stem, ext } = parse(name);
  yield name;
  for (let number = 2; number <= most; number++) yield `${stem} (${number})${ext}`;
}

/**
 * Gives the first free name of the folder to the file that `fill` puts there, and says which; undefined when all are
 * taken. An empty file holds the name meanwhile: whoever else writes there, no file replaces another.
 */
export async function fillFreeName(
  folder: string,
  names: Iterable<string>,
  fill: (path: string) => Promise<unknown>,
): Promise<string | undefined> {
  for (const name of names) {
    const path = join(folder, name);
    if (!(await hold(path))) continue;
    try {
      await fill(path);
    } catch (error) {
      await removeEmpty(path);
      throw error;
    }
    heldNames().remove(path);
    return name;
  }
  return undefined;
}

/** Removes the empty files that an abrupt end of the program has left. */
export async function removeHeldNames() {
  for (const path of heldNames().list()) {
    if (await removeEmpty(path)) note('AVERT', 'export', `${basename(path)} · interrompu, fichier vide retiré`);
  }
}

const heldNames = () => createRegistry(jsonFile(join(profileFolder(), 'noms-reserves.json')));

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

/** Only while it is empty: a server may have done what it then reported as failed. */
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
