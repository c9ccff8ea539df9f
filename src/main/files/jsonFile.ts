import { mkdir, readFile, rename, rm, writeFile } from 'node:fs/promises';
import { dirname } from 'node:path';

/** A small settings file. What it holds is read with suspicion: people and other programs can change it. */
export interface JsonFile<Value> {
  read(): Promise<Value>;
  write(value: Value): Promise<void>;
}

/** Written beside its place, then moved there, so that a reader never sees half a file. */
export function jsonFile<Value>(path: string, understand: (stored: unknown) => Value): JsonFile<Value> {
  let written = 0;
  return {
    async read() {
      const stored = await readFile(path, 'utf8')
        .then(JSON.parse)
        .catch(() => undefined);
      return understand(stored);
    },
    async write(value) {
      await mkdir(dirname(path), { recursive: true });
      const fresh = `${path}.${process.pid}-${++written}.tmp`;
      try {
        await writeFile(fresh, JSON.stringify(value));
        await rename(fresh, path);
      } catch (error) {
        await rm(fresh, { force: true });
        throw error;
      }
    },
  };
}
