/*
 * Programs are started under bad conditions: after an interrupted rewrite, with a stored zoom,
 * with a file that never opens, and without a browser. What is wrong is prepared before each
 * start, except the pipe, which a running page asks for.
 */
import { execFileSync } from 'node:child_process';
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { interruptedRewrites } from '../../src/main/saving/interruptedRewrites';
import { BUS, connectSessionBus } from '../../src/main/system/sessionBus';
import { linuxDesktop } from '../linuxDesktop';
import { startCore, startProgram } from '../program';
import { temporaryFolder } from '../temporaryFolder';
import { testWith } from '../testWith';

test('a start puts right a file that was left half written, and pages that the browser has zoomed', async () => {
  const profile = temporaryFolder();
  const [file, copy] = [join(profile, 'rapport.pdf'), join(profile, 'copie.pdf')];
  writeFileSync(file, '%PDF-1.7 half');
  writeFileSync(copy, '%PDF-1.7 as it was');
  // The rewrite is begun and never finished here, so the profile still tells of it when the
  // program starts.
  const rewrites = interruptedRewrites(profile);
  rewrites.add(file, copy);
  await rewrites.begin(copy, [new TextEncoder().encode('%PDF-1.7 half and half')]);
  // Chromium takes each zoom level as a factor of 1.2, so -6 would shrink the pages to about a
  // third and lower `devicePixelRatio` with them.
  const zooms = { per_host_zoom_levels: { x: { 'ostrel.localhost': { zoom_level: -6 } } } };
  mkdirSync(join(profile, 'navigateur/Default'), { recursive: true });
  writeFileSync(join(profile, 'navigateur/Default/Preferences'), JSON.stringify({ partition: zooms }));

  const { answer, firstPage } = await startProgram({ profile });
  expect(await firstPage().evaluate(() => devicePixelRatio)).toBe(1);
  await answer('« rapport.pdf » est sans doute incomplet', 'Rétablir la copie');
  await expect.poll(() => readFileSync(file, 'utf8')).toBe('%PDF-1.7 as it was');
});

testWith.links('the program ends although a file that it has been asked for never opens', async () => {
  // Opening a named pipe for reading waits until someone writes to it, and nobody does.
  const pipe = join(temporaryFolder(), 'tube.pdf');
  execFileSync('mkfifo', [pipe]);
  const { core, firstPage } = await startProgram();
  await firstPage().evaluate(async path => {
    window.desktop?.fileVersion(path).catch(() => {});
    // This later request is awaited so that the one for the pipe has gone out before the program
    // is told to end.
    await window.desktop?.tabsList();
  }, pipe);
  // `kill` sends SIGTERM, yet the process is expected to end by SIGKILL.
  core.process.kill();
  expect(await core.ended).toEqual([null, 'SIGKILL']);
});

test.runIf(process.platform === 'linux')(
  'whoever starts the installed program by a click learns why it does not open',
  async () => {
    await linuxDesktop().logIn();
    const told: unknown[] = [];
    const desktop = await connectSessionBus();
    // The test plays the notification service. It declares no capabilities, and from the other
    // call it keeps the fifth value, which is the body of the message; the reply is the number of
    // the notification.
    desktop.serve(({ name, values }) => {
      if (name.endsWith('GetCapabilities')) return ['as', [[]]];
      told.push(values[4]);
      return ['u', [1]];
    });
    // The name is claimed once the handler is in place, so no call can arrive unanswered.
    await desktop.call(BUS, 'org.freedesktop.DBus.RequestName', 'su', ['org.freedesktop.Notifications', 0]);
    const env = { OSTREL_PROFILE: temporaryFolder(), OSTREL_INSTALLED: '1', OSTREL_BROWSER: '/absent' };
    const { ended } = startCore([], temporaryFolder(), env);
    expect(await ended).toEqual([1, null]);
    desktop.close();
    expect(told).toEqual([expect.stringMatching(/«\s\/absent\s», indiqué par OSTREL_BROWSER, est introuvable/)]);
  },
);
