import '../../../../test/engineInNode';
import 'fake-indexeddb/auto';
import { expect, test } from 'vitest';
import { answer } from '../../../../test/answer';
import { playWindow } from '../../../../test/playWindow';
import { pngFile } from '../../../core/pdf/pngFile';
import { latin1Bytes } from '../../../core/pdf/strings';
import { changeStamps, loadStampLibrary } from '../../state/stamps/stampLibrary';
import { cancelActions } from '../../window/runner';
import { exportStamps, importStampFolder, pickStampFile } from './stampFolders';

const png = pngFile(30, 20, { bytes: new Uint8Array(600), count: 1 });
const labels = async () => (await loadStampLibrary()).map(({ label }) => label);

function playFolder(names: readonly string[]) {
  const written: string[] = [];
  const played = playWindow([], {
    pickFolder: async () => '/tampons',
    listFolder: async () => names.map(name => `/tampons/${name}`),
    async writeNewFile(_folder, name) {
      if (written.length === 2) throw new Error('plus de place sur le disque de « /tampons »');
      written.push(name);
      return name;
    },
  });
  for (const name of names) played.files.set(`/tampons/${name}`, name.startsWith('x') ? latin1Bytes('?') : png);
  return { ...played, written };
}

test('a folder becomes stamps at once: known names are left out, broken pictures are named', async () => {
  await changeStamps(() => [{ id: 'a', label: 'VISÉ' }]);
  const broken = ['x1.png', 'x2.png', 'x3.png', 'x4.png', 'x5.png', 'x6.png'];
  const { app, said } = playFolder(['visé.png', 'Logo.png', 'logo.jpg', ...broken]);
  await importStampFolder(app);
  expect(said()).toBe(
    '1 tampon(s) importé(s) ; 2 déjà présent(s), ignoré(s) ; 6 illisible(s) : x1.png, x2.png, x3.png, x4.png, x5.png….',
  );
  expect(await labels()).toEqual(['VISÉ', 'Logo']);
});

test('an import that the user stops leaves the stamps as they were', async () => {
  await changeStamps(() => []);
  const { app, core, said } = playFolder(['a.png', 'b.png']);
  const { readFiles } = core;
  core.readFiles = async paths => {
    if (paths[0]?.endsWith('b.png')) cancelActions(app);
    return readFiles(paths);
  };
  await importStampFolder(app);
  expect([said(), await labels()]).toEqual(['Annulé (import des tampons).', []]);
});

test('a folder of many files, perhaps of documents, becomes stamps only once the user agrees', async () => {
  await changeStamps(() => []);
  const { app } = playFolder(Array.from({ length: 51 }, (_, index) => `acte ${index}.png`));
  const done = importStampFolder(app);
  await answer('contient 51 images et PDF', 'Annuler');
  await done;
  expect(await labels()).toEqual([]);
});

test('a file that takes too long is left at once', async () => {
  const { app, core, said } = playFolder([]);
  core.pickImages = async () => {
    cancelActions(app);
    return [{ path: '/a.png', name: 'a.png', bytes: png }];
  };
  expect(await app.run('tampons', pickStampFile)).toBe(false);
  expect(said()).toBe('Annulé (tampons).');
});

test('an export says what could not be written, and why', async () => {
  await changeStamps(() => ['a', 'b', 'c', 'd'].map(label => ({ id: label, label })));
  const { app, said, written } = playFolder([]);
  await exportStamps(app, 'pdf');
  expect(written).toEqual(['a.pdf', 'b.pdf']);
  expect(said()).toBe(
    '2 tampon(s) exporté(s) en PDF dans « /tampons » ; 2 en échec : c, d (plus de place sur le disque de « /tampons »).',
  );
});
