import { join } from 'node:path';
import { compact } from '../../shared/compact';
import { isRecord, textOrNone } from '../../shared/json';
import { jsonFile } from '../jsonFile';

interface Remembered {
  /** The version whose installer was no good. */
  refused?: string | undefined;
  /** What the server calls the content of which a part is there. */
  tag?: string | undefined;
}

export type UpdateMemory = ReturnType<typeof createUpdateMemory>;

/** What one start has to know of the one before. */
export function createUpdateMemory(profile: string) {
  const file = jsonFile(join(profile, 'mise-a-jour.json'));
  function read(): Remembered {
    const stored = file.read();
    const { refused, tag } = isRecord(stored) ? stored : {};
    return { refused: textOrNone(refused), tag: textOrNone(tag) };
  }
  return {
    read,
    keep(change: Remembered) {
      try {
        file.write(compact({ ...read(), ...change }));
      } catch {
        // The next start asks the server once more.
      }
    },
  };
}
