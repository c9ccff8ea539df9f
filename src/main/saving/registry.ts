import { createHash } from 'node:crypto';
import { mkdirSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';

/**
 * Lists paths that an abrupt end of the program would leave behind. Each is a small file in a folder of the profile: to
 * replace one list again and again would hold up the core while many files are written. What can't be written there is
 * lost, and the save goes on.
 */
export function createRegistry(folder: string) {
  const entryOf = (path: string) => join(folder, createHash('sha256').update(path).digest('hex'));
  return {
    list(): string[] {
      try {
        return readdirSync(folder)
          .map(name => readFileSync(join(folder, name), 'utf8'))
          .filter(Boolean)
          .sort();
      } catch {
        return [];
      }
    },
    add(path: string) {
      try {
        mkdirSync(folder, { recursive: true });
        writeFileSync(entryOf(path), path);
      } catch {
        // A full disk of the profile is no reason to refuse a document its place on another.
      }
    },
    remove(...paths: string[]) {
      for (const path of paths) {
        try {
          rmSync(entryOf(path), { force: true });
        } catch {
          // The next start finds nothing there, and tries again.
        }
      }
    },
  };
}
