import type { Dirent } from 'node:fs';
import { readdir } from 'node:fs/promises';
import { join, sep } from 'node:path';
import { MOST_LISTED } from '../../bridge/folders';
import { watchCandidate, watchedBelow } from '../../core/watchFolder/watchCandidate';
import { filterFor, isProfile, kindOf, MAX_DEPTH, readFirst } from '../folders/listFolder';

export interface WatchedFolder {
  input: string;
  output: string;
  extensions: readonly string[];
  subfolders: boolean;
}

/**
 * The files of a watched folder that are to be taken, in no order. What was put away doesn't count: it would soon fill
 * the list.
 */
export async function filesBelow(folder: WatchedFolder, known: (path: string) => boolean, signal: AbortSignal) {
  const isWanted = filterFor(folder.extensions);
  const paths: string[] = [];

  async function visit(dir: string, entries: readonly Dirent[], depth: number) {
    const others: Dirent[] = [];
    const start = join(dir, sep);
    for (const entry of entries) {
      if (paths.length === MOST_LISTED) return;
      // Most files of a full folder are known: each look goes through all of them.
      const path = start + entry.name;
      if (entry.isFile() && known(path)) {
        paths.push(path);
        continue;
      }
      if (entry.isDirectory() || !isWanted(entry.name)) {
        if (!entry.isFile()) others.push(entry);
        continue;
      }
      // A link may have taken the place of a known one: it leads to what others may not read.
      if ((known(path) || watchCandidate(path, folder)) && (await kindOf(dir, entry)).isFile()) paths.push(path);
    }
    if (!folder.subfolders || depth === MAX_DEPTH) return;
    for (const entry of others) {
      signal.throwIfAborted();
      const path = join(dir, entry.name);
      if (isProfile(path) || !watchedBelow(path, folder)) continue;
      if ((await kindOf(dir, entry)).isDirectory())
        await visit(path, await readdir(path, { withFileTypes: true }).catch(() => []), depth + 1);
    }
  }
  await visit(folder.input, await readFirst(folder.input), 0);
  return paths;
}
