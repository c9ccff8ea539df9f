import { randomUUID } from 'node:crypto';
import type { Stats } from 'node:fs';
import { appendFile, mkdir, open, readFile, rename, rm, rmdir, stat, statfs, writeFile } from 'node:fs/promises';
import { dirname, isAbsolute, join, relative } from 'node:path';
import type { PreparedFiles } from '../../bridge/files';
import type { SaveCause } from '../../core/saving/saveFailure';
import { parseJson } from '../../shared/json';
import { fillFreeName } from '../folders/freeNames';
import { haveFolder } from '../folders/haveFolder';
import { t } from '../i18n';
import { note } from '../journal/journal';
import { profileFolder } from '../profile';
import { writeErrorMessage } from '../saving/documentWrite';
import { systemFiles } from '../saving/fileOps';
import { createRegistry } from '../saving/registry';
import { isOwnTemp, tempName } from '../saving/temporaryFiles';
import { codeOf, WriteError, writeError } from '../saving/writeError';
import { documentQueue } from '../saving/writeQueue';
import { onPageLost } from '../shell/onPageLost';
import type { View } from '../shell/shell';
import { removePatiently } from './removePatiently';
import { renamePatiently } from './renamePatiently';

interface Places {
  folder: string;
  places: readonly string[];
  /** The places where the user lets a file be replaced. */
  replaced: readonly string[];
}
interface Prepared extends Places {
  owner: View;
  /** In that folder, so that the files only have to be renamed. */
  workshop: string;
  /** The workshop holds a former file that could not go back. */
  isKept?: boolean;
  release(): void;
}

/** In the workshop: where the files go, once the first may have gone there. */
const PLACES = 'places.json';

/**
 * Many files that one piece of work makes. They are prepared out of sight, in a folder of their own beside their places,
 * and take these only when all are whole: a full disk or a file that is open elsewhere leaves the folder as it was.
 */
export function createPreparedFiles() {
  const all = new Map<string, Prepared>();

  function take(page: View, token: string) {
    const prepared = all.get(token);
    if (prepared?.owner !== page || prepared.isKept) throw new Error(t('Enregistrement interrompu : recommencez.'));
    return prepared;
  }
  async function drop(token: string) {
    const prepared = all.get(token);
    if (!prepared) return;
    all.delete(token);
    prepared.release();
    await documentQueue.run(prepared.workshop, async () => prepared.isKept || clear(prepared.workshop));
  }

  return {
    async begin(owner: View, { folder, ...chosen }: Places): Promise<PreparedFiles> {
      const token = randomUUID();
      const workshop = join(folder, tempName());
      workshops().add(workshop);
      let at = chosen.places[0] ?? workshop;
      try {
        await mkdir(workshop);
        for (const place of chosen.replaced) {
          at = place;
          await beginLike(place, join(workshop, `${chosen.places.indexOf(place)}`));
        }
      } catch (error) {
        await clear(workshop);
        throw failure(error, at);
      }
      const release = onPageLost(owner, () => void drop(token));
      all.set(token, { owner, folder, ...chosen, workshop, release });
      const free = await statfs(folder).then(
        ({ bavail, bsize }) => bavail * bsize,
        () => null,
      );
      return { token, folder, free };
    },

    async add(page: View, token: string, index: number, bytes: unknown) {
      const { places, workshop } = take(page, token);
      const place = places[index];
      if (!place || !(bytes instanceof Uint8Array)) throw new Error(t('Enregistrement interrompu : recommencez.'));
      await documentQueue.run(workshop, () =>
        appendFile(join(workshop, `${index}`), bytes).catch(error => {
          throw failure(error, place);
        }),
      );
    },

    /** A page that closes meanwhile does not stop it. After a failure it may try again, until it drops them. */
    async place(page: View, token: string) {
      const prepared = take(page, token);
      const { places, workshop, release } = prepared;
      await documentQueue.run(workshop, async () => {
        const failed = await placeAll(prepared);
        if (failed) {
          prepared.isKept = !!failed.backup;
          throw failure(failed, failed.path);
        }
        all.delete(token);
        release();
        await clear(workshop);
        note('INFO', 'export', `${places.length} fichier(s) écrit(s) ensemble`);
      });
    },

    async drop(page: View, token: string) {
      if (all.get(token)?.owner === page) await drop(token);
    },
  };
}

