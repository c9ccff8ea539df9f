/*
 * Tests the clip art library through the messages a page would send, on real files in a temporary
 * profile. Each test gets a new profile and a new `ask`, so none sees the files of another. Files
 * are put in place directly on disk, and the outcome is read from the answers, from the disk or
 * from both.
 */
import { mkdirSync, readdirSync, readFileSync, symlinkSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { beforeEach, expect, test } from 'vitest';
import { FakeShell } from '../../../test/fakeShell';
import { temporaryFolder, temporaryProfile } from '../../../test/temporaryFolder';
import { clipArtMembers } from '../../bridge/clipArt';
import { serve } from '../shell/serve';
import { createClipArt } from './library';

temporaryProfile();

let profile: string;
let ask: (name: keyof typeof clipArtMembers, ...values: unknown[]) => Promise<unknown>;

beforeEach(() => {
  profile = temporaryFolder();
  const shell = new FakeShell();
  serve(shell, clipArtMembers, createClipArt(profile));
  const page = shell.createView();
  ask = (name, ...values) => shell.ask(page, name, ...values);
});

const inside = (path: string) => join(profile, 'ClipArt', path);
const content = (path: string) => readFileSync(inside(path), 'utf8');
/** In Wine a file whose name changes only its case keeps the former letters. */
const cased = (names: string[]) =>
  names.map(name => (process.platform === 'win32' ? name.toLowerCase() : name)).toSorted();
/** Each file contains its own path. */
function fill(...paths: string[]) {
  // The parent folder is made first. As the content is the path, its length in UTF-8 is the size
  // to expect: "école/b.webp" has 12 letters but 13 bytes, for é takes two.
  for (const path of paths) {
    mkdirSync(join(inside(path), '..'), { recursive: true });
    writeFileSync(inside(path), path);
  }
}
const picture = (name: string, text = name) => ({ name, bytes: new TextEncoder().encode(text) });

test('folders are categories, and plain picture files their pictures', async () => {
  // The library's folder doesn't exist yet, which counts as empty and not as an error.
  expect(await ask('clipArtList')).toEqual({ categories: [], items: [] });
  // Zone is listed though it holds no picture. A picture in a deeper folder, or beside the
  // categories, is not.
  fill('Zone/notes.txt', 'école/b.webp', 'école/Logo.PNG', 'école/plus/bas.png', 'seul.png', 'École 10/a.tif');
  // A folder with the name of a picture is no picture, and links are left out as well.
  mkdirSync(inside('école/dossier.png'));
  if (process.platform !== 'win32') {
    symlinkSync(inside('seul.png'), inside('école/lien.png'));
    symlinkSync(inside('école'), inside('lien'));
  }
  expect(await ask('clipArtList')).toEqual({
    categories: ['école', 'École 10', 'Zone'],
    items: [
      { category: 'école', name: 'b.webp', size: 13 },
      { category: 'école', name: 'Logo.PNG', size: 15 },
      { category: 'École 10', name: 'a.tif', size: 15 },
    ],
  });
});

test('an added picture gets a free name unless it is to replace one', async () => {
  const add = (overwrite: boolean, ...files: unknown[]) => ask('clipArtAdd', 'Logos', files, overwrite);
  // The second picture of the same call already has to give way to the first, and a colon can't
  // stay in the name.
  expect(await add(false, picture('photo.png', '1'), picture('photo.png', '2'), picture('a:b.png'))).toEqual([
    'photo.png',
    'photo (2).png',
    'a_b.png',
  ]);
  expect(await add(true, picture('photo.png', '3'))).toEqual(['photo.png']);
  // Only the named file was replaced; its numbered neighbour keeps its bytes.
  expect([content('Logos/photo.png'), content('Logos/photo (2).png')]).toEqual(['3', '2']);
  // Three of these are passed over without failing the call: another file type, bytes that are
  // text, and null. A name that is nothing but an extension becomes "Image".
  expect(await add(false, picture('notes.txt'), { name: 'x.png', bytes: 'text' }, null, picture('.png'))).toEqual([
    'Image.png',
  ]);
  // The name is cut but keeps its extension. The content is not cut: 300 times é in two bytes
  // each, and 5 for ".jpeg", make 605.
  const [long] = (await add(false, picture(`${'é'.repeat(300)}.jpeg`))) as [string];
  expect(long).toMatch(/^é{100,115}\.jpeg$/);
  expect(await ask('clipArtRead', 'Logos', long)).toHaveLength(605);
});

test.each([
  ['vacances', 'vacances.png'],
  ['Plan 2.5', 'Plan 2.5.png'],
  ['PHOTO', 'PHOTO.png'],
  ['photo', 'photo.png'],
  ['x.jpg', 'x.jpg'],
  ['../../x', '_.._x.png'],
  ['vacances.txt', 'Le nouveau nom doit garder l’extension de l’image'],
  ['..', 'Nom invalide'],
  ['autre', '« autre.png » existe déjà ici.'],
])('a picture that is renamed to "%s" becomes: %s', async (to, outcome) => {
  // The wanted name gets the old extension when it has none. The ".5" of "Plan 2.5" doesn't count
  // as one, ".txt" is refused, and ".jpg" is taken as it is.
  fill('Logos/photo.png', 'Logos/autre.png');
  // A refusal becomes its message, so that one table can hold names and errors.
  const given = await ask('clipArtRename', 'Logos', 'photo.png', to).catch(error => error.message);
  expect(given).toBe(outcome);
  // An outcome that ends like a picture is a new name. Any other is an error, after which the file
  // must still have its old name.
  const isRenamed = /\.(png|jpg)$/.test(outcome);
  expect(cased(readdirSync(inside('Logos')))).toEqual(cased(['autre.png', isRenamed ? outcome : 'photo.png']));
  expect(content('Logos/autre.png')).toBe('Logos/autre.png');
});

test('a category takes the place of no other, and leaves what is no picture', async () => {
  fill('Logos/a.png', 'Logos/notes.txt', 'Seul/b.png', 'Autre/c.png');
  await ask('clipArtCategory', 'create', 'Vide', '');
  await expect(ask('clipArtCategory', 'rename', 'Logos', 'Vide')).rejects.toThrow('« Vide » existe déjà ici.');
  // Changing only the case must work, even where the file system takes both names for the same
  // folder.
  await ask('clipArtCategory', 'rename', 'Autre', 'AUTRE');
  // Deleting a category that doesn't exist must not fail.
  for (const category of ['Logos', 'Seul', 'absent']) await ask('clipArtCategory', 'delete', category, '');
  expect(cased(readdirSync(inside('.')))).toEqual(cased(['AUTRE', 'Logos', 'Vide']));
  // The picture is gone, but the folder stays because of the notes.
  expect(readdirSync(inside('Logos'))).toEqual(['notes.txt']);
  await expect(ask('clipArtCategory', 'create', '...', '')).rejects.toThrow('Nom invalide');
});

test.skipIf(process.platform === 'win32')('nothing is read, written or deleted outside the library', async () => {
  const outside = temporaryFolder();
  writeFileSync(join(outside, 'secret.png'), 'secret');
  fill('Logos/a.png');
  symlinkSync(outside, inside('lien'));
  symlinkSync(join(outside, 'secret.png'), inside('Logos/lien.png'));
  // A full path as the category, a linked folder, a linked file, and a name that climbs up.
  const ways = [
    [outside, 'secret.png'],
    ['lien', 'secret.png'],
    ['Logos', 'lien.png'],
    ['Logos', '../../../secret.png'],
  ];
  for (const [category, name] of ways) {
    await expect(ask('clipArtRead', category, name)).rejects.toThrow();
    // These may fail or do nothing; what counts is that the folder outside is unchanged at the
    // end.
    await ask('clipArtAdd', category, [picture(name as string, 'new')], true).catch(() => {});
    await ask('clipArtDelete', category, name).catch(() => {});
    await ask('clipArtCategory', 'delete', category, '').catch(() => {});
  }
  expect(readdirSync(outside)).toEqual(['secret.png']);
  expect(readFileSync(join(outside, 'secret.png'), 'utf8')).toBe('secret');
});
