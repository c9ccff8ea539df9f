import { beforeEach, expect, test } from 'vitest';
import { answer } from '../../../../test/answer';
import { handmade, widget } from '../../../../test/fixtures/handmade';
import { pdfReaders } from '../../../../test/pdfReaders';
import { playDocuments } from '../../../../test/playDocuments';
import { sameBytes } from '../../../core/pdf/strings';
import { listRevisions } from '../../../core/revisions/listRevisions';
import type { ScanInfo } from '../../../core/text/scans/scanInfo';
import { comparison } from '../../state/comparison/comparison';
import { loadDocOptions, saveDocOptions } from '../../state/files/docOptions';
import { panelState } from '../../state/frame/panels';
import { versionsUi } from '../../state/versions';
import { save } from '../files/saving/save';
import { versionsFeature } from './feature';
import { compareVersion, restoreVersion, showVersions } from './versionActions';

beforeEach(() => {
  const before = loadDocOptions();
  return () => saveDocOptions(before);
});

const SCAN: ScanInfo = {
  erase: [10, 10, 90, 30],
  lines: [{ x: 10, y: 15, width: 80 }],
  lineSpacing: 20,
  size: 12,
  family: 'Arial',
  bold: false,
  italic: false,
  align: 'left',
  color: [0, 0, 0],
  paper: [1, 1, 1],
};

async function play() {
  const played = playDocuments([versionsFeature]);
  const { app, files } = played;
  await played.open('/a.pdf', handmade('A B C'));
  return {
    ...played,
    bytes: () => files.get('/a.pdf') as Uint8Array,
    pages: () => pdfReaders(files.get('/a.pdf') as Uint8Array).pages(),
    async listed() {
      await showVersions(app);
      await expect.poll(() => app.get(versionsUi).list).toBeTruthy();
      return app.get(versionsUi).list ?? [];
    },
  };
}

test('each save adds a version where the user wants to keep them, and a redaction leaves none', async () => {
  const { app, state, said, reverse, bytes, pages, listed } = await play();
  const first = bytes();
  saveDocOptions({ ...loadDocOptions(), keepRevisions: true });
  reverse();
  await save(app, 'save');
  expect([said(), state().dirty, pages()]).toEqual(['Révision ajoutée au fichier : /a.pdf', false, ['C', 'B', 'A']]);
  const { length } = bytes();
  await save(app, 'save');
  expect([said(), bytes().length]).toEqual(['Enregistré : /a.pdf', length]);
  await save(app, 'save', { revision: 'Relu' });
  expect(said()).toBe('Révision « Relu » ajoutée au fichier : /a.pdf');
  expect((await listed()).map(({ label }) => label)).toEqual(['', '', 'Relu']);
  expect(sameBytes(bytes().subarray(0, first.length), first)).toBe(true);

  app.doc.update(([page, ...rest]) => (page ? [{ ...page, redactions: [[0, 0, 300, 200]] }, ...rest] : rest));
  await save(app, 'save', { revision: 'Sans C' });
  expect(said()).toContain('Révision impossible : le caviardage doit effacer le contenu');
  await Promise.all([save(app, 'save'), answer('Caviardage', 'Remplacer')]);
  expect(await listed()).toHaveLength(1);
});

test('who corrects a scan hears that the version before still shows the old text', async () => {
  const { app, said } = await play();
  const edit = { id: 'scan', runs: ['scan'], original: 'Dupont', text: 'Martin', offset: [0, 0], scan: SCAN } as const;
  app.doc.update(([page, ...rest]) => (page ? [{ ...page, textEdits: [edit] }, ...rest] : rest));
  await save(app, 'save', { revision: 'Relu' });
  expect(said()).toContain('l’image de 1 page corrigée garde l’ancien texte');
});

