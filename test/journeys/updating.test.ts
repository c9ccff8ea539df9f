import { spawn, spawnSync } from 'node:child_process';
import { once } from 'node:events';
import { existsSync, readdirSync, readFileSync } from 'node:fs';
import { basename, join } from 'node:path';
import { expect, onTestFinished, vi } from 'vitest';
import { startSecureServer } from '../localServer';
import { startProgram } from '../program';
import { newAuthority, newMaker, sign, trust } from '../signedProgram';
import { temporaryFolder } from '../temporaryFolder';
import { testWith } from '../testWith';
import { makeTrialInstaller } from '../trialInstaller';

const publisher = 'Éditeur';
const INSTALLED = join(process.env.LOCALAPPDATA ?? '', 'Programs/Ostrel PDF');

testWith.windows('the program renews itself', async () => {
  const folder = temporaryFolder();
  let latest = '';
  const { address, asked } = await startSecureServer((request, response) => {
    if (request.url?.startsWith('/api'))
      return response.end(
        JSON.stringify({ ok: true, latest: '99.2', upToDate: false, url: `${address}/Setup-99.2.exe` }),
      );
    return response.end(readFileSync(latest));
  });
  const settings = { OSTREL_UPDATE_SERVER: address, OSTREL_PUBLISHER: publisher };
  const authority = newAuthority('Autorité');
  trust(authority);
  const maker = newMaker(publisher, authority);
  console.time('make');
  const first = makeTrialInstaller(folder, '99.1', settings);
  latest = sign(makeTrialInstaller(folder, '99.2', settings), maker, authority);
  console.timeEnd('make');
  console.time('install');
  expect(spawnSync(first, ['/S']).status).toBe(0);
  console.timeEnd('install');
  console.log(readdirSync(INSTALLED));
  const program = await startProgram({ installed: join(INSTALLED, 'Ostrel PDF.exe') });
  const page = await program.pageShowing('est disponible');
  await page.getByRole('button', { name: 'Mettre à jour maintenant' }).click();
  console.time('end');
  await program.core.ended;
  console.timeEnd('end');
  console.log(program.journal());
  await vi.waitFor(() => expect(readdirSync(INSTALLED)).toContain('99.2'));
  console.log(readdirSync(INSTALLED), asked);
  await new Promise(done => setTimeout(done, 15000));
  console.log(readdirSync(INSTALLED), program.journal());
});
