import { createHash } from 'node:crypto';
import { mkdirSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { unlink } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import type { FileFacts } from '../../bridge/files';
import { parseJson } from '../../shared/json';
import { fileFacts, isMissing } from '../files/fileFacts';
import { pathKey } from '../files/pathKey';

/** A file of the watched folder that is being converted, or was and still lies there. */
export interface Source extends FileFacts {
  path: string;
  /** What was written of it. */
  results: { path: string; size: number }[];
  /** It is only to be moved any more. */
  isSettled: boolean;
}

export const isSame = (a: FileFacts, b: FileFacts | null | undefined) =>
  !!b && a.size === b.size && a.modified === b.modified;

/** Survives an abrupt end of the program: each source is a small file in this folder of the profile. */
export function createSources(folder: string) {
  const entryOf = (path: string) => join(folder, createHash('sha256').update(pathKey(path)).digest('hex'));
  /** Read at its first use: most users watch no folder. */
  let read: Map<string, Source> | undefined;
  const sources = () => (read ??= new Map(readSources(folder).map(source => [pathKey(source.path), source])));

  return {
    get: (path: string) => sources().get(pathKey(path)),
    all: () => [...sources().values()],
    keep(source: Source) {
      sources().set(pathKey(source.path), source);
      try {
        mkdirSync(folder, { recursive: true });
        writeFileSync(entryOf(source.path), JSON.stringify(source));
      } catch {
        // While the program runs, it still knows.
      }
    },
    forget(path: string) {
      if (!sources().delete(pathKey(path))) return;
      try {
        rmSync(entryOf(path), { force: true });
      } catch {
        // The next start finds a file that is gone, or has changed.
      }
    },
  };
}
export type Sources = ReturnType<typeof createSources>;

function readSources(folder: string): Source[] {
  try {
    const texts = readdirSync(folder).map(name => readFileSync(join(folder, name), 'utf8'));
    // A write that was cut short has left no JSON.
    return texts.map(text => parseJson(text) as Source | undefined).filter(source => !!source);
  } catch {
    return [];
  }
}

/** With its folder out of reach, it may only lie on a drive that is not connected: Windows often does that after the log-on. */
export const isGone = async (path: string) => (await isMissing(path)) && !(await isMissing(dirname(path)));

/** Of a conversion that has not come to its end. What somebody has changed since stays. False when one was out of reach. */
export async function removeResults({ results }: Pick<Source, 'results'>) {
  let isDone = true;
  for (const { path, size } of results) {
    const facts = await fileFacts(path);
    if (facts?.size === size) await unlink(path).catch(() => {});
    else if (!facts) isDone &&= await isGone(path);
  }
  return isDone;
}
