import type { Dirent } from 'node:fs';
import { lstat, readdir } from 'node:fs/promises';
import { extname, isAbsolute, join } from 'node:path';
import { setImmediate } from 'node:timers/promises';
import { type FolderTree, MOST_LISTED } from '../../bridge/folders';
import { byText } from '../../shared/byText';
import { pathKey } from '../../shared/pathKey';
import { t } from '../i18n';
import { profileFolder } from '../profile';
import { codeOf } from '../saving/writeError';

/** Levels of subfolders below the folder listed. */
export const MAX_DEPTH = 12;

/** What "every file" leaves out: marks of the system, and files that Office has open. A letter may begin with a dot too. */
const NOT_FOR_USERS = /^(desktop\.ini$|thumbs\.db$|~\$|\.[_~]|\.[^.]*$)/i;

/** What Office and macOS put beside documents, under the same name and extension. */
const NO_DOCUMENT = /^(~\$|\._)/;

/** On each drive: what was deleted there, and what is closed to everyone. */
const NO_FOLDER = /^(\$recycle\.bin|system volume information|\.trash(es|-\d+)?)$/i;

/** The files with one of the extensions, "*" for all: those of a folder come before those of its subfolders. */
export async function listFolder(
  folder: string,
  extensions: readonly string[],
  recursive = false,
  signal?: AbortSignal,
  onUnread: (folder: string) => void = () => {},
): Promise<string[]> {
  const isWanted = filterFor(extensions);
  const paths: string[] = [];

  async function visit(dir: string, entries: Dirent[], depth: number) {
    const files = entries.filter(entry => !entry.isDirectory() && isWanted(entry.name));
    for (const entry of await sortByName(files, MOST_LISTED)) {
      if (paths.length === MOST_LISTED) return;
      if ((await kindOf(dir, entry)).isFile()) paths.push(join(dir, entry.name));
    }
    if (!recursive || depth === MAX_DEPTH) return;
    for (const entry of await sortByName(entries.filter(entry => !entry.isFile()))) {
      if (paths.length === MOST_LISTED) return;
      signal?.throwIfAborted();
      const path = join(dir, entry.name);
      if (isProfile(path) || NO_FOLDER.test(entry.name)) continue;
      if ((await kindOf(dir, entry)).isDirectory()) await visit(path, await readInner(path), depth + 1);
    }
  }
  const readInner = (dir: string) =>
    read(dir).catch(error => {
      // A folder that has just been deleted holds nothing.
      if (codeOf(error) !== 'ENOENT') onUnread(dir);
      return [];
    });
  await visit(folder, await readFirst(folder), 0);
  return paths;
}

/** With all subfolders. Fails for a file. */
export async function listTree(
  folder: string,
  extensions: readonly string[],
  signal?: AbortSignal,
): Promise<FolderTree> {
  const unread: string[] = [];
  const onUnread = (dir: string) => void unread.push(dir);
  const paths = await listFolder(folder, extensions, true, signal, onUnread).catch(error => {
    if (!(error instanceof Error) || codeOf(error.cause) === 'ENOTDIR') throw error;
    signal?.throwIfAborted();
    onUnread(folder);
    return [];
  });
  return { paths, unread };
}

/** The first entries by name. The core does other work between the parts: sorting 200,000 names takes a while. */
async function sortByName(entries: readonly Dirent[], most = Number.POSITIVE_INFINITY): Promise<Dirent[]> {
  const byName = (a: Dirent, b: Dirent) => byText(a.name, b.name);
  let first: Dirent[] = [];
  for (let start = 0; start < entries.length; start += MOST_LISTED) {
    if (start) await setImmediate();
    const last = first[most - 1];
    const better = entries.slice(start, start + MOST_LISTED).filter(entry => !last || byName(entry, last) < 0);
    first = [...first, ...better].sort(byName).slice(0, most);
  }
  return first;
}

/** What the program keeps there is no document of the user. */
export const isProfile = (path: string) => pathKey(path) === pathKey(profileFolder());

const read = (folder: string) => readdir(folder, { withFileTypes: true });

/** Fails with a sentence for the user. */
export async function readFirst(folder: string): Promise<Dirent[]> {
  const missing = (cause?: unknown) => new Error(t('le dossier « {dir} » est introuvable', { dir: folder }), { cause });
  if (!isAbsolute(folder)) throw missing();
  return read(folder).catch(cause => {
    if (cause.code === 'ENOENT') throw missing(cause);
    // Windows' word for a server out of reach.
    if (cause.code === 'UNKNOWN') throw new Error(t('le dossier « {folder} » ne répond plus', { folder }), { cause });
    const x = cause.code ?? t('erreur inconnue');
    throw new Error(t('le dossier « {dir} » ne peut pas être lu ({x})', { dir: folder, x }), { cause });
  });
}

export function filterFor(extensions: readonly string[]): (name: string) => boolean {
  const wanted = new Set(extensions.map(extension => extension.toLowerCase()));
  if (wanted.has('*')) return name => !NOT_FOR_USERS.test(name);
  return name => wanted.has(extname(name).slice(1).toLowerCase()) && !NO_DOCUMENT.test(name);
}

/** Links are not followed. Windows calls "link" also what lies in the cloud, or what its server keeps only once. */
export const kindOf = (dir: string, entry: Dirent) =>
  entry.isSymbolicLink() ? lstat(join(dir, entry.name)).catch(() => entry) : entry;
