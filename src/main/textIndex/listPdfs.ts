import type { Dirent } from 'node:fs';
import { readdir, stat } from 'node:fs/promises';
import { extname, isAbsolute, join } from 'node:path';
import type { Listing } from '../../core/search/textIndex/indexChanges';
import { isUnder } from '../../core/search/textIndex/indexPaths';
import type { ListedFile } from '../../core/search/textIndex/memoryIndex';
import { kindOf } from '../folders/listFolder';

/** Files of one folder, with those of its subfolders. */
const MOST_FILES = 50_000;
/** Levels of subfolders. */
const MAX_DEPTH = 30;
/** A server that no longer answers holds a thread for each. */
const AT_A_TIME = 16;

/** The PDF files in a folder and its subfolders, but for those in an excluded one. What can't be listed is named. */
export async function listPdfs(
  folder: string,
  excluded: readonly string[] = [],
  signal?: AbortSignal,
): Promise<Listing> {
  const files: ListedFile[] = [];
  const unlisted: string[] = [];

  async function visit(dir: string, depth: number) {
    if (depth > MAX_DEPTH || excluded.some(other => isUnder(dir, other))) return;
    signal?.throwIfAborted();
    const entries = await readdir(dir, { withFileTypes: true }).catch(() => undefined);
    // Where a network folder was, an empty one may be left while it is away.
    if (!entries || (depth === 0 && entries.length === 0)) return void unlisted.push(dir);
    for (let at = 0; at < entries.length; at += AT_A_TIME) {
      const kinds = await Promise.all(entries.slice(at, at + AT_A_TIME).map(entry => look(dir, entry)));
      for (const found of kinds) {
        if (files.length === MOST_FILES) return;
        if (found?.facts) files.push(found.facts);
        else if (found) unlisted.push(found.path);
      }
    }
    for (const entry of entries) {
      if (files.length === MOST_FILES) return;
      if (!entry.isFile() && (await kindOf(dir, entry)).isDirectory()) await visit(join(dir, entry.name), depth + 1);
    }
  }
  if (isAbsolute(folder)) await visit(folder, 0);
  // What was not looked at is not gone.
  if (!isAbsolute(folder) || files.length === MOST_FILES) unlisted.push(folder);
  return { files, unlisted };
}

/** Undefined for what is no PDF file. */
async function look(dir: string, entry: Dirent) {
  if (extname(entry.name).toLowerCase() !== '.pdf' || !(await kindOf(dir, entry)).isFile()) return undefined;
  const path = join(dir, entry.name);
  const facts = await stat(path).catch(() => undefined);
  return { path, facts: facts && { location: path, size: facts.size, mtime: facts.mtimeMs } };
}
