import { mkdirSync, readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, onTestFinished, test, vi } from 'vitest';
import { FakeShell } from '../../../../test/fakeShell';
import { temporaryFolder, temporaryProfile } from '../../../../test/temporaryFolder';
import { DEFAULT_PROFILE } from '../../../core/printProfiles/printProfile';
import { copyToCloud } from './cloudCopy';
import { cloudFolders } from './cloudFolders';
import { targetPath } from './targetPath';

temporaryProfile();

const GONE = '/serveur/parti';
/** Windows refuses to make them, though they are there. */
const roots = new Set<unknown>();
vi.mock('node:fs/promises', async original => {
  const fs = await original<typeof import('node:fs/promises')>();
  const silent = new Promise<never>(() => {});
  return {
    ...fs,
    async mkdir(...ask: Parameters<typeof fs.mkdir>) {
      if (roots.has(ask[0])) throw Object.assign(new Error('refused'), { code: 'EPERM' });
      return ask[0] === GONE ? silent : fs.mkdir(...ask);
    },
    stat: (...ask: Parameters<typeof fs.stat>) => (ask[0] === GONE ? silent : fs.stat(...ask)),
  };
});

test('a PDF goes into the folder of its profile, or where the user chooses', async () => {
  const folder = join(temporaryFolder(), 'Factures', '2024');
  const { dialogs } = new FakeShell();
  const path = (autoSave: boolean, name = 'con', chosenFolder = folder) =>
    targetPath({ ...DEFAULT_PROFILE, output: { folder: chosenFolder, fileName: '{nom}', autoSave } }, name, {
      dialogs,
      window: null,
    });
  expect(await path(true)).toBe(join(folder, '_con.pdf'));
  expect(readdirSync(folder)).toEqual([]);
  roots.add(folder);
  expect(await path(true)).toBe(join(folder, '_con.pdf'));
  const saveFile = vi.spyOn(dialogs, 'saveFile').mockResolvedValueOnce('/choisi.pdf').mockResolvedValueOnce(null);
  expect(await path(false, 'a/b')).toBe('/choisi.pdf');
  expect(saveFile).toHaveBeenCalledWith(null, expect.objectContaining({ proposed: join(folder, 'a-b.pdf') }));
  expect(await path(false)).toBeNull();
  await expect(path(true, 'x', 'Factures')).rejects.toThrow('Le dossier « Factures » est introuvable');
});

test('a folder on a server that has gone away holds nobody up', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  const { dialogs } = new FakeShell();
  const saveFile = vi.spyOn(dialogs, 'saveFile').mockResolvedValue(null);
  const ask = (autoSave: boolean) =>
    targetPath({ ...DEFAULT_PROFILE, output: { folder: GONE, fileName: '{nom}', autoSave } }, 'x', {
      dialogs,
      window: null,
    });
  const refused = expect(ask(true)).rejects.toThrow(/^Le dossier réseau « .serveur.parti » ne répond pas/);
  const asked = ask(false);
  await vi.advanceTimersByTimeAsync(10_000);
  await refused;
  await asked;
  expect(saveFile).toHaveBeenCalledWith(null, expect.objectContaining({ proposed: expect.not.stringContaining(GONE) }));
});

test('the folders of the cloud are found where their programs say', async () => {
  const home = temporaryFolder();
  const [office, dropbox, settings] = ['OneDrive - Mairie', 'Dropbox (Mairie)', 'Dropbox'].map(name => {
    mkdirSync(join(home, name));
    return join(home, name);
  }) as [string, string, string];
  const write = (accounts: unknown) => writeFileSync(join(settings, 'info.json'), JSON.stringify(accounts));
  write({ personal: { path: join(home, 'x') }, business: { path: dropbox } });
  const env = { OneDriveCommercial: office, OneDrive: home, APPDATA: join(home, 'x'), LOCALAPPDATA: home };
  expect(await cloudFolders(env)).toEqual({ onedrive: office, dropbox });
  write({ other: { path: dropbox } });
  expect(await cloudFolders({ OneDrive: join(home, 'gone'), APPDATA: home })).toEqual({ dropbox });
  writeFileSync(join(settings, 'info.json'), 'null');
  expect(await cloudFolders({ APPDATA: home })).toEqual({});
});

test('a copy goes into the cloud under a free name, never beside its folder, and its failure is a note', async () => {
  const home = temporaryFolder();
  const pdf = join(home, 'Devis.pdf');
  writeFileSync(pdf, '%PDF-1.7');
  const cloud = join(home, 'OneDrive');
  mkdirSync(cloud);
  const copy = (subfolder: string, path = pdf) => copyToCloud(path, 'onedrive', subfolder, { OneDrive: cloud });
  expect(await copy('..\\Factures//2024')).toEqual([]);
  expect(await copy('../Factures/2024')).toEqual([]);
  const folder = join(cloud, 'Factures', '2024');
  expect(readdirSync(folder).sort()).toEqual(['Devis (2).pdf', 'Devis.pdf']);
  expect(readFileSync(join(folder, 'Devis (2).pdf'), 'utf8')).toBe('%PDF-1.7');
  // It already is where it should be.
  expect(await copy('Factures/2024', join(folder, 'Devis.pdf'))).toEqual([]);
  expect(readdirSync(folder)).toHaveLength(2);

  writeFileSync(join(cloud, 'Plans'), '');
  expect(await copy('Plans')).toEqual([expect.stringMatching(/^Copie dans OneDrive non faite : « Devis.pdf »/)]);
  expect(await copyToCloud(pdf, 'dropbox', '', {})).toEqual(['Dropbox introuvable sur ce poste : copie non faite.']);
});