/** Gives the failure that has stopped it, once all is as before. */
async function placeAll({ workshop, folder, places, replaced }: Prepared) {
  const former = await Promise.all(places.map(place => stat(place).catch(() => undefined)));
  const undo: (() => Promise<unknown>)[] = [];

  async function placeOne(index: number, place: string) {
    const [made, old] = [join(workshop, `${index}`), former[index]];
    if (old) {
      // A file has come there while these were made.
      if (old.isFile() && !replaced.includes(place)) throw refused('changed', 'EEXIST');
      await makeReady(made, old);
      const aside = oldOf(workshop, index);
      await renamePatiently(place, aside);
      undo.push(() =>
        renamePatiently(aside, place).catch(() => {
          throw aside;
        }),
      );
      await renamePatiently(made, place);
      undo.push(() => renamePatiently(place, made).catch(() => {}));
      return;
    }
    const first = await haveFolder(dirname(place));
    if (first) undo.push(() => removeEmpty(dirname(place), first).catch(() => {}));
    await renamePatiently(made, place);
    undo.push(() =>
      renamePatiently(place, made)
        .catch(() => rm(place))
        .catch(() => {}),
    );
  }

  let at = folder;
  try {
    if (former.some(Boolean)) {
      const list = JSON.stringify(places.map(place => relative(folder, place)));
      await writeFile(join(workshop, PLACES), list, { flush: true });
    }
    // First those that may resist.
    for (const index of [...places.keys()].sort((a, b) => Number(!!former[b]) - Number(!!former[a]))) {
      at = places[index] as string;
      await placeOne(index, at);
    }
    await removePatiently(join(workshop, PLACES));
    return undefined;
  } catch (error) {
    let backup: string | undefined;
    for (const step of undo.reverse()) {
      await step().catch(aside => {
        backup = aside;
      });
    }
    const { reason, code, stage, attempts } = writeError(error, at, { stage: 'replace' });
    return Object.assign(new WriteError({ reason, code, stage, attempts, ...(backup && { backup }) }), { path: at });
  }
}

const oldOf = (workshop: string, index: number) => join(workshop, `${index}.old`);

const refused = (reason: SaveCause, code: string) => new WriteError({ reason, code, stage: 'check', attempts: 0 });

/** Whoever could not read the former file can't read the new one either. What can't be replaced is told once all are made. */
async function beginLike(place: string, made: string) {
  const former = await systemFiles.stat(place).catch(() => undefined);
  if (!former?.isFile || !(former.mode & 0o200)) return;
  const file = await systemFiles.create(made, former);
  await file.close();
}

/** The former file goes only once the new one is on the disk. */
async function makeReady(made: string, former: Stats) {
  if (!former.isFile()) throw refused('invalid', 'EINVAL');
  if (!(former.mode & 0o200)) throw refused('readOnly', 'EPERM');
  const file = await open(made, 'r+');
  await file.sync().finally(() => file.close());
}

/** The folders that were made for a file, from its own up to the first of them. */
async function removeEmpty(folder: string, first: string) {
  for (let path = folder; path.length >= first.length; path = dirname(path)) await rmdir(path);
}

const failure = (cause: unknown, path: string) =>
  new Error(writeErrorMessage(writeError(cause, path, { stage: 'replace' }), path), { cause });

const workshops = () => createRegistry(join(profileFolder(), 'fichiers-prepares'));

async function clear(workshop: string) {
  await rm(workshop, { recursive: true, force: true, maxRetries: 5 }).then(
    () => workshops().remove(workshop),
    () => {},
  );
}

/** After an abrupt end of the program: former files go back to their places, and the rest is removed. */
export async function settlePreparedFiles() {
  for (const workshop of workshops().list()) {
    if (!isOwnTemp(workshop) || !isAbsolute(workshop)) continue;
    // A folder that can't be read may lie on a disk that is not there now: the next start tries again.
    if (!(await giveBack(workshop).catch(() => false))) continue;
    await clear(workshop);
    note('AVERT', 'export', 'fichiers préparés par un travail interrompu : retirés');
  }
}

/** Says whether all former files are where they belong. */
async function giveBack(workshop: string): Promise<boolean> {
  const folder = dirname(workshop);
  await stat(folder);
  const list = join(workshop, PLACES);
  const begun = await statIfThere(list);
  if (!begun) return true;
  // A list that was cut short was being written: nothing had moved yet.
  const places = parseJson(await readFile(list, 'utf8'));
  const backs = Array.from(Array.isArray(places) ? places : [], async (name, index) => {
    const [former, place] = [oldOf(workshop, index), join(folder, `${name}`)];
    if (!(await statIfThere(former))) return;
    const present = await statIfThere(place);
    // The user may have saved something there since: that stays, and the former file comes beside it.
    if (present && present.mtimeMs > begun.mtimeMs) await fillFreeName(place, free => rename(former, free));
    else await rename(former, place);
  });
  return (await Promise.allSettled(backs)).every(({ status }) => status === 'fulfilled');
}

const statIfThere = (path: string) =>
  stat(path).catch(error => {
    if (codeOf(error) !== 'ENOENT') throw error;
    return undefined;
  });
