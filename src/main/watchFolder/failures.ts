import { basename } from 'node:path';
import type { FailedFile } from '../../bridge/watchFolder';
import type { Source, Sources } from './sources';

/** By then the browser has put on the disk what a page keeps. */
const KEPT_MS = 60_000;

/**
 * Why files lie in "Traités" and were not converted. Pages log that, but an abrupt end takes the last seconds of what they
 * keep: nobody would look for these files.
 */
export function createFailures(sources: Sources) {
  const forgetLater = (path: string) =>
    setTimeout(() => sources.get(path)?.failure && void sources.forget(path), KEPT_MS).unref();

  return {
    async keep({ path, size, modified }: Source, location: string, reason: string) {
      const failure = { name: basename(path), reason };
      await sources.keep({ ...{ path: location, size, modified, failure }, results: [], isSettled: true });
      forgetLater(location);
    },
    /** The latest ones, for a page that begins to watch. */
    latest: (): FailedFile[] =>
      sources.all().flatMap(({ path, failure }) => {
        if (!failure) return [];
        forgetLater(path);
        return { ...failure, location: path };
      }),
  };
}
export type Failures = ReturnType<typeof createFailures>;
