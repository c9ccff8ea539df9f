import { mkdirSync, symlinkSync, writeFileSync } from 'node:fs';
import { dirname, join, sep } from 'node:path';
import { beforeEach, expect, test, vi } from 'vitest';
import { FakeShell } from '../../../test/fakeShell';
import { temporaryFolder, temporaryProfile } from '../../../test/temporaryFolder';
import { type IndexFile, textIndexMembers } from '../../bridge/textIndex';
import type { Listing } from '../../core/search/textIndex/indexChanges';
import { serve } from '../shell/serve';
import { createTextIndexHandlers } from './handlers';

const profile = temporaryProfile();
const shell = new FakeShell();
serve(shell, textIndexMembers, createTextIndexHandlers(profile, shell.dialogs));
const page = shell.createView();
let folder: string;
beforeEach(() => {
  folder = temporaryFolder();
});

function fill(...names: string[]) {
  for (const name of names) {
    mkdirSync(dirname(join(folder, name)), { recursive: true });
    writeFileSync(join(folder, name), name);
  }
}

test('only a missing index of the workstation is a new one', async () => {
  const load = (location: string) => shell.ask(page, 'textIndexLoad', location) as Promise<IndexFile>;
  expect(await load('')).toEqual({
    path: join(profile, 'IndexTexte.json.gz'),
    token: null,
    version: expect.objectContaining({ size: null }),
  });
  mkdirSync(join(profile, 'IndexTexte.json.gz'));
  const unreadable = 'Index illisible ou introuvable à cet emplacement.';
  await expect(load('')).rejects.toThrow(unreadable);
  await expect(load(join(folder, 'a.oxindex'))).rejects.toThrow(unreadable);
  fill('a.OXINDEX');
  const { token } = await load(join(folder, 'a.OXINDEX'));
  const next = () => shell.ask(page, 'textIndexPart', token);
  expect([await next(), await next()].map(part => (part as Uint8Array).length)).toEqual([9, 0]);
  await expect(next()).rejects.toThrow(unreadable);
  for (const location of ['a.oxindex', join(folder, 'a.txt')])
    await expect(load(location)).rejects.toThrow('Emplacement d’index non valable');
});

test('a listing has the PDF files of all levels, and names the folders that it could not see', async () => {
  fill('a.pdf', 'b.txt', 'Archives/2019/c.PDF', 'Archives2/d.pdf');
  // Windows lets few users make links.
  if (process.platform !== 'win32') symlinkSync(folder, join(folder, 'lien'));
  const list = async (path: string, excluded: string[] = []) => {
    const { files, unlisted } = (await shell.ask(page, 'textIndexList', path, excluded)) as Listing;
    const inside = files.map(({ location }) => location.slice(folder.length + 1).replaceAll(sep, '/'));
    return { files: inside.toSorted(), unlisted };
  };
  expect(await list(folder)).toEqual({ files: ['Archives/2019/c.PDF', 'Archives2/d.pdf', 'a.pdf'], unlisted: [] });
  expect(await list(folder, [join(folder, 'Archives/'), 'a.pdf'])).toMatchObject({
    files: ['Archives2/d.pdf', 'a.pdf'],
  });
  expect(await list(folder, [folder])).toEqual({ files: [], unlisted: [] });
  const away = join(folder, 'absent');
  expect(await list(away)).toEqual({ files: [], unlisted: [away] });
  mkdirSync(away);
  expect(await list(away)).toEqual({ files: [], unlisted: [away] });
});

test('an index is chosen in a dialog of the window', async () => {
  const window = shell.createWindow({} as never);
  const saveFile = vi.spyOn(shell.dialogs, 'saveFile').mockResolvedValue('/x.oxindex');
  expect(await shell.ask(page, 'textIndexPick', 'create')).toBeNull();
  window.add(page);
  expect(await shell.ask(page, 'textIndexPick', 'create')).toBe('/x.oxindex');
  expect(saveFile.mock.lastCall?.[1]).toMatchObject({ proposed: 'Index.oxindex' });
});
