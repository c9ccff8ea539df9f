import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { expect } from 'vitest';
import { testWith } from '../../../../../test/testWith';
import { runWindowsTool } from '../../../../../test/windowsTool';

testWith.windows('a program that has not been asked to quit is ended; one that has may take its time', async () => {
  for (const [input, lasts, code] of [
    ['', 600_000, 1],
    ['fini', 2000, 5],
  ] as const) {
    const program = spawn(process.execPath, ['-e', `setTimeout(() => process.exit(5), ${lasts})`]);
    const end = once(program, 'exit');
    await runWindowsTool('office-veille', ['--processus', `${program.pid}`], { input });
    expect(await end).toEqual([code, null]);
  }
});
