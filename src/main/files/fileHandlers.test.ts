import { chmod, mkdir, mkdtemp, readFile, rm, stat, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { basename, dirname, join } from 'node:path';
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { FakeShell, type FakeView } from '../../../test/fakeShell';
import { testWith } from '../../../test/testWith';
import { fileMembers, type ReadFile } from '../../bridge/files';
import { note } from '../journal/journal';
import { systemFiles } from '../saving/fileOps';
import { serve } from '../shell/serve';
import { createFileHandlers } from './fileHandlers';
import { unreadable } from './readPdf';

vi.mock(import('../journal/journal'), async original => ({ ...(await original()), note: vi.fn() }));

let folder: string;
let shell: FakeShell;
let view: FakeView;
beforeEach(async () => {
  folder = await mkdtemp(join(tmpdir(), 'ostrel-files-'));
  await mkdir(join(folder, 'bin'));
  vi.stubEnv('PATH', join(folder, 'bin'));
  vi.stubEnv('TMPDIR', folder);
  shell = new FakeShell();
  serve(
    shell,
    fileMembers,
    createFileHandlers(shell.dialogs, () => {}),
  );
  view = shell.createView();
  shell.createWindow({ bounds: { x: 0, y: 0, width: 800, height: 600 } }).add(view);
});
afterEach(async () => {
  vi.unstubAllEnvs();
  vi.mocked(note).mockClear();
  await rm(folder, { recursive: true });
});

const ask = (name: keyof typeof fileMembers, ...values: unknown[]) => shell.ask(view, name, ...values);
async function file(name: string, content = name) {
  const path = join(folder, name);
  await writeFile(path, content);
  return path;
}
/** Installs a program that notes its arguments; the function returned reads them. */
async function install(program: string, exitCode = 0) {
  const path = join(folder, 'bin', program);
  await writeFile(path, `#!/bin/sh\nprintf '%s\\n' "$@" > '${path}.args'\nexit ${exitCode}\n`);
  await chmod(path, 0o755);
  return async () => (await readFile(`${path}.args`, 'utf8')).trimEnd().split('\n');
}

test('an open dialog gives the files, read and noted in the journal', async () => {
  const paths = [await file('b.pdf', 'deux'), await file('a.pdf', 'un')];
  shell.dialogs.picks.push(paths, null);
  const files = (await ask('openPdfs', 'Ouvrir', true, folder)) as ReadFile[];
  expect(files.map(({ path, name, bytes }) => [path, name, String(bytes)])).toEqual([
    [paths[0], 'b.pdf', 'deux'],
    [paths[1], 'a.pdf', 'un'],
  ]);
  expect(note).toHaveBeenCalledWith('INFO', 'ouverture', expect.stringMatching(/^b\.pdf · 4 o · lu en \d+ ms$/));

  const filters = [{ name: 'Données', extensions: ['fdf'] }];
  expect(await ask('openFiles', 'Importer', filters, false, 'Documents')).toEqual([]);
  expect(shell.dialogs.asked).toEqual([
    { title: 'Ouvrir', folder, several: true, filters: [{ name: 'Documents PDF', extensions: ['pdf'] }] },
    { title: 'Importer', several: false, filters },
  ]);
});

test('one file among many is read without a note, or says why not', async () => {
  const answers = [await file('a.pdf', 'un'), join(folder, 'parti.pdf'), folder].map(path => ask('fileContent', path));
  expect(await Promise.all(answers)).toEqual([{ bytes: Buffer.from('un'), gaps: [] }, 'gone', 'broken']);
  expect(note).not.toHaveBeenCalled();
});

test('a file that cannot be read fails the whole request with its reason', async () => {
  shell.dialogs.picks.push([await file('a.pdf'), join(folder, 'parti.pdf')]);
  await expect(ask('openPdfs', 'Ouvrir')).rejects.toThrow(
    '« parti.pdf » est introuvable : il a peut-être été déplacé ou supprimé.',
  );
  expect(note).toHaveBeenCalledWith(
    'AVERT',
    'ouverture',
    expect.stringContaining('parti.pdf · non lu (ENOENT) après '),
  );
  await expect(ask('readFiles', [folder])).rejects.toThrow(`« ${basename(folder)} » ne peut pas être lu (EISDIR).`);
  await expect(ask('readFiles', ['/dev/zero'])).rejects.toThrow('« zero » ne peut pas être lu (EINVAL).');
  expect(unreadable('a.pdf', 'EBUSY')).toContain('peut-être ouvert dans un autre logiciel');
  // Of a server that is away, or a file that only the cloud has, Windows says no more.
  expect(unreadable('a.pdf', 'ETIMEDOUT')).toContain('Vérifiez la connexion au réseau');
  expect(unreadable('a.pdf', 'UNKNOWN')).toContain('Vérifiez la connexion au réseau');
  expect(unreadable('a.pdf')).toBe('« a.pdf » ne peut pas être lu (erreur inconnue).');
});

test('a file on a disk that has to wake up first is read', async () => {
  const path = await file('a.pdf', 'un');
  const { stat: look } = systemFiles;
  vi.spyOn(systemFiles, 'stat').mockImplementation(async found => {
    await new Promise(resolve => setTimeout(resolve, 15_000));
    return look(found);
  });
  onTestFinished(() => void vi.restoreAllMocks().useRealTimers());
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  const reading = ask('readFiles', [path]);
  reading.catch(() => {});
  await vi.waitUntil(async () => vi.getTimerCount() > 2);
  await vi.advanceTimersByTimeAsync(15_000);
  expect(await reading).toMatchObject([{ path }]);
});

test('a page without a window is answered as if it had cancelled', async () => {
  view.window?.remove(view);
  const answers = ['openPdfs', 'openFiles', 'pickImages', 'pickPaths', 'pickFolder', 'chooseSavePath'] as const;
  expect(await Promise.all(answers.map(name => ask(name, 'Titre')))).toEqual([[], [], [], [], null, null]);
  expect(shell.dialogs.asked).toEqual([]);
});

test('a file is proposed as a PDF unless the page names other types', async () => {
  shell.dialogs.picks.push('/tmp/rapport.pdf');
  expect(await ask('chooseSavePath', 'rapport.pdf', null)).toBe('/tmp/rapport.pdf');
  expect(shell.dialogs.asked).toEqual([
    { proposed: 'rapport.pdf', filters: [{ name: 'Documents PDF', extensions: ['pdf'] }] },
  ]);
});

test('facts and absence of files; relative paths are never looked up', async () => {
  const present = await file('a.pdf', 'quatre');
  const { mtimeMs } = await stat(present);
  // "package.json" is there in the working folder of the tests.
  const paths = [present, folder, join(folder, 'x', 'b.pdf'), join(present, 'c.pdf'), 'C:\\a.pdf', 'package.json'];
  expect(await ask('fileInfo', paths)).toEqual([{ size: 6, modified: mtimeMs }, null, null, null, null, null]);
  expect(await ask('missingFiles', paths)).toEqual([false, false, true, true, true, true]);
  await expect(ask('readFiles', ['package.json'])).rejects.toThrow('« package.json » est introuvable');
  for (const name of ['fileInfo', 'missingFiles'] as const)
    expect(await ask(name, Array(600).fill(present))).toHaveLength(500);
  expect(await ask('fileInfo', present)).toEqual([]);
});

testWith.scripts('an attachment opens from a copy that only this user can read', async () => {
  const opened = await install('xdg-open');
  await ask('openAttachment', '..\\pièces/état: "final".pdf', new TextEncoder().encode('contenu'), []);
  const [copy = ''] = await opened();
  expect(basename(copy)).toBe('état_ _final_.pdf');
  expect(await readFile(copy, 'utf8')).toBe('contenu');
  const copies = dirname(dirname(copy));
  expect(copies).toBe(join(folder, 'ostrel-pdf-pieces-jointes'));
  expect((await stat(copies)).mode & 0o077).toBe(0);

  // Another user of a shared temporary folder could have made it first.
  await chmod(copies, 0o777);
  await ask('openAttachment', 'a.txt', new Uint8Array(1), []);
  const [second = ''] = await opened();
  expect(second.startsWith(`${copies}/`)).toBe(false);
  expect((await stat(dirname(dirname(second)))).mode & 0o077).toBe(0);
});

test.each([
  ['openAttachment', ['..\\..\\rapport.exe', new Uint8Array(1), ['exe']], 'ne s’ouvre pas depuis le PDF'],
  ['openAttachment', ['a.pdf', 'text', []], 'ne s’ouvre pas depuis le PDF'],
  ['openLinkedFile', ['C:\\Dossiers\\plan.PDF', []], 'ne s’ouvre pas depuis un lien'],
  ['openLinkedFile', ['plan.docx', []], 'ne s’ouvre pas depuis un lien'],
  ['openLinkedFile', ['C:\\Dossiers\\plan.docx', []], '« plan.docx » est introuvable'],
  ['openDataFile', ['/tmp/scan.tiff'], 'Seuls les fichiers CSV'],
  ['openExternal', ['file:///etc/passwd'], 'Protocole refusé : file:'],
  ['openExternal', ['pas une adresse'], 'Invalid URL'],
  ['showInFolder', ['/'], '« / » n’est pas un fichier'],
  ['showInFolder', ['package.json'], '« package.json » n’est pas un fichier'],
  ['showFolder', ['/absent'], '« /absent » n’est pas un dossier'],
] as const)('%s refuses %j', async (name, values, reason) => {
  const opened = await install('xdg-open');
  await expect(ask(name, ...values)).rejects.toThrow(reason);
  await expect(opened()).rejects.toThrow('ENOENT');
});

testWith.scripts('files, folders and addresses go to the system as one argument', async () => {
  const opened = await install('xdg-open');
  const data = await file('-données $(id).csv');
  for (const [name, target, argument = target] of [
    ['openDataFile', data],
    ['openLinkedFile', data],
    ['showFolder', folder],
    ['openExternal', 'HTTPS://exemple.fr/a b', 'https://exemple.fr/a%20b'],
    ['openExternal', 'mailto:a@b.fr?attach=/etc/passwd', 'mailto:a@b.fr'],
  ] as const) {
    await ask(name, target, []);
    expect(await opened()).toEqual([argument]);
  }
  await install('xdg-open', 3);
  await expect(ask('openDataFile', data)).rejects.toThrow(
    'Aucun programme de ce poste n’a pu ouvrir « -données $(id).csv ».',
  );
});

testWith.scripts('a file is shown selected, or its folder opens where nothing can select it', async () => {
  const opened = await install('xdg-open');
  const path = await file('a, b.pdf');
  await ask('showInFolder', path);
  expect(await opened()).toEqual([folder]);

  const told = await install('dbus-send');
  await ask('showInFolder', path);
  expect(await told()).toContain(`array:string:file://${folder}/a%2C%20b.pdf`);
});
