import { readdirSync, readFileSync } from 'node:fs';
import { join, sep } from 'node:path';

/** The text of each file in a folder and below it, by its path from there. */
export const savedIn = (folder: string) =>
  Object.fromEntries(
    readdirSync(folder, { recursive: true, withFileTypes: true })
      .filter(entry => entry.isFile())
      .map(({ parentPath, name }) => join(parentPath, name))
      .map(path => [path.slice(folder.length + 1).replaceAll(sep, '/'), readFileSync(path, 'utf8')]),
  );
