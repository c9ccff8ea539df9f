import { spawnSync } from 'node:child_process';
import { mkdirSync, symlinkSync, writeFileSync } from 'node:fs';
import { realpath } from 'node:fs/promises';
import { join } from 'node:path';
import { expect, onTestFinished, test, vi } from 'vitest';
import type { FakeView } from '../../../test/fakeShell';
import { playWindows } from '../../../test/playWindows';
import { temporaryFolder } from '../../../test/temporaryFolder';

vi.mock(import('node:fs/promises'), async original => {
  const real = await original();
  return { ...real, realpath: vi.fn(real.realpath) as never };
});

async function play() {
  const folder = temporaryFolder();
  const path = join(folder, 'acte.pdf');
  writeFileSync(path, '');
  const played = playWindows();
  await played.open('a b');
  const [a, b] = [played.page('a'), played.page('b')];
  for (const page of [a, b]) await played.shell.ask(page, 'tabReady');
  const claim = (page: FakeView, ...paths: string[]) =>
    played.shell.ask(
      page,
      'claimFiles',
      paths.map(path => ({ path, startPage: 3 })),
    );
  const report = (page: FakeView, hasDoc: boolean, location = path) =>
    played.shell.ask(page, 'setDirty', false, hasDoc ? 'acte.pdf' : '', hasDoc, location);
  return { ...played, folder, path, a, b, claim, report };
}

/** Two more of the file "acte.pdf": links, which on Windows only administrators make, or what Windows takes for the same. */
function otherPaths(folder: string) {
  if (process.platform === 'win32')
    return [join(folder.toLowerCase(), 'ACTE.PDF'), shortPath(join(folder, 'acte.pdf'))];
  symlinkSync(folder, join(folder, 'lien'));
  symlinkSync('acte.pdf', join(folder, 'autre.pdf'));
  return [join(folder, 'lien/acte.pdf'), join(folder, 'autre.pdf')];
}
/** Such as C:\PROGRA~1. */
function shortPath(path: string) {
  const command = ['/c', `for %I in ("${path}") do @echo %~sI`];
  return spawnSync('cmd', command, { encoding: 'utf8', windowsVerbatimArguments: true }).stdout.trim();
}

test('a file that a tab has is shown there, by whatever path it is asked for', async () => {
  const { folder, path, a, b, claim, report, shell, strips, settle } = await play();
  await report(a, true);
  mkdirSync(join(folder, 'sous'));
  const other = join(folder, 'sans.pdf');
  const spellings = [path, `${folder}/sous/../acte.pdf`, ...otherPaths(folder)];
  expect(await claim(b, ...spellings, other)).toEqual([false, false, false, false, true]);
  await settle();
  expect([strips(), shell.windows[0]?.raises]).toEqual(['[acte.pdf] b', 4]);
  expect(a.lastTold('onAskedAgain')).toEqual([{ startPage: 3 }]);
});

test('a file that a tab has is not opened again because its server is slow to answer', async () => {
  const { folder, a, b, claim, report, settle } = await play();
  const [path = ''] = otherPaths(folder);
  await report(a, true, path);
  await claim(b, path);
  await settle();
  vi.mocked(realpath).mockReturnValue(new Promise(() => {}));
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => {
    vi.mocked(realpath).mockReset();
    vi.useRealTimers();
  });
  const claims = claim(b, path);
  await vi.advanceTimersByTimeAsync(5000);
  expect(await claims).toEqual([false]);
});

test('a file that is being opened is not opened twice, until that has come to nothing', async () => {
  const { path, a, b, claim, report, shell, page } = await play();
  const claims = await Promise.all([claim(a, path, path), claim(b, path)]);
  // Whichever page the disk answers first.
  expect(claims.flat().filter(Boolean)).toEqual([true]);

  await shell.ask(a, 'openPathsElsewhere', [path], 'tabs');
  for (const claimant of [a, b]) await shell.ask(claimant, 'releaseFiles', [path]);
  expect(await claim(b, path)).toEqual([false]);

  const opener = page('acte.pdf');
  await report(opener, false, '');
  expect([await claim(b, path), opener.lastTold('onAskedAgain')]).toEqual([[false], undefined]);
  await shell.ask(opener, 'openedNothing');
  expect(await claim(b, path)).toEqual([true]);
  b.close();
  expect(await claim(a, path)).toEqual([true]);
});

test('where a file is open is told to whoever would write it', async () => {
  const { path, a, b, report, windows } = await play();
  await report(a, true);
  const elsewhere = windows.addTab(windows.newFrame()).view;
  expect(await Promise.all([a, b, elsewhere].map(page => windows.openBesides(page, path)))).toEqual([
    undefined,
    'inOtherTab',
    'inOtherWindow',
  ]);
});

test('who chooses the file of his own document gets the path under which it is open', async () => {
  const { folder, path, a, report, windows } = await play();
  await report(a, true);
  const chosen = [...otherPaths(folder), join(folder, 'sans.pdf')];
  expect(await Promise.all(chosen.map(other => windows.pathInPage(a, other)))).toEqual([path, path, chosen[2]]);
});
