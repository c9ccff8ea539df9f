import { spawn } from 'node:child_process';
import { existsSync } from 'node:fs';
import { join } from 'node:path';
import { text } from 'node:stream/consumers';
import { expect, test } from 'vitest';
import { WINE } from '../../scripts/windows/places.mjs';

const SCRIPT = join(import.meta.dirname, '../../scripts/windows/run.mjs');

/** What their names or folders contain. */
const FILES = [
  'src/main/system/windows',
  'src/main/tools/windows',
  'src/main/scanning',
  'src/native',
  'scripts/package',
  'journeys/windows',
  'updating',
];

// Each of its tests has a limit of its own, and a slow computer needs longer for all of them than a journey may take.
test.runIf(existsSync(WINE))('what only Windows can do, under its own Node.js', { timeout: 0 }, async () => {
  const run = spawn(process.execPath, [SCRIPT, 'test', ...FILES], {
    stdio: ['ignore', 'pipe', 'pipe'],
  });
  const ended = new Promise(resolve => run.once('exit', resolve));
  const said = await Promise.all([text(run.stdout), text(run.stderr)]);
  expect(await ended, said.join('\n')).toBe(0);
});
