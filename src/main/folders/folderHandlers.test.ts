import { existsSync, linkSync, mkdirSync, readdirSync, readFileSync, symlinkSync, writeFileSync } from 'node:fs';
import { open, readdir, rename } from 'node:fs/promises';
import { join, sep } from 'node:path';
import { afterEach, beforeEach, describe, expect, onTestFinished, test, vi } from 'vitest';
import { FakeShell } from '../../../test/fakeShell';
import { temporaryFolder, temporaryProfile } from '../../../test/temporaryFolder';
import { folderMembers } from '../../bridge/folders';
import { note } from '../journal/journal';
import { WriteError } from '../saving/writeError';
import { serve } from '../shell/serve';
import { createFolderHandlers } from './folderHandlers';
import { removeHeldNames } from './freeNames';
import { writeMessage, writeNewFile } from './writeNewFile';

vi.mock(import('../journal/journal'), async original => ({ ...(await original()), note: vi.fn() }));
vi.mock(import('node:fs/promises'), async original => {
  const files = await original();
  return { ...files, open: vi.fn(files.open), rename: vi.fn(files.rename), readdir: vi.fn(files.readdir) as never };
});

temporaryProfile();

let folder: string;
const refuseFollower = vi.fn();
const shell = new FakeShell();
serve(shell, folderMembers, createFolderHandlers(refuseFollower));
const page = shell.createView();
const ask = (name: keyof typeof folderMembers, ...values: unknown[]) => shell.ask(page, name, ...values);

beforeEach(() => {
  folder = temporaryFolder();
});
afterEach(() => void vi.mocked(note).mockClear());

/** Each file contains its own path. */
function fill(...names: string[]) {
  for (const name of names) {
    mkdirSync(join(folder, name, '..'), { recursive: true });
    writeFileSync(join(folder, name), name);
  }
}
const inside = (name: string) => join(folder, name);
const content = (name: string) => readFileSync(inside(name), 'utf8');
const bytes = (text: string) => new TextEncoder().encode(text);

describe('a listing', () => {
  const list = async (extensions: string[], recursive = false) =>
    ((await ask('listFolder', folder, extensions, recursive)) as string[]).map(path =>
      path.slice(folder.length + 1).replaceAll(sep, '/'),
    );

  test('has the files in the order of the Explorer, then those of each subfolder', async () => {
    fill('Page 10.pdf', 'page 2.PDF', 'Zone.pdf', 'École.pdf', 'ecole b.pdf', 'a.txt', 'Lot 10/a.pdf', 'lot 9/b.pdf');
    fill('$RECYCLE.BIN/S-1-5-21/$R1.pdf', '.Trash-1000/files/supprimé.pdf');
    symlinkSync(folder, inside('lien'));
    symlinkSync(inside('a.txt'), inside('lien.pdf'));
    const own = ['ecole b.pdf', 'École.pdf', 'page 2.PDF', 'Page 10.pdf', 'Zone.pdf'];
    expect(await list(['PDF'])).toEqual(own);
    expect(await list(['pdf'], true)).toEqual([...own, 'lot 9/b.pdf', 'Lot 10/a.pdf']);
  });

  test('of every file leaves out what belongs to the system', async () => {
    fill('Desktop.ini', 'Thumbs.db', '~$Rapport.docx', '.cache', '._avis.pdf', '.~lock.avis.odt#');
    fill('archive.tar.gz', 'LISEZMOI', 'thumbs.db.pdf', '.2026 avis.pdf');
    expect(await list(['*'])).toEqual(['.2026 avis.pdf', 'archive.tar.gz', 'LISEZMOI', 'thumbs.db.pdf']);
    expect(await list(['gz'])).toEqual(['archive.tar.gz']);
  });

  test('of documents leaves out the marks of those that are open, and what a Mac adds to them', async () => {
    fill('Rapport.docx', '~$Rapport.docx', '._Rapport.docx', '.Rapport.docx', '~Rapport.docx');
    expect(await list(['docx'])).toEqual(['.Rapport.docx', '~Rapport.docx', 'Rapport.docx']);
  });

  test('ends after 5,000 files and below 12 levels', async () => {
    const levels = Array.from({ length: 13 }, (_, level) => `${'d/'.repeat(level + 1)}${level + 1}.pdf`);
    fill(...levels);
    expect(await list(['pdf'], true)).toEqual(levels.slice(0, 12));
    const names = Array.from({ length: 5001 }, (_, number) => `${number}.pdf`);
    fill(...names);
    expect(await list(['pdf'], true)).toEqual(names.slice(0, 5000));
  });

  test.each([
    ['/absent', 'le dossier « /absent » est introuvable'],
    ['src', 'le dossier « src » est introuvable'],
    ['/dev/null', 'le dossier « /dev/null » ne peut pas être lu (ENOTDIR)'],
  ])('of %s fails', async (path, reason) => {
    await expect(ask('listFolder', path, ['*'], false)).rejects.toThrow(reason);
  });

  test('of a tree names the folders that can’t be read', async () => {
    fill('a.pdf', 'fermé/b.pdf', 'ouvert/c.pdf');
    const real = vi.mocked(readdir).getMockImplementation() as typeof readdir;
    const refuse = (closed: string) =>
      vi
        .mocked(readdir)
        .mockImplementation(((path: string, ...more: never[]) =>
          path === closed
            ? Promise.reject(Object.assign(new Error(), { code: 'EACCES' }))
            : real(path, ...more)) as never);
    onTestFinished(() => void vi.mocked(readdir).mockImplementation(real));
    refuse(inside('fermé'));
    const paths = ['a.pdf', 'ouvert/c.pdf'].map(name => join(folder, name));
    expect(await ask('listTree', folder, ['pdf'])).toEqual({ paths, unread: [inside('fermé')] });
    refuse(folder);
    expect(await ask('listTree', folder, ['pdf'])).toEqual({ paths: [], unread: [folder] });
    await expect(ask('listTree', inside('a.pdf'), ['pdf'])).rejects.toThrow('ENOTDIR');
  });
});

