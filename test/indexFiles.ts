import type { Desktop } from '../src/bridge/contract';
import type { playPlatform } from './playPlatform';

/** What the core does for the files of text indexes, with those of a core in memory. */
export function indexFiles(disk: () => Pick<ReturnType<typeof playPlatform>, 'core' | 'files'>) {
  const waiting = new Map<string, Uint8Array>();
  return {
    async textIndexLoad(path) {
      const bytes = disk().files.get(path);
      if (!bytes && path) throw new Error('Index illisible ou introuvable à cet emplacement.');
      const token = bytes ? `${waiting.size}` : null;
      if (token && bytes) waiting.set(token, bytes.slice());
      return { path, token, version: await disk().core.fileVersion(path) };
    },
    async textIndexPart(token) {
      const rest = waiting.get(token) as Uint8Array;
      waiting.set(token, rest.subarray(99));
      return rest.slice(0, 99);
    },
  } satisfies Partial<Desktop>;
}
