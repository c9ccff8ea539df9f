import { readdir } from 'node:fs/promises';
import { join, parse } from 'node:path';
import { setTimeout } from 'node:timers/promises';
import type { FileFacts } from '../../bridge/files';
import type { SourceEnd } from '../../bridge/watchFolder';
import { sameish } from '../../core/watchFolder/watchCandidate';
import { reasonOf } from '../../shared/reasonOf';
import { sameFacts } from '../../shared/sameFacts';
import { fileFacts } from '../files/fileFacts';
import { watchedFolderOf } from '../files/watchedFolders';
import { moveToProcessed } from '../folders/moveToProcessed';
import { hasTwin } from './hasTwin';
import { isSourceGone, removeResults, type Source, type Sources } from './sources';
import { storedPath } from './storedPath';

/** A server that has not answered for so long was away: the file itself may be in order. */
const AWAY_MS = 10_000;
/** In ms. The server that holds former results may still not answer. */
const FORMER_MS = 5000;

/** What becomes of a file of the watched folder, and of what was made of it, once it has been dealt with. */
export function createSourceEnds(sources: Sources) {
  /** An earlier conversion of the file whose results are still there. */
  function formerOf(source: Source) {
    const known = sources.get(source.path);
    return known && !known.isSettled && known !== source ? known : undefined;
  }

  /** The results of a conversion that doesn't count. */
  async function drop(source: Source) {
    const isDone = await removeResults(source);
    if (isDone && !formerOf(source)) await sources.forget(source.path);
  }

  /** The results of an earlier conversion were out of reach when it was dropped, and may be so still. */
  async function removeFormer(source: Source) {
    const former = formerOf(source);
    if (!former) return;
    const isLatest = () => sources.get(source.path) === former;
    const removed = removeResults(former, isLatest).then(async isDone => {
      if (isDone && isLatest()) await sources.forget(source.path);
    });
    await Promise.race([removed, setTimeout(FORMER_MS, undefined, { ref: false })]);
  }

  /** Moves it to "Traités", from where it is never taken again. */
  async function putAway(source: Source): Promise<SourceEnd> {
    const { path } = source;
    const wanted = storedPath(path, !source.isFailed);
    if (sameish(wanted) === sameish(path)) {
      await sources.forget(path);
      return { is: 'stored', location: path };
    }
    // Files that can't be moved are tried every minute.
    if (!source.isSettled) await sources.keep({ ...source, isSettled: true });
    try {
      const location = await moveToProcessed(path, watchedFolderOf(path), wanted);
      await sources.forget(path);
      return { is: 'stored', location };
    } catch (error) {
      if (await isSourceGone(path)) return taken(source);
      return { is: 'stuck', reason: reasonOf(error) };
    }
  }

  /**
   * In a shared folder another program may have been faster: its results count, unless it has failed. Else its user has
   * taken the file away.
   */
  async function taken(source: Source): Promise<SourceEnd> {
    const failed = await sameIn(storedPath(source.path, false), source);
    if (failed) {
      await sources.forget(source.path);
      if (source.isFailed) return { is: 'stored', location: failed };
      return putAway({ ...source, path: failed, isSettled: false });
    }
    const location = await sameIn(storedPath(source.path, true), source);
    if (location) {
      if (await hasTwin(source)) {
        await drop(source);
        return { is: 'gone' };
      }
      await sources.forget(source.path);
      return { is: 'stored', location };
    }
    await sources.forget(source.path);
    return { is: 'stored', location: source.path };
  }

  /** Of a conversion that has ended, unless the file has changed meanwhile. */
  async function settle(source: Source, isConverted: boolean): Promise<SourceEnd> {
    const { path } = source;
    // An abrupt end of the program can no longer bring it back.
    const settled = { ...source, isSettled: isConverted, isFailed: !isConverted };
    if (isConverted) await sources.keep(settled);
    const asked = performance.now();
    const facts = await fileFacts(path);
    const wasAway = performance.now() - asked > AWAY_MS;
    if (!facts && (await isSourceGone(path))) {
      if (isConverted) return taken(source);
      await drop(source);
      return { is: 'gone' };
    }
    if (facts ? !sameFacts(source, facts) || (wasAway && !isConverted) : !isConverted) {
      await drop(source);
      return { is: 'unfinished' };
    }
    return putAway(settled);
  }

  return { drop, removeFormer, putAway, settle };
}

/** Where the file lies in the folder of this path, perhaps with a number behind its name. */
async function sameIn(path: string, facts: FileFacts): Promise<string | undefined> {
  const { dir, name, ext } = parse(path);
  for (const other of await readdir(dir).catch(() => [])) {
    if (!other.startsWith(name) || !other.endsWith(ext)) continue;
    const location = join(dir, other);
    if (sameFacts(facts, await fileFacts(location))) return location;
  }
  return undefined;
}
