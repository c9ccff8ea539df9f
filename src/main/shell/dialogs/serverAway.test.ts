import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { setImmediate } from 'node:timers/promises';
import { expect, onTestFinished, test, vi } from 'vitest';
import { FakeShell, type FakeView } from '../../../../test/fakeShell';
import { temporaryFolder } from '../../../../test/temporaryFolder';
import { createDialogs } from './dialogs';

/** What lies there is asked for in vain, as on a server that has gone without a word. */
const SILENT = '/serveur muet';
const disk = vi.hoisted(() => ({ asked: 0 }));
vi.mock('node:fs/promises', async load => {
  const real = await load<typeof import('node:fs/promises')>();
  const orSilence =
    (ask: (path: string, options: object) => Promise<unknown>) =>
    async (path: string, options: object): Promise<unknown> => {
      if (path.startsWith(SILENT)) return new Promise(() => {});
      disk.asked++;
      return ask(path, options).finally(() => disk.asked--);
    };
  return {
    ...real,
    readdir: orSilence(real.readdir as never),
    stat: orSilence(real.stat),
    readFile: orSilence(real.readFile as never),
  };
});

test.runIf(process.platform === 'linux')('what came from a server that has gone can be saved elsewhere', async () => {
  const home = temporaryFolder();
  mkdirSync(join(home, '.config'));
  writeFileSync(join(home, '.config/user-dirs.dirs'), `XDG_DOCUMENTS_DIR="${SILENT}/marie"`);
  vi.stubEnv('HOME', home);
  vi.stubEnv('XDG_CONFIG_HOME', '');
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => {
    vi.useRealTimers();
    vi.unstubAllEnvs();
  });

  const shell = new FakeShell();
  void createDialogs(shell).saveFile(null, { proposed: `${SILENT}/commun/acte.pdf`, filters: [] });
  const view = shell.windows.at(-1)?.shown as FakeView;
  const found: unknown[] = [];
  for (const question of ['filePlaces', 'startFolder'])
    void shell.ask(view, question).then(answer => found.push(answer));
  while (found.length < 2) {
    // However slow, the disk of the computer answers in time.
    if (!disk.asked) await vi.advanceTimersByTimeAsync(100);
    await setImmediate();
  }
  // The places come first: nobody has to wait for the folder.
  expect(found).toEqual([
    expect.arrayContaining([expect.objectContaining({ kind: 'documents', path: `${SILENT}/marie` })]),
    expect.objectContaining({ path: home }),
  ]);
});