test('a folder is tried before files are to go there, and nothing stays of that', async () => {
  await ask('tryFolder', folder);
  vi.mocked(open).mockRejectedValueOnce(Object.assign(new Error(), { code: 'EACCES' }));
  await expect(ask('tryFolder', folder)).rejects.toThrow(`vous n’avez pas le droit d’écrire dans « ${folder} »`);
  await expect(ask('tryFolder', inside('absent'))).rejects.toThrow('est introuvable');
  expect(readdirSync(folder)).toEqual([]);
});

describe('a new file', () => {
  test('takes a free name, also when many arrive at once, and replaces only when asked', async () => {
    fill('Rapport.pdf');
    const write = (text: string) => ask('writeNewFile', folder, 'sous/Rapport.pdf', bytes(text), false);
    const names = await Promise.all(['a', 'b', 'c'].map(write));
    expect(names.toSorted()).toEqual(['Rapport (2).pdf', 'Rapport (3).pdf', 'Rapport (4).pdf']);
    expect(names.map(name => content(name as string))).toEqual(['a', 'b', 'c']);
    expect(content('Rapport.pdf')).toBe('Rapport.pdf');

    expect(await ask('writeNewFile', folder, 'Rapport.pdf', bytes('d'), true)).toBe('Rapport.pdf');
    expect(content('Rapport.pdf')).toBe('d');
    expect(await ask('writeNewFile', folder, '..', bytes('e'), true)).toBe('Document');
  });

  test('has a name that the disk takes, with a number too', async () => {
    const names: string[] = [];
    for (const length of [251, 251, 300])
      names.push((await ask('writeNewFile', folder, `${'x'.repeat(length)}.pdf`, bytes('a'))) as string);
    expect(names).toEqual([`${'x'.repeat(251)}.pdf`, `${'x'.repeat(236)} (2).pdf`, `${'x'.repeat(236)}.pdf`]);
  });

  test('that fails leaves nothing behind', async () => {
    const full = new WriteError({ reason: 'diskFull', code: 'ENOSPC', stage: 'write', attempts: 0 });
    const written = writeNewFile(folder, 'a.pdf', bytes('a'), false, () => Promise.reject(full));
    await expect(written).rejects.toThrow(`plus de place sur le disque de « ${folder} »`);
    await expect(ask('writeNewFile', folder, 'a.pdf', 'text', false)).rejects.toThrow('« a.pdf » n’a pas passé');
    await expect(ask('writeNewFile', inside('x'), 'a.pdf', bytes('a'))).rejects.toThrow(`« ${inside('x')} » est intro`);
    await expect(ask('writeNewFile', 'src', 'a.pdf', bytes('a'))).rejects.toThrow('« src » est introuvable');
    refuseFollower.mockImplementationOnce(() => {
      throw new Error('elle n’enregistre rien');
    });
    await expect(ask('writeNewFile', folder, 'a.pdf', bytes('a'))).rejects.toThrow('elle n’enregistre rien');
    expect(readdirSync(folder)).toEqual([]);
  });

  test.each([
    ['rights', undefined, /: vous n’avez pas le droit d’écrire dans « \/d »$/],
    ['readOnly', undefined, /: « a.pdf » ne peut pas être remplacé \(ouvert ailleurs, ou droits insuffisants\)$/],
    ['network', undefined, /: Le dossier réseau « .d » ne répond pas/],
    ['diskFull', '/p/x.pdf', /plein.* Le fichier d’origine a été mis de côté ici : \/p\/x.pdf$/],
  ] as const)('that fails for "%s", with the former file in %s, says so', (reason, backup, text) => {
    const error = new WriteError({ reason, code: 'X', stage: 'write', attempts: 0, ...(backup && { backup }) });
    expect(String(writeMessage(error, '/d', 'a.pdf'))).toMatch(text);
  });

  test('that an abrupt end left empty goes at the next start; one that has its content stays', async () => {
    const endless = vi.fn(() => new Promise<void>(() => {}));
    for (const name of ['vide.pdf', 'fini.pdf']) void writeNewFile(folder, name, bytes('a'), false, endless);
    await vi.waitFor(() => expect(endless).toHaveBeenCalledTimes(2));
    fill('fini.pdf', 'autre.pdf');
    await removeHeldNames();
    expect(readdirSync(folder).toSorted()).toEqual(['autre.pdf', 'fini.pdf']);
    expect(note).toHaveBeenCalledExactlyOnceWith('AVERT', 'export', 'vide.pdf · interrompu, fichier vide retiré');
  });
});

