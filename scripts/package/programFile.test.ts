/*
 * Makes a program file from the running Node.js, starts it twice and compares what it prints. CORE
 * and TOOLS are written where the program looks for its scripts, and answer in JSON with what they
 * were given. The first start reaches the core, the second, with --outil, the tools.
 */
import { spawn, spawnSync } from 'node:child_process';
import { once } from 'node:events';
import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect } from 'vitest';
import { temporaryFolder } from '../../test/temporaryFolder';
import { testWith } from '../../test/testWith';
import { makeProgramFile } from './programFile.mjs';

/**
 * Forty reads of an input that stays open each hold a thread, so stat answers only if the pool has
 * more than forty; Node.js has four by itself. JSON drops an undefined `inherited`, hence its
 * absence from the expected answer.
 */
const CORE = `
const { getAsset } = require('node:sea');
const { read, stat } = require('node:fs');
for (let files = 0; files < 40; files++) read(0, Buffer.alloc(1), 0, 1, null, () => {});
stat('.', () => {
  const [, program, ...given] = process.argv;
  const { OSTREL_PUBLISHER: inherited } = process.env;
  const settings = JSON.parse(getAsset('settings', 'utf8'));
  console.log(JSON.stringify({ isOwnPath: program === process.execPath, given, inherited, settings }));
});`;
const TOOLS = 'console.log(JSON.stringify(process.argv.slice(1)))';

testWith.windows('the program’s file runs the core, also while many files keep it waiting, and its tools', async () => {
  const folder = temporaryFolder();
  const file = join(folder, 'Ostrel PDF.exe');
  // Only the folder ending in .new exists, so the core is found by way of the fallback.
  const core = join(folder, '1.2.new/dist/main');
  mkdirSync(core, { recursive: true });
  writeFileSync(join(core, 'index.js'), CORE);
  writeFileSync(join(core, 'outils.js'), TOOLS);
  const settings = { OSTREL_PUBLISHER: 'Mairie' };
  makeProgramFile(process.execPath, file, '1.2', settings);

  const given = ['--sans-echec', 'C:\\Été 2026\\l’acte "signé".pdf', ''];
  const program = spawn(file, given, { stdio: ['pipe', 'pipe', 'inherit'] });
  const [answer] = await once(program.stdout, 'data');
  expect(JSON.parse(String(answer))).toEqual({ isOwnPath: true, given, settings });
  // Not before the answer has come: this releases the waiting reads.
  program.stdin.end();
  await once(program, 'exit');

  const { stdout } = spawnSync(file, ['--outil', 'imprimantes', '--nom', 'é'], { encoding: 'utf8' });
  expect(JSON.parse(stdout)).toEqual(['--outil', 'imprimantes', '--nom', 'é']);
});
