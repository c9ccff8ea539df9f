import { randomUUID } from 'node:crypto';
import { mkdir, readdir, readFile, rm, stat, writeFile } from 'node:fs/promises';
import { basename, dirname, isAbsolute, join } from 'node:path';
import type { ReviewFile, ReviewFileEntry } from '../../bridge/sharedReview';
import { extensionOf, isBlockedType } from '../../core/attachments/canOpenAttachment';
import { isReviewId, isReviewPath, participantName, reviewDir } from '../../core/sharedReview/reviewFiles';
import { isRecord, parseJson } from '../../shared/json';
import { renamePatiently } from '../files/renamePatiently';
import { t } from '../i18n';
import { codeOf } from '../saving/writeError';

const LISTED = /\.(?:json|pdf|bin)$/i;
/** What an interrupted write leaves is removed once nobody can be at it any more, whatever clock the server has. */
const ABANDONED_MS = 2 * 86_400_000;
/** Each request holds a thread of the core while a server hangs. */
const AT_ONCE = 4;

const invalid = () => new Error(t('Dossier de relecture invalide'));

/** Pages name what they read and write: nothing but files of reviews, and no programs. */
export function reviewPath(folder: string, path: string) {
  if (!isAbsolute(folder) || !isReviewPath(path) || isBlockedType(extensionOf(path))) throw invalid();
  return join(folder, ...path.split('/'));
}

/** Whoever reads it finds the old file or the new one, whole. A common folder that is away is not made anew elsewhere. */
export async function writeReviewFile(common: string, target: string, data: string | Uint8Array) {
  await stat(common);
  await mkdir(dirname(target), { recursive: true });
  // Other tabs and workstations may be writing the same file.
  const temporary = `${target}.${randomUUID()}.tmp`;
  try {
    await writeFile(temporary, data);
    await renamePatiently(temporary, target, [50, 100, 200, 400, 800]);
  } catch (error) {
    await rm(temporary, { force: true }).catch(() => {});
    throw error;
  }
}

export const readReviewFile = (target: string, asBytes: boolean): Promise<string | Uint8Array | null> =>
  readFile(target, asBytes ? null : 'utf8').catch(() => null);

export async function listReviewFiles(folder: string): Promise<ReviewFileEntry[]> {
  const entries = await readdir(folder, { withFileTypes: true }).catch(() => []);
  const names = entries.filter(entry => entry.isFile()).map(({ name }) => name);
  await removeAbandoned(folder, names);
  return eachOf(
    names.filter(name => LISTED.test(name)),
    async name => {
      const facts = await stat(join(folder, name)).catch(() => undefined);
      return facts && { name, mtime: facts.mtimeMs, size: facts.size };
    },
  );
}

async function eachOf<Result>(names: readonly string[], read: (name: string) => Promise<Result | undefined>) {
  const results: Result[] = [];
  for (let at = 0; at < names.length; at += AT_ONCE) {
    const some = await Promise.all(names.slice(at, at + AT_ONCE).map(read));
    results.push(...some.filter(result => result !== undefined));
  }
  return results;
}

export async function removeReviewFile(target: string) {
  await rm(target).catch(error => {
    if (codeOf(error) !== 'ENOENT') throw error;
  });
}

/**
 * Gives all publications of a review as they are, then writes that of the author: an empty one only asks. Copies that a
 * cloud client has made of a file, after a conflict, are publications like any other.
 */
export async function syncReview(common: string, id: string, author: string, json: string): Promise<ReviewFile[]> {
  if (!isAbsolute(common) || !isReviewId(id)) throw invalid();
  const folder = join(common, reviewDir(id));
  const entries = await readdir(folder, { withFileTypes: true }).catch(async error => {
    if (codeOf(error) !== 'ENOENT') throw error;
    await stat(common);
    return [];
  });
  const names = entries.filter(entry => entry.isFile()).map(({ name }) => name);
  const files = await eachOf(
    names.filter(name => name.endsWith('.json')),
    name => readPublication(folder, name),
  );
  if (json) await writeReviewFile(common, join(folder, ownFile(files, author)), json);
  await removeAbandoned(folder, names);
  return files.map(({ name: _, ...file }) => file);
}

/** Different names may come to the same one here: nobody writes over what somebody else has said. */
function ownFile(files: readonly (ReviewFile & { name: string })[], author: string) {
  const stem = participantName(author);
  const isFree = (name: string) => !files.some(file => file.name === name && file.author !== author);
  for (let number = 1; ; number++) {
    const name = number === 1 ? `${stem}.json` : `${stem}-${number}.json`;
    if (isFree(name)) return name;
  }
}

async function readPublication(folder: string, name: string) {
  const path = join(folder, name);
  const [json, facts] = await Promise.all([readFile(path, 'utf8'), stat(path)]).catch(() => []);
  const value = parseJson(json);
  if (json === undefined || !facts || !isRecord(value)) return undefined;
  const author = typeof value.author === 'string' ? value.author : basename(name, '.json');
  return { name, author, updated: facts.mtime.toISOString(), json };
}

async function removeAbandoned(folder: string, names: readonly string[]) {
  for (const name of names.filter(name => name.endsWith('.tmp'))) {
    const path = join(folder, name);
    const facts = await stat(path).catch(() => undefined);
    if (facts && Date.now() - facts.mtimeMs > ABANDONED_MS) await rm(path, { force: true }).catch(() => {});
  }
}
