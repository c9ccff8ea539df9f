import type { EutlStatus, EutlUpdateResult } from '../../../core/signing/trustedLists';
import { jsonFile } from '../../jsonFile';
import { writeErrorMessage } from '../../saving/documentWrite';
import { writeError } from '../../saving/writeError';
import { type Edition, isLapsed } from './edition';
import { type EutlCache, readCache } from './eutlCache';
import type { EutlAuthority } from './listContents';
import type { TrustedLists } from './readTrustedLists';

const WEEK_MS = 604_800_000;

/** The European authorities as they were last read. `readLists` gets the editions that are known. */
export function eutlStore(path: string, readLists: (known: readonly Edition[]) => Promise<TrustedLists>) {
  const file = jsonFile(path);
  const read = () => readCache(file.read());
  function write({ updatedAt, auto, authorities, countries, failed, editions }: EutlCache) {
    try {
      file.write({ updatedAt, auto, authorities, countries, failed, editions });
    } catch (cause) {
      throw new Error(writeErrorMessage(writeError(cause, path, { stage: 'write' }), path), { cause });
    }
  }

  async function readAgain(): Promise<EutlUpdateResult> {
    const lists = await readLists(read().editions);
    const former = read();
    // A server that fails for a day takes nobody's trust away.
    const kept = former.editions.filter(edition => lists.failed.includes(edition.country) && !isLapsed(edition));
    const isKept = ({ country }: EutlAuthority) => kept.some(edition => edition.country === country);
    const authorities = [...lists.authorities, ...former.authorities.filter(isKept)];
    write({
      ...lists,
      updatedAt: new Date().toISOString(),
      auto: former.auto,
      authorities,
      editions: [...lists.editions, ...kept],
    });
    return { count: authorities.length, countries: lists.countries.length, failed: lists.failed };
  }

  let running: Promise<EutlUpdateResult> | undefined;
  return {
    status(): Omit<EutlStatus, 'canCheck'> {
      const { updatedAt, auto, authorities, countries, failed } = read();
      return { updatedAt, auto, count: authorities.length, countries: countries.length, failed };
    },
    setAuto: (auto: boolean) => write({ ...read(), auto }),
    due() {
      const { auto, updatedAt } = read();
      return auto && !(updatedAt && Date.now() - Date.parse(updatedAt) <= WEEK_MS);
    },
    /** Who asks meanwhile waits for the same answer. */
    update() {
      running ??= readAgain().finally(() => {
        running = undefined;
      });
      return running;
    },
  };
}
