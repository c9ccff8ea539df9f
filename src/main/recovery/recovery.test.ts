import { existsSync, mkdirSync, readdirSync, utimesSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import type { FakeView } from '../../../test/fakeShell';
import { holdFile } from '../../../test/holdFile';
import { playWindows } from '../../../test/playWindows';
import { temporaryFolder, temporaryProfile } from '../../../test/temporaryFolder';
import { type RecoveryEntry, recoveryMembers } from '../../bridge/recovery';
import { serve } from '../shell/serve';
import { createRecovery } from './recovery';

temporaryProfile();

const KEY = 'copie-0001';

async function play(profile = temporaryFolder()) {
  const played = playWindows({ copyOf: page => recovery.copyOf(page) });
  const { shell } = played;
  const recovery = createRecovery(profile, played.windows);
  serve(shell, recoveryMembers, recovery.handlers);
  const frame = await played.open('a [b*]');
  const [other, page] = [played.page('a'), played.page('b')];
  return {
    ...played,
    profile,
    frame,
    page,
    other,
    write: (from: FakeView, key = KEY) =>
      shell.ask(from, 'recoveryWrite', key, { name: 'b', savedAt: '2026' }, new Uint8Array(3)),
    offered: async () => ((await shell.ask(other, 'recoveryList')) as RecoveryEntry[]).map(({ key }) => key),
  };
}

type Played = Awaited<ReturnType<typeof play>>;

test.each<[string, (played: Played) => unknown, boolean]>([
  ['whose process ends', ({ page }) => page.kill(), true],
  ['that is closed just after its end', ({ page }) => [page.kill(), page.close()], true],
  [
    'that goes with its browser',
    ({ shell, page }) => {
      shell.ending = true;
      page.close();
    },
    true,
  ],
  ['whose window is taken away', ({ frame }) => frame.win.destroy(), true],
  ['that is loaded again', ({ shell, page }) => shell.ask(page, 'retryInterface'), true],
  [
    'that the user closes without saving',
    ({ shell, page }) => shell.dialogs.presses.push('Fermer sans enregistrer') && shell.ask(page, 'closeTab', page.id),
    false,
  ],
])('the copy of a page %s, even while it is being written', async (_, end, stays) => {
  const played = await play();
  await Promise.all([played.write(played.page), end(played)]);
  expect(await played.offered()).toEqual(stays ? [KEY] : []);
  expect(readdirSync(join(played.profile, 'Récupération'))).toHaveLength(stays ? 2 : 0);
});

test('a page that the browser closes comes back with its copy, which nobody else is offered', async () => {
  const { shell, page, write, offered, strips, start, windows } = await play();
  await Promise.all([write(page), page.close()]);
  expect(strips()).toBe('a [b]');
  const next = windows.tabPages()[1] as FakeView;
  const recovery = expect.objectContaining({ key: KEY });
  expect(await start(next)).toEqual([
    [{ name: 'b', bytes: expect.anything(), recovery, interrupted: { location: '/b', dirty: false } }],
  ]);
  expect([await offered(), await shell.ask(next, 'recoveryAdopt', KEY)]).toEqual([[], true]);
  next.close();
  await start(windows.tabPages()[1] as FakeView);
  expect(await offered()).toEqual([]);
});

test('a copy is its page’s alone, until another one has adopted it', async () => {
  const { shell, page, other, write, offered } = await play();
  await write(page);
  for (const member of ['recoveryClear', 'recoveryDiscard']) await shell.ask(other, member, KEY);
  await expect(write(other)).rejects.toThrow('tenue ailleurs');
  await expect(shell.ask(other, 'recoveryRead', KEY)).rejects.toThrow('n’est plus disponible');
  await expect(write(page, '../../a.b')).rejects.toThrow('invalide');
  expect(await offered()).toEqual([]);

  page.kill();
  await expect(write(other)).rejects.toThrow('tenue ailleurs');
  expect([await shell.ask(other, 'recoveryAdopt', KEY), await shell.ask(page, 'recoveryAdopt', KEY)]).toEqual([
    true,
    false,
  ]);
});

test('of tabs that fail together, each knows its own copy; that of a closed one is everybody’s', async () => {
  const { shell, page, other, write } = await play();
  const list = async (view: FakeView) =>
    ((await shell.ask(view, 'recoveryList')) as RecoveryEntry[]).map(({ key, isOwn }) => `${key} ${isOwn}`).toSorted();
  await write(page);
  await write(other, 'copie-0002');
  page.kill();
  other.kill();
  expect(await list(page)).toEqual([`${KEY} true`, 'copie-0002 false']);
  expect(await list(other)).toEqual([`${KEY} false`, 'copie-0002 true']);
  page.close();
  expect(await list(other)).toEqual([`${KEY} undefined`, 'copie-0002 true']);
});

test('whole copies are found in the folder of every language, and stay there until they are cleared', async () => {
  const profile = temporaryFolder();
  const put = (folder: string, key: string, savedAt?: string, pdf = true) => {
    mkdirSync(join(profile, folder), { recursive: true });
    writeFileSync(join(profile, folder, `${key}.json`), JSON.stringify({ name: 'a', savedAt }));
    if (pdf) writeFileSync(join(profile, folder, `${key}.pdf`), '%PDF');
  };
  put('Recovery', KEY, '10:00');
  put('Wiederherstellung', 'copie-0002', '10:05');
  put('Récupération', 'sans-date');
  put('Récupération', 'sans-contenu', '10:09', false);
  const [cutOff, begun] = ['3', '4'].map(end => join(profile, `Récupération/copie-000${end}.pdf.tmp`)) as [
    string,
    string,
  ];
  for (const path of [cutOff, begun]) writeFileSync(path, '%PDF');
  utimesSync(cutOff, 0, 0);
  const { shell, page, write, offered } = await play(profile);
  expect(await offered()).toEqual(['copie-0002', KEY]);
  expect([existsSync(cutOff), existsSync(begun)]).toEqual([false, true]);
  await shell.ask(page, 'recoveryAdopt', KEY);
  await write(page);
  await shell.ask(page, 'recoveryClear', KEY);
  expect(await offered()).toEqual(['copie-0002']);
});

test.runIf(process.platform === 'win32')(
  'a copy that another program is reading is replaced, and goes, all the same',
  async () => {
    const READING = 1;
    const { profile, shell, page, write } = await play();
    const folder = join(profile, 'Récupération');
    const whileRead = async (work: () => Promise<unknown>) => {
      const release = await holdFile(join(folder, `${KEY}.pdf`), READING);
      setTimeout(release, 300);
      await work();
    };
    await write(page);
    await whileRead(() => write(page));
    await whileRead(() => shell.ask(page, 'recoveryClear', KEY));
    expect(readdirSync(folder)).toEqual([]);
  },
);
