import { chmod, mkdir, readFile, symlink, writeFile } from 'node:fs/promises';
import { basename, dirname, join } from 'node:path';
import { beforeEach, expect, test } from 'vitest';
import { FakeShell, type FakeView } from '../../../test/fakeShell';
import { temporaryFolder, temporaryProfile } from '../../../test/temporaryFolder';
import { fileMembers } from '../../bridge/files';
import { folderMembers } from '../../bridge/folders';
import type { Members } from '../../bridge/member';
import { savingMembers } from '../../bridge/saving';
import { textIndexMembers } from '../../bridge/textIndex';
import { fromWebSource } from '../conversions/webAddress';
import { createFolderHandlers } from '../folders/folderHandlers';
import { createSavingHandlers } from '../saving/handlers';
import { type PageHandlers, serve } from '../shell/serve';
import { createTextIndexHandlers } from '../textIndex/handlers';
import { createFileHandlers } from './fileHandlers';
import { openToPages } from './pageAccess';

const isWindows = process.platform === 'win32';
const PROTECTED = 'les programmes et les dossiers de réglages sont protégés';
const OWN = 'fait partie des données du logiciel';

const profile = temporaryProfile();
/** The user's home. */
let home: string;
let shell: FakeShell;
let page: FakeView;
beforeEach(async () => {
  home = temporaryFolder();
  shell = new FakeShell();
  page = shell.createView();
  const add = <M extends Members>(members: M, handlers: PageHandlers<M>) => serve(shell, members, handlers);
  add(
    fileMembers,
    createFileHandlers(shell.dialogs, () => {}),
  );
  add(
    savingMembers,
    createSavingHandlers(
      () => {},
      async () => undefined,
      shell.dialogs,
    ),
  );
  add(
    folderMembers,
    createFolderHandlers(() => {}),
  );
  add(textIndexMembers, createTextIndexHandlers(profile, shell.dialogs));
  await put('Documents/acte.pdf', '%PDF-');
  await put('.cache/courrier/acte.pdf', '%PDF-');
  await put('.certificats/moi.p12');
  await put('.profile');
  await put('bin/sauvegarde', '#!/bin/sh');
  await put('bin/outil.dat', 'MZ');
  await put(join(profile, 'secret.json'));
  await put(join(profile, 'Récupération/copie.pdf'), '%PDF-');
  await put(join(profile, 'page.html'));
});

const at = (path: string) => (path.startsWith('PROFILE') ? join(profile, path.slice(8)) : join(home, path));
async function put(path: string, content = 'former') {
  const whole = path.startsWith(profile) ? path : at(path);
  await mkdir(dirname(whole), { recursive: true });
  await writeFile(whole, content);
  return whole;
}
const ask = (name: string, ...values: unknown[]) => shell.ask(page, name, ...values);

async function save(path: string) {
  const token = await ask('saveBegin', path, 3, false);
  await ask('saveChunk', token, Buffer.from('new'));
  expect(await ask('saveCommit', token)).toMatchObject({ ok: true });
}

const ON_WINDOWS = [
  'Documents/liste.txt:outil.exe',
  'appdata/roaming/Code/settings.json',
  'AppData/Roaming/Microsoft/Windows/Start Menu/Programs/Startup/acte.pdf',
];

test.each([
  ...(isWindows ? ON_WINDOWS : []),
  'Documents/facture.exe',
  'Documents/facture.PS1',
  'Documents/facture.exe. .',
  'Documents/facture.AppImage',
  'Documents/../.config/autostart/facture.txt',
  '.profile',
  '.ssh/authorized_keys',
  'projet/.git/config',
  'bin/sauvegarde',
  'bin/outil.dat',
  'PROFILE/secret.json',
  'PROFILE/Récupération/copie.pdf',
  'PROFILE/nouveau.pdf',
])('a page writes nothing at %s', async path => {
  const [folder, name] = [dirname(at(path)), basename(path)];
  await expect(save(join(folder, name))).rejects.toThrow(PROTECTED);
  await expect(ask('writeNewFile', folder, name, new Uint8Array(1), true)).rejects.toThrow(PROTECTED);
});

test.runIf(isWindows)('nor under another name of a program', async () => {
  await expect(save(at('Documents/facture.exe::$DATA'))).rejects.toThrow(PROTECTED);
});

test('nor does it change the program itself', async () => {
  await expect(ask('saveBegin', join(import.meta.dirname, 'package.json'), 1)).rejects.toThrow(PROTECTED);
});

// To make a link takes an administrator on Windows.
test.skipIf(isWindows)('a link does not lead a page there', async () => {
  await symlink(at('.profile'), at('Documents/notes.txt'));
  await symlink(at('.ssh/config'), at('Documents/absent.txt'));
  await symlink(at('.config'), at('Réglages'));
  await symlink(profile, at('Données'));
  for (const path of ['Documents/notes.txt', 'Documents/absent.txt', 'Réglages/a/b.conf', 'Données/a.pdf'])
    await expect(save(at(path))).rejects.toThrow(PROTECTED);
  await expect(ask('readFiles', [at('Données/secret.json')])).rejects.toThrow(OWN);
});