test('a version that the user has named stays through ordinary saves, but not in another file', async () => {
  const { app, files, reverse, listed } = await play();
  reverse();
  await save(app, 'save', { revision: '' });
  reverse();
  await save(app, 'save');
  expect(await listed()).toHaveLength(1);
  reverse();
  await save(app, 'save', { revision: 'Relu' });
  reverse();
  await save(app, 'save');
  expect((await listed()).map(({ label }) => label)).toEqual(['', 'Relu', '']);
  await save(app, 'saveAs', { target: { location: '/b.pdf' } });
  reverse();
  await save(app, 'save');
  expect(await listRevisions(files.get('/b.pdf') as Uint8Array)).toHaveLength(1);
});

test('signatures stay in a revision, of which the user is told what they are worth, and in its copies', async () => {
  const { app, files, open, reverse, bytes } = await play();
  const signature = '/FT/Sig/T(s)/V<</Type/Sig/ByteRange[0 1 2 3]/Contents<3082>>>';
  const catalog = '/AcroForm<</Fields[@field]/SigFlags 3>>';
  await open('/a.pdf', handmade('A B', { catalog, A: '/Annots[@field]', field: widget(signature) }));
  reverse();
  await Promise.all([save(app, 'save', { revision: '' }), answer('reste dans le fichier', 'Enregistrer')]);
  await save(app, 'saveAs', { target: { location: '/b.pdf' } });
  expect(files.get('/b.pdf')).toEqual(bytes());
});

test('an earlier version comes back as the newest, and what a colleague has saved since stays in the file', async () => {
  const { app, files, platform, said, reverse, pages, listed } = await play();
  reverse();
  await save(app, 'save', { revision: '' });
  const [first, ...others] = await listed();
  if (!first) throw new Error('no version');
  const other = handmade('X Y');
  await platform.saveTo('/a.pdf', other);
  await Promise.all([
    restoreVersion(app, first, others.length + 1),
    answer('Revenir à la version 1', 'Revenir').then(() => answer('a changé', 'Ajouter')),
  ]);
  expect([said(), pages()]).toEqual([expect.stringContaining('revenu à la version 1'), ['A', 'B', 'C']]);
  expect(sameBytes((files.get('/a.pdf') as Uint8Array).subarray(0, other.length), other)).toBe(true);
});

test('an earlier version is compared with the document in the panel for that', async () => {
  const { app, bytes, listed } = await play();
  const before = bytes();
  await save(app, 'save', { revision: '' });
  const [first] = await listed();
  if (first) compareVersion(app, first);
  const { reference } = app.get(comparison);
  expect([reference?.name, app.get(panelState).open]).toEqual(['a (version 1).pdf', 'compare']);
  expect(sameBytes(reference?.bytes ?? new Uint8Array(), before)).toBe(true);
});

test('a version is written to another file, or with all others where the file has gone', async () => {
  const { app, files, platform, said, reverse, bytes, listed } = await play();
  const first = bytes();
  reverse();
  await save(app, 'save', { revision: '' });
  const all = bytes();
  const [version] = await listed();
  if (!version) throw new Error('no version');
  const restore = (choice: string) =>
    Promise.all([
      restoreVersion(app, version, 2),
      answer('Revenir à la version 1', 'Revenir').then(() => answer('« a.pdf » n’est plus', choice)),
    ]);
  files.delete('/a.pdf');
  platform.chooseSavePath = async () => '/b.pdf';
  await restore('Enregistrer sous…');
  expect([said(), sameBytes(files.get('/b.pdf') ?? all, first)]).toEqual(['Enregistré : /b.pdf', true]);
  await restore('Enregistrer ici');
  expect([said(), await listed()]).toEqual([expect.stringContaining('revenu à la version 1'), expect.any(Array)]);
  expect(sameBytes(bytes().subarray(0, all.length), all)).toBe(true);

  files.delete('/a.pdf');
  reverse();
  await Promise.all([save(app, 'save', { revision: 'Relu' }), answer('« a.pdf » n’est plus', 'Enregistrer ici')]);
  expect([said(), files.has('/a.pdf')]).toEqual(['Enregistré : /a.pdf', true]);
});
