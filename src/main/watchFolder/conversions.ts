import { randomUUID } from 'node:crypto';
import { basename, dirname, join } from 'node:path';
import type { FileFacts } from '../../bridge/files';
import type { SourceEnd } from '../../bridge/watchFolder';
import { isProcessedFolder } from '../../core/watchFolder/watchCandidate';
import type { Off } from '../../shared/signal';
import { fileFacts } from '../files/fileFacts';
import { pathKey } from '../files/pathKey';
import { moveToProcessed, processedPath } from '../folders/moveToProcessed';
import { writeNewFile } from '../folders/writeNewFile';
import { t } from '../i18n';
import { onPageLost } from '../shell/onPageLost';
import type { View } from '../shell/shell';
import { isHeld } from './isComplete';
import { isGone, isSame, removeResults, type Source, type Sources } from './sources';

interface Conversion {
  owner: View;
  source: Source;
  release: Off;
}

/**
 * Conversions of files of the watched folder. Whatever ends first, the page or the program, a file is converted once and
 * leaves all of its results or none: they count from `end` on.
 */
export function createConversions(sources: Sources) {
  const running = new Map<string, Conversion>();
  /** Files that are being converted or moved, by `pathKey`. */
  const busy = new Set<string>();

  async function drop(source: Source) {
    if (await removeResults(source)) sources.forget(source.path);
    busy.delete(pathKey(source.path));
  }

  function take(page: View, token: string) {
    const conversion = running.get(token);
    if (conversion?.owner !== page) throw new Error(t('Enregistrement interrompu : recommencez.'));
    return conversion;
  }

  async function putAway(source: Source): Promise<SourceEnd> {
    sources.keep({ ...source, isSettled: true });
    try {
      const location = await moveToProcessed(source.path);
      sources.forget(source.path);
      return { is: 'stored', location };
    } catch (error) {
      return { is: 'stuck', reason: error instanceof Error ? error.message : String(error) };
    }
  }

  async function settle(source: Source, isConverted: boolean): Promise<SourceEnd> {
    const { path } = source;
    // An abrupt end of the program can no longer bring it back.
    if (isConverted) sources.keep({ ...source, isSettled: true });
    const facts = await fileFacts(path);
    if (!facts && (await isGone(path))) {
      // In a shared folder another program may have been faster. Else its user has taken it away.
      const isElsewhere = isSame(source, await fileFacts(processedPath(path)));
      if (isElsewhere || !isConverted) {
        await drop(source);
        return { is: 'gone' };
      }
    } else if (facts ? !isSame(source, facts) : !isConverted) {
      await drop(source);
      return { is: 'unfinished' };
    } else if (!isProcessedFolder(basename(dirname(path)))) return putAway(source);
    sources.forget(path);
    return { is: 'stored', location: path };
  }

  return {
    /** With `expected`, only while the file is still that. Null as well while another program lets nobody read it. */
    async begin(owner: View, path: string, expected?: FileFacts) {
      if (busy.has(pathKey(path))) return null;
      busy.add(pathKey(path));
      const facts = await fileFacts(path);
      if (!facts || (expected && !isSame(expected, facts)) || (await isHeld(path))) {
        busy.delete(pathKey(path));
        return null;
      }
      const former = sources.get(path);
      if (former && !former.isSettled) await removeResults(former);
      const token = randomUUID();
      const conversion: Conversion = {
        owner,
        source: { path, size: facts.size, modified: facts.modified, results: [], isSettled: false },
        release: onPageLost(owner, () => {
          conversion.release();
          running.delete(token);
          void drop(conversion.source);
        }),
      };
      running.set(token, conversion);
      return token;
    },

    async write(page: View, token: string, { folder, name, bytes }: { folder: string; name: string; bytes: unknown }) {
      const { source } = take(page, token);
      const written = await writeNewFile(folder, name, bytes);
      const result = { path: join(folder, written), size: (bytes as Uint8Array).length };
      if (running.has(token)) {
        source.results.push(result);
        sources.keep(source);
      } else {
        // Its disk took so long that nobody waits for it any more.
        await removeResults({ results: [result] });
      }
      return written;
    },

    pathOf: (page: View, token: string) => take(page, token).source.path,

    /** With `isEarly`, a failure doesn't count yet; nor while another program lets nobody read the file. */
    async end(page: View, token: string, isConverted: boolean, isEarly: boolean): Promise<SourceEnd> {
      const { source, release } = take(page, token);
      running.delete(token);
      release();
      try {
        if (!isEarly && (isConverted || !(await isHeld(source.path)))) return await settle(source, isConverted);
        await drop(source);
        return { is: 'unfinished' };
      } finally {
        busy.delete(pathKey(source.path));
      }
    },

    /** A file that is not to be converted. */
    async leave(path: string): Promise<SourceEnd> {
      const facts = await fileFacts(path);
      return facts ? putAway({ path, ...facts, results: [], isSettled: true }) : { is: 'gone' };
    },

    /** Tries again to move a file that has been dealt with. "unfinished" when it has changed since. */
    async moveSettled(path: string): Promise<SourceEnd | undefined> {
      const source = sources.get(path);
      if (!source?.isSettled || busy.has(pathKey(path))) return undefined;
      busy.add(pathKey(path));
      try {
        const facts = await fileFacts(path);
        if (isSame(source, facts)) return await putAway(source);
        if (facts || (await isGone(path))) sources.forget(path);
        return { is: facts ? 'unfinished' : 'gone' };
      } finally {
        busy.delete(pathKey(path));
      }
    },
  };
}
export type Conversions = ReturnType<typeof createConversions>;
