import { execFileSync } from 'node:child_process';
import {
  chmodSync,
  chownSync,
  existsSync,
  mkdirSync,
  readdirSync,
  renameSync,
  statSync,
  utimesSync,
  writeFileSync,
} from 'node:fs';
import { mkdir, rename } from 'node:fs/promises';
import { join } from 'node:path';
import { setTimeout } from 'node:timers/promises';
import { beforeEach, describe, expect, test, vi } from 'vitest';
import { FakeShell } from '../../../test/fakeShell';
import { savedIn } from '../../../test/savedIn';
import { temporaryFolder, temporaryProfile } from '../../../test/temporaryFolder';
import type { PreparedFiles } from '../../bridge/files';
import { fileMembers } from '../../bridge/files';
import { documentQueue } from '../saving/writeQueue';
import { serve } from '../shell/serve';
import { createFileHandlers } from './fileHandlers';
import { settlePreparedFiles } from './preparedFiles';

vi.mock(import('node:fs/promises'), async original => {
  const files = await original();
  return { ...files, rename: vi.fn(files.rename), mkdir: vi.fn(files.mkdir) as typeof files.mkdir };
});

temporaryProfile();

let folder: string;
let shell: FakeShell;
beforeEach(() => {
  folder = temporaryFolder();
  shell = new FakeShell();
  serve(
    shell,
    fileMembers,
    createFileHandlers(shell.dialogs, () => {}),
  );
});

function openPage() {
  const view = shell.createView();
  shell.createWindow({ bounds: { x: 0, y: 0, width: 800, height: 600 } }).add(view);
  return view;
}
/** Each file contains its position, in two pieces. */
async function prepare(names: string[], answer?: string, view = openPage()) {
  shell.dialogs.picks.push(folder);
  if (answer) shell.dialogs.presses.push(answer);
  const prepared = (await shell.ask(view, 'prepareFiles', 'Dossier', names)) as PreparedFiles | null;
  for (const index of prepared ? names.keys() : []) {
    for (const piece of ['n° ', `${index}`])
      await shell.ask(view, 'addToFile', prepared?.token, index, new TextEncoder().encode(piece));
  }
  return {
    ...prepared,
    place: () => shell.ask(view, 'placeFiles', prepared?.token),
    drop: () => shell.ask(view, 'dropFiles', prepared?.token),
  };
}
const saved = () => savedIn(folder);

test('the files come all at once, and none leaves the folder', async () => {
  const { folder: chosen, free, place } = await prepare(['a.pdf', 'Partie I/b.pdf', '../../c.pdf', 'A.pdf']);
  expect([chosen, free]).toEqual([folder, expect.any(Number)]);
  expect(readdirSync(folder)).toEqual([expect.stringMatching(/^~ostrel-/)]);
  await place();
  expect(saved()).toEqual({ 'a.pdf': 'n° 0', 'Partie I/b.pdf': 'n° 1', 'c.pdf': 'n° 2', 'A (2).pdf': 'n° 3' });
});

test('a file that replaces another is for the same people', async () => {
  const path = join(folder, 'a.pdf');
  writeFileSync(path, 'ancien');
  const isWindows = process.platform === 'win32';
  if (isWindows) execFileSync('attrib', ['+h', path]);
  else chmodSync(path, 0o640);
  // Only the administrator can give a file to a group that is not his.
  const group = process.getuid?.() === 0 ? 12 : statSync(path).gid;
  if (!isWindows) chownSync(path, -1, group);
  await (await prepare(['a.pdf'], 'Remplacer')).place();
  expect(saved()).toEqual({ 'a.pdf': 'n° 0' });
  if (isWindows) expect(execFileSync('attrib', [path], { encoding: 'utf8' })).toMatch(/^A? +H/);
  else expect(statSync(path)).toMatchObject({ gid: group, mode: 0o100640 });
});

