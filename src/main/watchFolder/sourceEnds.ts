import { readdir } from 'node:fs/promises';
import { basename, dirname, join, parse } from 'node:path';
import { setTimeout } from 'node:timers/promises';
import type { SourceEnd } from '../../bridge/watchFolder';
import { isProcessedFolder } from '../../core/watchFolder/watchCandidate';
import { reasonOf } from '../../shared/reasonOf';
import { sameFacts } from '../../shared/sameFacts';
import { fileFacts } from '../files/fileFacts';
import { watchedFolderOf } from '../files/watchedFolders';
import { moveToProcessed, processedPath } from '../folders/moveToProcessed';
import { hasTwin } from './hasTwin';
import { isSourceGone, removeResults, type Source, type Sources } from './sources';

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
    // Files that can't be moved are tried every minute.
    if (!source.isSettled) await sources.keep({ ...source, isSettled: true });
    try {
      const location = await moveToProcessed(source.path, watchedFolderOf(source.path));
      await sources.forget(source.path);
      return { is: 'stored', location };
    } catch (error) {
      if (await isSourceGone(source.path)) return taken(source);
      return { is: 'stuck', reason: reasonOf(error) };
    }
  }

  /**
   * In a shared folder another program may have been faster: its results count, unless it has failed. Else its user has
   * taken the file away.
   */
  async function taken(source: Source): Promise<SourceEnd> {
    const { dir, name, ext } = parse(processedPath(source.path));
    const others = (await readdir(dir).catch(() => [])).filter(other => other.startsWith(name) && other.endsWith(ext));
    for (const other of others) {
      const location = join(dir, other);
      if (!sameFacts(source, await fileFacts(location))) continue;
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
    const settled = { ...source, isSettled: isConverted };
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
    if (!isProcessedFolder(basename(dirname(path)))) return putAway(settled);
    await sources.forget(path);
    return { is: 'stored', location: path };
  }

  return { drop, removeFormer, putAway, settle };
}