describe('a result of a batch', () => {
  async function begin(...files: string[]) {
    fill(...files, 'a/ancien.pdf');
    const batch = await ask('beginBatch', files.map(inside));
    const write = (folder: string, name: string) =>
      ask('writeResult', batch, inside(folder), name, bytes(`new ${name}`), true);
    return { batch, write };
  }

  test('replaces what was there, but neither a file of the batch nor another result', async () => {
    const { batch, write } = await begin('a/contrat.pdf', 'b/contrat.pdf');
    // The last two come at once.
    const names = ['contrat.pdf', 'ancien.pdf', 'ancien.pdf'];
    const written = await Promise.all(names.map(name => write('a', name)));
    expect(written).toEqual([
      { name: 'contrat (2).pdf' },
      { name: expect.stringContaining('ancien') },
      { name: expect.stringContaining('ancien') },
    ]);
    expect(readdirSync(inside('a')).toSorted()).toEqual([
      'ancien (2).pdf',
      'ancien.pdf',
      'contrat (2).pdf',
      'contrat.pdf',
    ]);
    expect(content('a/ancien.pdf')).toBe('new ancien.pdf');
    expect(await write('b', 'contrat.pdf')).toEqual({ name: 'contrat (2).pdf' });
    if (process.platform === 'win32') expect(await write('A', 'CONTRAT.PDF')).toEqual({ name: 'CONTRAT (3).PDF' });
    expect([content('a/contrat.pdf'), content('b/contrat.pdf')]).toEqual(['a/contrat.pdf', 'b/contrat.pdf']);

    await ask('endBatch', batch);
    await expect(write('a', 'ancien.pdf')).rejects.toThrow('Enregistrement interrompu');
  });

  test.skipIf(process.platform === 'win32')('replaces no file of the batch through a link either', async () => {
    const { write } = await begin('a/contrat.pdf');
    symlinkSync(inside('a'), inside('lien'));
    symlinkSync(inside('a/contrat.pdf'), inside('renvoi.pdf'));
    linkSync(inside('a/contrat.pdf'), inside('double.pdf'));
    expect(await write('lien', 'contrat.pdf')).toEqual({ name: 'contrat (2).pdf' });
    expect(await write('', 'renvoi.pdf')).toEqual({ name: 'renvoi (2).pdf' });
    expect(await write('', 'double.pdf')).toEqual({ name: 'double (2).pdf' });
    expect(content('a/contrat.pdf')).toBe('a/contrat.pdf');
  });

  test('tells when its folder will take no other', async () => {
    const batch = await ask('beginBatch', []);
    expect(await ask('writeResult', batch, inside('x'), 'a.pdf', bytes('a'), false)).toEqual({
      error: `le dossier « ${inside('x')} » est introuvable`,
      isFolderLost: true,
    });
    mkdirSync(inside('a.pdf'));
    expect(await ask('writeResult', batch, folder, 'a.pdf', bytes('a'), true)).toMatchObject({ isFolderLost: false });
  });
});

