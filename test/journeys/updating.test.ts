/*
 * Plays a whole update on Windows: an installed trial program finds a newer version on a local
 * server, installs it and comes back. The server has to start first, because its address is built
 * into both the old program and the installer. The installer is then signed by a maker whose
 * authority the computer trusts. The second half joins the restarted program through the same
 * profile and looks for the document and the stored setting.
 */
import { spawnSync } from 'node:child_process';
import { readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished } from 'vitest';
import { handmade } from '../fixtures/handmade';
import { startSecureServer } from '../localServer';
import { leavePrintsToOthers } from '../pdfPrinter';
import { joinReturned, startProgram } from '../program';
import { newAuthority, newMaker, sign, trust } from '../signedProgram';
import { temporaryFolder } from '../temporaryFolder';
import { testWith } from '../testWith';
import { makeTrialInstaller, makeTrialProgram } from '../trialInstaller';
import { changeRegistry } from '../windowsRegistry';

const OSTREL_PUBLISHER = 'Éditeur';
const INSTALLED = join(process.env.LOCALAPPDATA ?? '', 'Programs/Ostrel PDF');

testWith.windows('an update takes the program’s place, which comes back with its settings and documents', async () => {
  const folder = temporaryFolder();
  const path = join(folder, 'Délibération n° 4.pdf');
  writeFileSync(path, handmade('A', { A: '/MediaBox[0 0 595 842]' }));
  let installer = '';
  let upToDate = false;
  const { address } = await startSecureServer((request, response) => {
    const latest = { ok: true, latest: '99.2.0', upToDate, url: `${address}/Setup.exe` };
    // Both `installer` and `upToDate` are read at each request, so they can be set after the
    // server has started, and the answer can change during the test.
    response.end(request.url === '/Setup.exe' ? readFileSync(installer) : JSON.stringify(latest));
  });
  const settings = { OSTREL_UPDATE_SERVER: address, OSTREL_PUBLISHER };
  const authority = newAuthority('Autorité');
  trust(authority);
  installer = sign(makeTrialInstaller(folder, '99.2.0', settings), newMaker(OSTREL_PUBLISHER, authority), authority);
  makeTrialProgram(INSTALLED, '99.1.0', settings);
  onTestFinished(() => {
    // A program that is ended by force leaves the process that it was just creating, which holds the file for ever.
    spawnSync('taskkill', ['/f', '/im', 'Ostrel PDF.exe']);
    // Else it would take what other journeys have in the usual one.
    const setTemporary = (TEMP = '') => changeRegistry({ 'HKEY_CURRENT_USER\\Environment': { TEMP } });
    setTemporary(folder);
    // With `_?=` an NSIS uninstaller works in place and does not hand over to a copy of itself, so
    // the call waits for its end. The argument must come last and unquoted, hence the verbatim
    // arguments. The uninstaller leaves its own file, which is removed below.
    spawnSync(join(INSTALLED, 'Uninstall.exe'), ['/S', `_?=${INSTALLED}`], { windowsVerbatimArguments: true });
    setTemporary(process.env.TEMP);
    for (const left of [INSTALLED, join(tmpdir(), 'ostrel-pdf-mise-a-jour')])
      rmSync(left, { recursive: true, force: true });
  });

  leavePrintsToOthers();
  const { core, profile, pageShowing } = await startProgram({
    installed: join(INSTALLED, 'Ostrel PDF.exe'),
    args: [path],
  });
  const page = await pageShowing('Ouvert : Délibération');
  await page.evaluate(() => localStorage.setItem('ostrel.essai', 'gardé'));
  await page.keyboard.press('Control+Shift+H');
  await page.getByRole('button', { name: 'Vérifier les mises à jour' }).click();
  await page.getByRole('button', { name: 'Mettre à jour', exact: true }).click();
  // The old program has to end before the server's answer changes and the test looks for its
  // successor.
  await core.ended;
  // Or the program, which runs the present build, would get it once more.
  upToDate = true;

  const returned = await joinReturned(profile);
  const again = await returned.pageShowing('Ouvert : Délibération');
  expect(await again.evaluate(() => localStorage.getItem('ostrel.essai'))).toBe('gardé');
  // The listing is compared whole, so an entry left by version 99.1.0 would fail it.
  expect(readdirSync(INSTALLED).sort()).toEqual(['99.2.0', 'Ostrel PDF.exe', 'Uninstall.exe']);
});