test.each([
  'Documents/acte.pdf',
  'Documents/Réunion 14.30',
  'Documents/nouveau/tableau.csv',
  'Documents/page.html',
  '.cache/courrier/acte.pdf',
  '.cache/courrier/acte - combiné.pdf',
  '.certificats/moi.p12',
  '.archives/classement.oxindex',
  'PROFILE/IndexTexte.json.gz',
])('a page writes %s without any dialog', async path => {
  await mkdir(dirname(at(path)), { recursive: true });
  await save(at(path));
  expect(await readFile(at(path), 'utf8')).toBe('new');
});

test('what the user has chosen is open, but not the settings below a chosen folder', async () => {
  openToPages(at('Documents/outil.sh'), at('projet'), at('.config/menus'), at(''));
  for (const path of ['Documents/outil.sh', 'projet/installer.exe', '.config/menus/a.conf']) {
    await mkdir(dirname(at(path)), { recursive: true });
    await save(at(path));
  }
  for (const path of ['.profile', '.config/autostart/a.conf', 'projet/.git/config'])
    await expect(save(at(path))).rejects.toThrow(PROTECTED);
});

test('a dialog that the page has answered for its user opens nothing', async () => {
  shell.createWindow({ bounds: { x: 0, y: 0, width: 800, height: 600 } }).add(page);
  const extract = (name: string) => {
    shell.dialogs.picks.push(at('Documents'));
    return ask('prepareFiles', 'Extraire', [name]);
  };
  await expect(extract('outil.exe')).rejects.toThrow(PROTECTED);
  expect(await extract('annexe.docx')).toMatchObject({ folder: at('Documents') });
  shell.dialogs.picks.push(at('PROFILE/secret.json'));
  await expect(ask('openFiles', 'Importer', [])).rejects.toThrow(OWN);

  openToPages(at('Documents'));
  expect(await extract('outil.exe')).toMatchObject({ folder: at('Documents') });
});

test('the profile is closed to pages', async () => {
  const secret = at('PROFILE/secret.json');
  const refused = [
    ['readFiles', [secret]],
    ['listFolder', profile, ['*'], true],
    ['listTree', profile, ['*']],
    ['openDataFile', secret],
    ['openLinkedFile', secret, ['json']],
    ['showInFolder', secret],
  ] as const;
  for (const [name, ...values] of refused) await expect(ask(name, ...values), name).rejects.toThrow(OWN);
  const page = { kind: 'file', path: at('PROFILE/page.html') } as const;
  await expect(fromWebSource(page, async () => {})).rejects.toThrow(OWN);
  expect(await ask('fileContent', secret)).toBe('broken');
  expect(await ask('fileInfo', [secret])).toEqual([null]);

  const token = await ask('saveBegin', at('Documents/copie.txt'), 6, false);
  const version = await ask('fileVersion', secret);
  expect(await ask('saveStored', token, { location: secret, version, length: 6 })).toBe(false);

  // It lies below the home, and a search there finds the user's documents alone.
  expect(await ask('listFolder', dirname(profile), ['json'], true)).not.toContain(secret);
  expect(await ask('textIndexList', profile, [])).toMatchObject({ files: [] });

  openToPages(secret);
  expect(await ask('readFiles', [secret])).toHaveLength(1);
});

test.runIf(isWindows)('also by the other names that Windows has for it', async () => {
  const copy = at('PROFILE/Récupération/copie.pdf');
  const onDisk = copy.replace(':', '$');
  for (const path of [`\\\\?\\${copy}`, `\\\\localhost\\${onDisk}`, `\\\\127.0.0.1\\${onDisk.toUpperCase()}`]) {
    await expect(ask('readFiles', [path]), path).rejects.toThrow(OWN);
    await expect(save(path), path).rejects.toThrow(PROTECTED);
  }
});

// The program is a script.
test.skipIf(isWindows)(
  'a program for pictures starts only once the user has agreed to it in a box of the core',
  async () => {
    const program = await put('bin/gimp.exe', '#!/bin/sh\necho après > "$1"');
    await chmod(program, 0o755);
    const edit = () => ask('editImageExternal', 'plan.png', Buffer.from('avant'), program);
    expect(await edit()).toBeNull();
    shell.dialogs.presses.push('Utiliser ce programme');
    for (const _time of ['asked', 'known']) expect(String(await edit())).toBe('après\n');
    expect(shell.dialogs.boxes.map(({ detail }) => detail)).toEqual([program, program]);

    // The system would choose its program by the name.
    await expect(ask('editImageExternal', 'plan.desktop', Buffer.from('avant'))).rejects.toThrow('Image illisible');
  },
);
