import { randomUUID } from 'node:crypto';
import { lstat } from 'node:fs/promises';
import { basename, dirname, join } from 'node:path';
import type { FileFacts } from '../../bridge/files';
import type { SourceEnd } from '../../bridge/watchFolder';
import { isProcessedFolder } from '../../core/watchFolder/watchCandidate';
import { allOff, type Off } from '../../shared/signal';
import { fileFacts, isMissing } from '../files/fileFacts';
import { moveToProcessed, processedPath } from '../folders/moveToProcessed';
import { writeNewFile } from '../folders/writeNewFile';
import { t } from '../i18n';
import { onPageLost } from '../shell/onPageLost';
import type { View } from '../shell/shell';
import { isSame, removeResults, type Source, type Sources } from './sources';

const isLink = (path: string) =>
  lstat(path).then(
    found => found.isSymbolicLink(),
    () => false,
  );

/** So often may a page fail during the conversion of a file: its next page would fail too, with the document that it shows. */
const MOST_CRASHES = 2;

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
  /** Paths of the files that are being converted or moved. */
  const busy = new Set<string>();

  /** How many pages have failed with each file. */
  const crashes = new Map<string, number>();

  async function drop(source: Source) {
    await removeResults(source);
    sources.forget(source.path);
    busy.delete(source.path);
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
    if (!facts && (await isMissing(path))) {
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
    /** With `expected`, only while the file is still that. */
    async begin(owner: View, path: string, expected?: FileFacts) {
      if (busy.has(path)) return null;
      if ((crashes.get(path) ?? 0) >= MOST_CRASHES) {
        crashes.delete(path);
        throw new Error(t('Ostrel PDF s’est arrêté deux fois pendant sa conversion'));
      }
      busy.add(path);
      const facts = (await isLink(path)) ? null : await fileFacts(path);
      if (!facts || (expected && !isSame(expected, facts))) {
        busy.delete(path);
        return null;
      }
      const token = randomUUID();
      const leaveCrash = owner.onGone(() => crashes.set(path, (crashes.get(path) ?? 0) + 1));
      const leaveLost = onPageLost(owner, () => {
        conversion.release();
        running.delete(token);
        void drop(conversion.source);
      });
      const conversion: Conversion = {
        owner,
        source: { path, size: facts.size, modified: facts.modified, results: [], isSettled: false },
        release: allOff(leaveCrash, leaveLost),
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

    /** With `isEarly`, a failure doesn't count yet. */
    async end(page: View, token: string, isConverted: boolean, isEarly: boolean): Promise<SourceEnd> {
      const { source, release } = take(page, token);
      running.delete(token);
      release();
      crashes.delete(source.path);
      try {
        if (!isEarly) return await settle(source, isConverted);
        await drop(source);
        return { is: 'unfinished' };
      } finally {
        busy.delete(source.path);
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
      if (!source?.isSettled || busy.has(path)) return undefined;
      busy.add(path);
      try {
        const facts = await fileFacts(path);
        if (isSame(source, facts)) return await putAway(source);
        if (facts || (await isMissing(path))) sources.forget(path);
        return { is: facts ? 'unfinished' : 'gone' };
      } finally {
        busy.delete(path);
      }
    },
  };
}
export type Conversions = ReturnType<typeof createConversions>;
