import { randomUUID } from 'node:crypto';
import type { FileFacts } from '../../bridge/files';
import type { SourceEnd } from '../../bridge/watchFolder';
import { pathKey } from '../../shared/pathKey';
import { sameFacts } from '../../shared/sameFacts';
import { allOff, type Off } from '../../shared/signal';
import { fileFacts } from '../files/fileFacts';
import { openWatched } from '../files/watchedFolders';
import { writeNewFile } from '../folders/writeNewFile';
import { writeProduced } from '../folders/writeProduced';
import { t } from '../i18n';
import { onPageLost } from '../shell/onPageLost';
import type { View } from '../shell/shell';
import type { Failures } from './failures';
import { isHeld } from './isComplete';
import type { OutputFolders } from './outputFolders';
import { createSourceEnds } from './sourceEnds';
import { isSourceGone, removeResults, type Source, type Sources } from './sources';

/** Some files take more memory than a page has. After that many crashes they are not tried again. */
const MOST_CRASHES = 3;

/** Of the file itself: nothing for a link, and while another program lets nobody read it. */
async function factsOfArrived(path: string): Promise<FileFacts | null> {
  const file = await openWatched(path).catch(() => null);
  const found = await file?.stat().finally(() => file.close());
  return found ? { size: found.size, modified: found.mtimeMs } : null;
}

interface Conversion {
  owner: View;
  source: Source;
  /** Folders whose disk has not answered yet. */
  writing: string[];
  /** Why the output folder has taken no result. */
  refusal?: string;
  release: Off;
}

/**
 * Conversions of files of the watched folder. Whatever ends first, the page or the program, a file is converted once and
 * leaves all of its results or none: they count from `end` on.
 */
export function createConversions(sources: Sources, outputs: OutputFolders, failures: Failures) {
  const ends = createSourceEnds(sources);
  const running = new Map<string, Conversion>();
  /** Files that are being converted or moved, by `pathKey`. */
  const busy = new Set<string>();
  /** How often the page that converted a file has crashed. */
  const crashes = new Map<string, number>();

  async function drop(source: Source) {
    await ends.drop(source);
    busy.delete(pathKey(source.path));
  }

  async function dropCrashed(source: Source) {
    const key = `${source.modified} ${source.path}`;
    const n = (crashes.get(key) ?? 0) + 1;
    crashes.set(key, n);
    await drop(source);
    if (n < MOST_CRASHES) return;
    crashes.delete(key);
    const end = await ends.putAway({ ...source, results: [], isFailed: true });
    const reason = t('sa conversion a arrêté l’onglet {n} fois : elle n’est plus essayée', { n });
    if (end.is === 'stored') await failures.keep(source, end.location, reason);
  }

  function take(page: View, token: string) {
    const conversion = running.get(token);
    if (conversion?.owner !== page) throw new Error(t('Enregistrement interrompu : recommencez.'));
    return conversion;
  }

  return {
    /** With `expected`, only while the file is still that. Null as well while another program lets nobody read it. */
    async begin(owner: View, path: string, signal: AbortSignal, expected?: FileFacts) {
      if (busy.has(pathKey(path))) return null;
      busy.add(pathKey(path));
      const facts = await factsOfArrived(path);
      // Of a page that has gone meanwhile nobody would ever hear the end.
      if (!facts || (expected && !sameFacts(expected, facts)) || signal.aborted) {
        busy.delete(pathKey(path));
        return null;
      }
      const source = { path, size: facts.size, modified: facts.modified, results: [], isSettled: false };
      await ends.removeFormer(source);
      const token = randomUUID();
      const conversion: Conversion = {
        owner,
        source,
        writing: [],
        release: allOff(
          owner.onGone(() => lose(dropCrashed)),
          onPageLost(owner, () => lose(drop)),
        ),
      };
      function lose(forget: (source: Source) => Promise<void>) {
        if (!running.delete(token)) return;
        conversion.release();
        void forget(conversion.source);
      }
      running.set(token, conversion);
      return token;
    },

    async write(page: View, token: string, { folder, name, bytes }: { folder: string; name: string; bytes: unknown }) {
      const conversion = take(page, token);
      const { source, writing } = conversion;
      const result = { path: '', size: (bytes as Uint8Array).length };
      writing.push(folder);
      try {
        await ends.removeFormer(source);
        const written = await writeNewFile(folder, name, bytes, false, async path => {
          result.path = path;
          source.results.push(result);
          // Known before it is there: whenever the program ends, its next start finds it.
          if (running.has(token)) await sources.keep(source);
          return writeProduced(path, bytes);
        });
        // The disk took so long that nobody waits for the result any more.
        if (!running.has(token)) await removeResults({ results: [result] });
        return written;
      } catch (error) {
        source.results = source.results.filter(other => other !== result);
        const needed = source.results.reduce((sum, { size }) => sum + size, result.size);
        const refusal = await outputs.refuses(folder, error, needed);
        if (refusal) conversion.refusal = refusal;
        throw error;
      } finally {
        writing.splice(writing.indexOf(folder), 1);
      }
    },

    sourceOf: (page: View, token: string): Source => take(page, token).source,

    /** With `isEarly`, a failure doesn't count yet; nor while another program lets nobody read the file. */
    async end(page: View, token: string, isConverted: boolean, isEarly: boolean): Promise<SourceEnd> {
      const { source, release, writing, refusal } = take(page, token);
      running.delete(token);
      release();
      const [silent] = writing;
      const reason = isConverted ? undefined : silent === undefined ? refusal : outputs.doesNotAnswer(silent);
      const isOpenElsewhere = !isConverted && !reason && (await isHeld(source.path));
      if (!reason && !isEarly && !isOpenElsewhere)
        return ends.settle(source, isConverted).finally(() => busy.delete(pathKey(source.path)));
      const dropped = drop(source);
      if (silent === undefined) await dropped;
      return reason ? { is: 'held', reason } : { is: 'unfinished' };
    },

    /** A file that is not to be converted, or not again. */
    async leave(path: string, isConverted: boolean): Promise<SourceEnd> {
      const facts = await fileFacts(path);
      if (!facts) return { is: 'gone' };
      return ends.putAway({ path, ...facts, results: [], isSettled: false, isFailed: !isConverted });
    },

    /** Tries again to move a file that has been dealt with. "unfinished" when it has changed since. */
    async moveSettled(path: string): Promise<SourceEnd | undefined> {
      const source = sources.get(path);
      if (!source?.isSettled || busy.has(pathKey(path))) return undefined;
      busy.add(pathKey(path));
      try {
        const facts = await fileFacts(path);
        if (sameFacts(source, facts)) return await ends.putAway(source);
        if (facts || (await isSourceGone(path))) await sources.forget(path);
        return { is: facts ? 'unfinished' : 'gone' };
      } finally {
        busy.delete(pathKey(path));
      }
    },
  };
}
export type Conversions = ReturnType<typeof createConversions>;
