import { mkdirSync, readFileSync, renameSync, writeFileSync } from 'node:fs';
import { dirname } from 'node:path';

export type JsonFile = ReturnType<typeof jsonFile>;

/**
 * A small file of the profile. It is read and written at once, without waiting: so two changes never overlap, and who
 * reads it finds the old content or the new one, whole.
 */
export function jsonFile(path: string) {
  return {
    path,
    /** Undefined when there is none that can be read. */
    read(): unknown {
      try {
        return JSON.parse(readFileSync(path, 'utf8'));
      } catch {
        return undefined;
      }
    },
    write(value: unknown, indentation?: number) {
      mkdirSync(dirname(path), { recursive: true });
      // Renamed before its content is on the disk, it would be empty after a power cut.
      writeFileSync(`${path}.tmp`, JSON.stringify(value, null, indentation), { flush: true });
      renameSync(`${path}.tmp`, path);
    },
  };
}
