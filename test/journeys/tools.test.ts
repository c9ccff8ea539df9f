/*
 * Bundles a tiny core program with Vite, runs it under the Node.js of the test, and makes sure
 * that neither of the two helper processes it starts is left running. The helper is a shell script
 * that appends its process number to a file before it answers, so the test knows which processes
 * to look for once the core has exited.
 */
import { spawnSync } from 'node:child_process';
import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { build } from 'vite';
import { expect, test, vi } from 'vitest';
import { temporaryFolder } from '../temporaryFolder';

const tools = join(import.meta.dirname, '../../src/main/tools');

test('built into one file, the core still runs its helper program, and none outlives it', async () => {
  const folder = temporaryFolder();
  const input = join(folder, 'core.ts');
  const exe = join(folder, 'outil');
  // Each process notes its number, answers and stays.
  writeFileSync(exe, `#!/bin/sh\necho $$ >> '${folder}/pids'\necho @pret\nexec sleep 100\n`, { mode: 0o755 });
  writeFileSync(
    input,
    `import { runTool } from '${tools}/runTool';
     import { startTool } from '${tools}/startTool';
     const exe = ${JSON.stringify(exe)};
     startTool('signer', [], { exe }).stdout.once('data', () =>
       runTool('boite', [], { exe, onSignal: signal => process.exit(signal === 'pret' ? 7 : 1) }));
     setTimeout(() => {}, 100_000);`,
  );
  const outDir = join(folder, 'dist');
  await build({ logLevel: 'error', build: { ssr: true, outDir, rolldownOptions: { input } } });

  const env = { ...process.env, OSTREL_PROFILE: folder };
  const { status, stderr } = spawnSync(process.execPath, [join(outDir, 'core.js')], { env, encoding: 'utf8' });
  // The core exits with 7 when the signal read from the helper is "pret", and with 1 on another.
  expect([status, stderr]).toEqual([7, '']);
  const pids = readFileSync(join(folder, 'pids'), 'utf8').trim().split('\n');
  expect(pids).toHaveLength(2);
  const listed = () => spawnSync('ps', ['-o', 'stat=', '-p', pids.join()], { encoding: 'utf8' }).stdout;
  // A dead process can stay listed as a zombie until it is reaped, so a state beginning with Z
  // counts as ended.
  await vi.waitFor(() => expect(listed()).not.toMatch(/^[^Z]/m));
});
