import { createHash } from 'node:crypto';
import { readdirSync, readFileSync } from 'node:fs';
import { mkdir, rm, unlink, writeFile } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import type { FileFacts } from '../../bridge/files';
import { parseJson } from '../../shared/json';
import { pathKey } from '../../shared/pathKey';
import { createQueue } from '../../shared/queue';
import { fileFacts, isMissing } from '../files/fileFacts';
import { renamePatiently } from '../files/renamePatiently';

/** A file of the watched folder that is being converted, or was and still lies there. */
export interface Source extends FileFacts {
  path: string;
  /** What was written of it. */
  results: { path: string; size: number }[];
  /** The file was converted, and is only to be moved any more. */
  isSettled: boolean;
  /** The file was not converted, and is only to be moved as well. */
  isFailed?: boolean;
  /** The file lies in "Traités", and was not converted. */
  failure?: { name: string; reason: string };
}

/** Ends the name of an entry that is being written. */
const HALF = '.tmp';

/** With a server or a drive that is away, all files seem to be missing, and come back. */
export const isSourceGone = async (path: string) => (await isMissing(path)) && !(await isMissing(dirname(path)));

/** Survives a power cut once it is kept: each source is a small file in this folder of the profile. */
export function createSources(folder: string) {
  const entryOf = (path: string) => join(folder, createHash('sha256').update(pathKey(path)).digest('hex'));
  const inTurn = createQueue();
  /** Read at its first use: most users watch no folder. */
  let read: Map<string, Source> | undefined;
  const sources = () => (read ??= new Map(readSources(folder).map(source => [pathKey(source.path), source])));

  return {
    get: (path: string) => sources().get(pathKey(path)),
    all: () => [...sources().values()],
    keep(source: Source): Promise<void> {
      sources().set(pathKey(source.path), source);
      const entry = entryOf(source.path);
      const text = JSON.stringify(source);
      return inTurn(async () => {
        await mkdir(folder, { recursive: true });
        await writeFile(entry + HALF, text, { flush: true });
        await renamePatiently(entry + HALF, entry);
        // While the program runs, it still knows.
      }).catch(() => {});
    },
    async forget(path: string): Promise<void> {
      if (!sources().delete(pathKey(path))) return;
      // The next start finds a file that is gone, or has changed.
      await inTurn(() => rm(entryOf(path), { force: true })).catch(() => {});
    },
  };
}
export type Sources = ReturnType<typeof createSources>;

function readSources(folder: string): Source[] {
  try {
    const names = readdirSync(folder).filter(name => !name.endsWith(HALF));
    const texts = names.map(name => readFileSync(join(folder, name), 'utf8'));
    return texts.map(text => parseJson(text) as Source | undefined).filter(source => !!source);
  } catch {
    return [];
  }
}

/** Of a conversion that has not come to its end. What somebody has changed since stays. False when one was out of reach. */
export async function removeResults({ results }: Pick<Source, 'results'>, isLatest = () => true) {
  let isDone = true;
  for (const { path, size } of results) {
    const facts = await fileFacts(path);
    if (!facts) isDone &&= await isSourceGone(path);
    else if (facts.size === size && isLatest()) await unlink(path).catch(() => {});
  }
  return isDone;
}
