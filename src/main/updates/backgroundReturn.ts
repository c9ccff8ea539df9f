import { rmSync } from 'node:fs';
import { join } from 'node:path';
import { isRecord } from '../../shared/json';
import { jsonFile } from '../jsonFile';

/** In ms. Whoever starts the program later wants a window. */
const VALID = 15 * 60_000;

/** By it a program that was replaced while it waited without a window comes back as it was: the installer only starts it. */
export function backgroundReturn(profile: string) {
  const file = jsonFile(join(profile, 'relance-arriere-plan.json'));
  return {
    announce: (version: string) => file.write({ at: Date.now(), version }),
    /** Once. */
    take() {
      const mark = file.read();
      if (mark === undefined) return false;
      rmSync(file.path, { force: true });
      const age = Date.now() - (isRecord(mark) && typeof mark.at === 'number' ? mark.at : 0);
      return age >= 0 && age < VALID;
    },
  };
}
