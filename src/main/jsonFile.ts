import { mkdirSync, readFileSync, renameSync, writeFileSync } from 'node:fs';
import { dirname } from 'node:path';

/**
 * A small file of the profile. It is read and written at once, without waiting: so two changes never overlap, and who
 * reads it finds the old content or the new one, whole. It is not flushed to the disk: behind a large save that would hold
 * up the core for seconds.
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
      const text = JSON.stringify(value, null, indentation);
      mkdirSync(dirname(path), { recursive: true });
      writeFileSync(`${path}.tmp`, text);
      try {
        renameSync(`${path}.tmp`, path);
      } catch {
        // Windows replaces no file that an antivirus is just reading, but lets it be changed.
        writeFileSync(path, text);
      }
    },
  };
}
