import { randomUUID } from 'node:crypto';
import { readdir, readFile, rm, stat, writeFile } from 'node:fs/promises';
import { dirname, isAbsolute, join } from 'node:path';
import type { ReviewFile, ReviewFileEntry } from '../../bridge/sharedReview';
import { extensionOf, isBlockedType } from '../../core/document/canOpenAttachment';
import {
  isReviewId,
  isReviewPath,
  NETWORK_DIR,
  participantName,
  reviewDir,
  sessionFile,
} from '../../core/sharedReview/reviewFiles';
import { isRecord, parseJson } from '../../shared/json';
import { renamePatiently } from '../files/renamePatiently';
import { haveFolder } from '../folders/haveFolder';
import { t } from '../i18n';
import { codeOf } from '../saving/writeError';

const LISTED = /\.(?:json|pdf|bin)$/i;
/** What an interrupted write leaves is removed once nobody can be at it any more, whatever clock the server has. */
const ABANDONED_MS = 2 * 86_400_000;
/** No records are as large: who puts such a file there wants to fill the memory of the others. */
const MOST_BYTES = 100_000_000;
/** A page that gets more text in one answer stands still. */
const GIVEN_AT_ONCE = 500_000;
/** Each request holds a thread of the core while a server hangs. */
const AT_ONCE = 4;

const invalid = () => new Error(t('Dossier de relecture invalide'));

/** Pages name what they read and write: nothing but files of reviews, and no programs. */
export function reviewPath(folder: string, path: string) {
  if (!isAbsolute(folder) || !isReviewPath(path) || isBlockedType(extensionOf(path))) throw invalid();
  return join(folder, ...path.split('/'));
}

/**
 * Fails where the review is not. Each workstation may have another folder under the path by which the document names the
 * common one, and what is written there reaches nobody.
 */
export async function checkReview(common: string, id: string) {
  if (!isAbsolute(common) || !isReviewId(id)) throw invalid();
  const session = await stat(join(common, sessionFile(id))).catch(error => {
    if (codeOf(error) !== 'ENOENT') throw error;
  });
  if (session) return;
  await stat(common);
  throw new Error(
    t(
      'La relecture n’est pas dans « {folder} » : rien n’est échangé. Par Commentaire › Relecture partagée, indiquez le dossier de ce poste qui contient « {name} ».',
      { folder: common, name: reviewDir(id) },
    ),
  );
}

/** The settings of a review make its folder, and whatever else belongs to it comes after them. */
export async function checkPlace(common: string, path: string) {
  const [first = ''] = path.split('/');
  const id = first.slice(reviewDir('').length);
  if (first === NETWORK_DIR || path === sessionFile(id)) await stat(common);
  else await checkReview(common, id);
}

/** Whoever reads it finds the old file or the new one, whole. */
export async function writeReviewFile(target: string, data: string | Uint8Array) {
  await haveFolder(dirname(target));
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
  (asBytes ? readFile(target) : readText(target)).catch(() => null);

async function readText(path: string) {
  const { size } = await stat(path);
  return size > MOST_BYTES ? null : readFile(path, 'utf8');
}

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

async function publicationsIn(common: string, id: string) {
  await checkReview(common, id);
  const folder = join(common, reviewDir(id));
  const entries = await readdir(folder, { withFileTypes: true });
  const names = entries.filter(entry => entry.isFile()).map(({ name }) => name);
  return { folder, names, published: names.filter(name => name.endsWith('.json')) };
}

/** Whether it may be a file that `publishReview` has written for the author. */
function mayBeOwn(name: string, author: string) {
  const stem = participantName(author);
  return name.startsWith(stem) && /^(?:-\d+)?\.json$/.test(name.slice(stem.length));
}

/**
 * All publications of a review as they are, but only the text of those that are not known yet, and of some at a time.
 * Copies that a cloud client has made of a file, after a conflict, are publications like any other.
 */
export async function readReview(
  common: string,
  id: string,
  author: string,
  known: readonly string[],
): Promise<ReviewFile[]> {
  const { folder, names, published } = await publicationsIn(common, id);
  await removeAbandoned(folder, names);
  const has = new Set(known);
  let given = 0;
  return eachOf(published, async name => {
    const path = join(folder, name);
    try {
      const { mtime, mtimeMs, size, ino } = await stat(path);
      // Each write makes a new file: its number tells it from one of the same size and time.
      const stamp = [name, mtimeMs, size, ino].join('|');
      const file = { stamp, updated: mtime.toISOString() };
      if (has.has(stamp) || given >= GIVEN_AT_ONCE) return { ...file, json: null };
      const json = (await readText(path)) ?? '';
      given += json.length;
      return { ...file, json };
    } catch (error) {
      // A file that a server or a virus scanner holds back just now must not be replaced by less than it says.
      if (mayBeOwn(name, author) && codeOf(error) !== 'ENOENT') throw error;
      return undefined;
    }
  });
}

/** Different names may come to the same file here: nobody writes over what somebody else has said. */
export async function publishReview(common: string, id: string, author: string, json: string) {
  const { folder, published } = await publicationsIn(common, id);
  const taken = await eachOf(
    published.filter(name => mayBeOwn(name, author)),
    async name => {
      const value = parseJson((await readText(join(folder, name))) ?? undefined);
      return isRecord(value) && value.author !== author ? name : undefined;
    },
  );
  const stem = participantName(author);
  let name = `${stem}.json`;
  for (let number = 2; taken.includes(name); number++) name = `${stem}-${number}.json`;
  await writeReviewFile(join(folder, name), json);
}

async function removeAbandoned(folder: string, names: readonly string[]) {
  for (const name of names.filter(name => name.endsWith('.tmp'))) {
    const path = join(folder, name);
    const facts = await stat(path).catch(() => undefined);
    if (facts && Date.now() - facts.mtimeMs > ABANDONED_MS) await rm(path, { force: true }).catch(() => {});
  }
}
