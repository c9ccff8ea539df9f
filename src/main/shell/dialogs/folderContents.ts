import { readdir, stat } from 'node:fs/promises';
import { basename, dirname, join } from 'node:path';
import type { FolderContents, FolderEntry } from '../../../bridge/dialogs';
import type { FileFacts } from '../../../bridge/files';
import { unreadable } from '../../files/readPdf';
import { t } from '../../i18n';

/** Fails with a sentence for the user. */
export async function readFolder(path: string): Promise<FolderContents> {
  const found = await readdir(path, { withFileTypes: true }).catch(error => {
    throw folderTrouble(path, error);
  });
  const entries = await Promise.all(
    found
      .filter(entry => !isHidden(entry.name))
      .map(async (entry): Promise<FolderEntry | null> => {
        const { name } = entry;
        if (!entry.isSymbolicLink()) return { name, folder: entry.isDirectory() };
        const target = await stat(join(path, name)).catch(() => null);
        return target && { name, folder: target.isDirectory() };
      }),
  );
  return { path, way: wayTo(path), entries: entries.filter(entry => entry !== null) };
}

/** The folder, or the nearest one above it that can be read. */
export async function readNearestFolder(path: string): Promise<FolderContents> {
  return readFolder(path).catch(error => {
    if (dirname(path) === path) throw error;
    return readNearestFolder(dirname(path));
  });
}

export function readFacts(folder: string, names: readonly string[]): Promise<(FileFacts | null)[]> {
  return Promise.all(
    names.map(name =>
      stat(join(folder, name)).then(
        ({ size, mtimeMs }) => ({ size, modified: mtimeMs }),
        () => null,
      ),
    ),
  );
}

export function folderTrouble(path: string, cause: NodeJS.ErrnoException): Error {
  const name = basename(path) || path;
  return new Error(sentence(name, cause.code), { cause });
}

function sentence(name: string, code?: string): string {
  if (code === 'ENOTDIR') return t('« {name} » n’est pas un dossier.', { name });
  if (code === 'EACCES' || code === 'EPERM') return t('Vous n’avez pas le droit d’ouvrir « {name} ».', { name });
  return unreadable(name, code);
}

function wayTo(path: string): FolderContents['way'] {
  const parent = dirname(path);
  return [...(parent === path ? [] : wayTo(parent)), { name: basename(path) || path, path }];
}

/** Node.js can't read the "hidden" mark of Windows: these are the marked ones that people meet. */
const HIDDEN_ON_WINDOWS =
  /^(\$|~\$|ntuser\.|(desktop\.ini|thumbs\.db|appdata|programdata|recovery|system volume information|.*\.sys)$)/i;
const isHidden = (name: string) =>
  name.startsWith('.') || (process.platform === 'win32' && HIDDEN_ON_WINDOWS.test(name));
