import { appendFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as pause } from 'node:timers/promises';
import { afterAll, beforeAll } from 'vitest';
import { holdFile } from './holdFile';

const TURN = join(tmpdir(), 'ostrel-tour');

/** The tests of this file change what Windows has once: its user, its printer. Other files that do wait until they are done. */
export function takeTurns() {
  let release: (() => void) | undefined;
  beforeAll(async () => {
    while (process.platform === 'win32' && !release) {
      try {
        appendFileSync(TURN, '');
        release = await holdFile(TURN, 0);
      } catch {
        await pause(100);
      }
    }
  });
  afterAll(() => release?.());
}