test('a file that can’t be replaced leaves all as it was', async () => {
  mkdirSync(join(folder, 'lot'));
  for (const name of ['a.pdf', 'lot/b.pdf', 'c.pdf']) writeFileSync(join(folder, name), 'ancien');
  chmodSync(join(folder, 'c.pdf'), 0o400);
  const before = saved();
  expect((await prepare(['a.pdf'])).token).toBeUndefined();

  const { place, drop } = await prepare(['neuf/x.pdf', 'a.pdf', 'lot/b.pdf', 'c.pdf'], 'Remplacer');
  await expect(place()).rejects.toThrow('« c.pdf » est en lecture seule');
  await drop();
  expect(saved()).toEqual(before);
  expect(readdirSync(folder).sort()).toEqual(['a.pdf', 'c.pdf', 'lot']);

  const late = await prepare(['x.pdf', 'y.pdf']);
  writeFileSync(join(folder, 'y.pdf'), 'd’un autre');
  await expect(late.place()).rejects.toThrow('« y.pdf » a changé sur le disque entre-temps');
  await late.drop();
  expect(saved()).toEqual({ ...before, 'y.pdf': 'd’un autre' });
});

test('files that could not be put there wait, and are placed once nothing is in their way', async () => {
  for (const name of ['a.pdf', 'c.pdf']) writeFileSync(join(folder, name), 'ancien');
  chmodSync(join(folder, 'c.pdf'), 0o400);
  const { place } = await prepare(['neuf/x.pdf', 'a.pdf', 'c.pdf'], 'Remplacer');
  await expect(place()).rejects.toThrow('« c.pdf » est en lecture seule');
  chmodSync(join(folder, 'c.pdf'), 0o600);
  await place();
  expect(saved()).toEqual({ 'neuf/x.pdf': 'n° 0', 'a.pdf': 'n° 1', 'c.pdf': 'n° 2' });
  expect(readdirSync(folder).sort()).toEqual(['a.pdf', 'c.pdf', 'neuf']);
});

test('a folder where nothing may be written is told by the name of a file', async () => {
  vi.mocked(mkdir).mockRejectedValueOnce(Object.assign(new Error('EACCES'), { code: 'EACCES' }));
  await expect(prepare(['a.pdf'])).rejects.toThrow(`le droit d’écrire « a.pdf » dans « ${folder} »`);
});

test('a page that closes meanwhile leaves nothing behind', async () => {
  const view = openPage();
  await prepare(['a.pdf'], undefined, view);
  view.close();
  await setTimeout();
  await documentQueue.whenIdle();
  expect(readdirSync(folder)).toEqual([]);
});

describe('after an abrupt end', () => {
  beforeEach(async () => {
    for (const name of ['a.pdf', 'b.pdf']) writeFileSync(join(folder, name), 'ancien');
    const { place } = await prepare(['a.pdf', 'b.pdf'], 'Remplacer');
    // The last rename never comes back.
    vi.mocked(rename)
      .mockImplementationOnce(vi.mocked(rename).getMockImplementation() as typeof rename)
      .mockImplementationOnce(() => new Promise(() => {}));
    void place();
    await vi.waitFor(() => expect(existsSync(join(folder, 'a.pdf'))).toBe(false));
  });

  test('the files that were being replaced are back, even if their disk was not there at first', async () => {
    renameSync(folder, `${folder}-parti`);
    await settlePreparedFiles();
    renameSync(`${folder}-parti`, folder);
    await settlePreparedFiles();
    expect(saved()).toEqual({ 'a.pdf': 'ancien', 'b.pdf': 'ancien' });
    expect(readdirSync(folder)).toHaveLength(2);
  });

  test('what was saved in their place since stays, and they come beside it', async () => {
    writeFileSync(join(folder, 'a.pdf'), 'plus récent');
    const inAMinute = Date.now() / 1000 + 60;
    utimesSync(join(folder, 'a.pdf'), inAMinute, inAMinute);
    await settlePreparedFiles();
    expect(saved()).toEqual({ 'a.pdf': 'plus récent', 'a (2).pdf': 'ancien', 'b.pdf': 'ancien' });
  });
});
