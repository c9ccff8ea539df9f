import { readdir } from 'node:fs/promises';
import { basename, dirname, join, parse } from 'node:path';
import { fileFacts } from '../files/fileFacts';
import type { Source } from './sources';

/** Two programs that have begun with one file end it at about the same time. */
const TOGETHER_MS = 10 * 60_000;

const plain = (name: string) => {
  const { name: stem, ext } = parse(name);
  return stem.replace(/ \(\d+\)$/, '') + ext;
};

/**
 * Whether another program has made the same of a file: then one of the two results has a number behind its name. Nothing
 * tells when it has written elsewhere, and two results are better than none.
 */
export async function hasTwin({ results }: Pick<Source, 'results'>) {
  const last = results.at(-1);
  if (!last) return true;
  const folder = dirname(last.path);
  const own = new Set(results.map(({ path }) => basename(path)));
  const made = await fileFacts(last.path);
  for (const name of await readdir(folder).catch(() => [])) {
    if (own.has(name) || plain(name) !== plain(basename(last.path))) continue;
    const facts = await fileFacts(join(folder, name));
    if (facts && made && Math.abs(facts.modified - made.modified) < TOGETHER_MS) return true;
  }
  return false;
}