test('the names already taken, as given, and the room on the disk', async () => {
  fill('a.pdf');
  mkdirSync(inside('b'));
  expect(await ask('inspectTargets', folder, ['x/a.pdf', 'b', 'c.pdf', '..'])).toEqual({
    existing: ['x/a.pdf', 'b'],
    free: expect.toSatisfy(free => free > 0),
  });
  expect(await ask('inspectTargets', 'src', ['main'])).toEqual({ existing: [], free: null });
});

describe('a processed file', () => {
  const move = () => ask('moveToProcessed', inside('Rapport.pdf'));

  test('goes to "Traités" under a free name', async () => {
    fill('Rapport.pdf', 'Traités/Rapport.pdf', 'Traités/Rapport (2).pdf');
    expect(await move()).toBe(inside('Traités/Rapport (3).pdf'));
    expect(content('Traités/Rapport (3).pdf')).toBe('Rapport.pdf');
    expect(existsSync(inside('Rapport.pdf'))).toBe(false);
    await expect(move()).rejects.toThrow('« Rapport.pdf » est introuvable');
    await expect(ask('moveToProcessed', folder)).rejects.toThrow(`« ${folder} » n’est pas un fichier`);
  });

  test('stays where it is when 999 others have its name', async () => {
    fill('Rapport.pdf', 'Traités/Rapport.pdf');
    for (let number = 2; number <= 999; number++) fill(`Traités/Rapport (${number}).pdf`);
    await expect(move()).rejects.toThrow('trop de fichiers du même nom dans « Traités »');
    expect(content('Rapport.pdf')).toBe('Rapport.pdf');
  });

  test('stays where a file is in the place of the folder, and says so', async () => {
    fill('Rapport.pdf', 'Traités');
    await expect(move()).rejects.toThrow('« Traités » y est un fichier');
    expect(content('Rapport.pdf')).toBe('Rapport.pdf');
  });

  const failure = (code: string) => Object.assign(new Error(code), { code });

  test('waits while another program holds it for a moment', async () => {
    fill('Rapport.pdf');
    vi.mocked(rename).mockRejectedValueOnce(failure('EBUSY'));
    expect(await move()).toBe(inside('Traités/Rapport.pdf'));
  });

  test('is never lost when the move fails', async () => {
    fill('Rapport.pdf');
    vi.mocked(rename).mockRejectedValueOnce(failure('EXDEV'));
    await expect(move()).rejects.toThrow('« Rapport.pdf » n’a pas pu être écrit.');
    expect([content('Rapport.pdf'), readdirSync(inside('Traités'))]).toEqual(['Rapport.pdf', []]);

    // A server moves the file, but its answer is lost.
    const really = vi.mocked(rename).getMockImplementation();
    vi.mocked(rename).mockImplementationOnce(async (from, to) => {
      await really?.(from, to);
      throw failure('EIO');
    });
    await expect(move()).rejects.toThrow('« Rapport.pdf » n’a pas pu être écrit.');
    expect(content('Traités/Rapport.pdf')).toBe('Rapport.pdf');
  });
});
