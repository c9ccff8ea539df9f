import { expect, test, vi } from 'vitest';
import { handmade, outline } from '../../../../../test/fixtures/handmade';
import { pdfReaders } from '../../../../../test/pdfReaders';
import { playDocuments } from '../../../../../test/playDocuments';
import { restrict } from '../../../../../test/playWindow';
import { pagesChosen, selection } from '../../../state/selection';
import { positionsOf } from '../arrangePages';
import { openDocuments, withStale } from './addFrom';
import { combine } from './combine';
import type { CombineChoice, CombineItem } from './combineChoice';

/** Two pages, of which the second has a bookmark. */
const file = (letter: string) =>
  handmade(`${letter}1 ${letter}2`, {
    catalog: '/Outlines @outlines',
    ...outline([`/Title(Fin ${letter})/Dest[@${letter}2/Fit]`]),
  });
const item = (letter: string, range = ''): CombineItem => ({
  key: letter,
  name: `${letter}.pdf`,
  location: `/${letter}.pdf`,
  range,
});
const CHOICE: CombineChoice = { items: [], place: 'new', page: 2, bookmarks: true, keepExtension: false };

function play(members?: Parameters<typeof playDocuments>[1]) {
  const played = playDocuments([], members);
  for (const letter of 'ABX') played.files.set(`/${letter}.pdf`, file(letter));
  return {
    ...played,
    run: (choice: Partial<CombineChoice>) =>
      played.app.run('assemblage', app => combine(app, { ...CHOICE, ...choice }, new AbortController().signal)),
    built: async () => {
      const read = pdfReaders((await played.app.doc.build()).bytes);
      return [read.pages().join(' '), ...read.carries().bookmarks.map(line => line.replace(/ →.*(p\d).*/, ' $1'))];
    },
  };
}

test.each([
  ['start', 'B2 X1 X2 A1 A2', ['B p1', ' Fin B p1', 'X p2', ' Fin X p3', 'Fin A p5'], [0, 1, 2]],
  ['end', 'A1 A2 B2 X1 X2', ['Fin A p2', 'B p3', ' Fin B p3', 'X p4', ' Fin X p5'], [2, 3, 4]],
  ['before', 'A1 B2 X1 X2 A2', ['Fin A p5', 'B p2', ' Fin B p2', 'X p3', ' Fin X p4'], [1, 2, 3]],
  ['after', 'A1 A2 B2 X1 X2', ['Fin A p2', 'B p3', ' Fin B p3', 'X p4', ' Fin X p5'], [2, 3, 4]],
] as const)('at the place "%s" pages and bookmarks come in one step', async (place, pages, bookmarks, chosen) => {
  const { app, open, run, built, said, state } = play();
  await open('/A.pdf', file('A'));
  await run({ place, items: [item('B', '2'), item('X')] });
  expect(said()).toBe('3 page(s) de 2 fichier(s) ajoutée(s), un signet par fichier.');
  expect(positionsOf(app, app.get(selection).pages)).toEqual(chosen);
  expect(pagesChosen(app.get(selection)).size).toBe(0);
  expect(await built()).toEqual([pages, ...bookmarks]);
  app.doc.undo();
  expect(state().dirty).toBe(false);
});

test('pages come after the one that was meant, though it has moved while the files were read', async () => {
  const { open, run, built, reverse, platform } = play();
  await open('/A.pdf', file('A'));
  const { readFile } = platform;
  vi.spyOn(platform, 'readFile').mockImplementationOnce(path => {
    reverse();
    return readFile(path);
  });
  await run({ place: 'after', page: 2, items: [item('X')] });
  expect((await built())[0]).toBe('A2 X1 X2 A1');
});

test('of the open documents, the one in front goes only into a new one, and none comes twice', async () => {
  const { app, open } = playDocuments([], {
    openDocuments: async () =>
      [
        { title: 'B', location: 'c:\\B.pdf', dirty: true },
        { title: 'Neuf', dirty: true },
      ] as never,
  });
  await open('/A.pdf', file('A'));
  const taken = async (isNew: boolean, ...listed: string[]) =>
    (await openDocuments(app, { isNew, listed: listed.map(location => ({ location })) })).files.map(
      ({ location }) => location,
    );
  expect([await taken(true), await taken(false), await taken(true, 'C:\\b.pdf')]).toEqual([
    ['/A.pdf', 'c:\\B.pdf'],
    ['c:\\B.pdf'],
    ['/A.pdf'],
  ]);
  const { message } = await openDocuments(app, { isNew: false, listed: [] });
  expect(message).toMatch(/jamais enregistré.*pris dans leur version enregistrée/);
  const chosen = await withStale(app, { files: [{ name: 'b.pdf', location: 'C:\\b.pdf' }] });
  expect(chosen).toMatchObject({ files: [{ stale: true }], message: expect.stringContaining('version enregistrée') });
});

test('a new document opens unsaved, and beside one that is shown', async () => {
  const { run, built, said, state, elsewhere } = play();
  const items = [item('B', '2'), { ...item('X'), location: undefined }, item('A')];
  await run({ items });
  expect(said()).toBe('2 fichier(s) combiné(s) : 3 page(s). Enregistrez le document (Enregistrer sous).');
  expect([state().file, state().dirty]).toMatchObject([{ name: 'Fusion.pdf', location: undefined }, true]);
  expect(await built()).toEqual(['B2 A1 A2', 'B p1', ' Fin B p1', 'A p2', ' Fin A p3']);
  await run({ items });
  expect(elsewhere).toEqual(['Fusion.pdf']);
});

test('a new document can be saved at once, under a name that is free', async () => {
  const { files, run, said, state } = play({
    async writeNewFile(folder, _name, bytes) {
      files.set(`${folder}/Tout (2).pdf`, bytes);
      return 'Tout (2).pdf';
    },
  });
  await run({ items: [item('A')], destination: { folder: '/dossier', name: 'Tout.pdf' } });
  expect(said()).toBe('1 fichier(s) combiné(s) : 2 page(s), enregistrées dans /dossier/Tout (2).pdf.');
  expect([state().file?.location, state().dirty]).toEqual(['/dossier/Tout (2).pdf', false]);
});

test('a new document that can’t be saved says why, and none opens', async () => {
  const { run, said, state } = play({ writeNewFile: () => Promise.reject(new Error('plus de place')) });
  expect(await run({ items: [item('A')], destination: { folder: '/plein', name: 'Tout.pdf' } })).toBe(false);
  expect([said(), state().pages]).toEqual([
    expect.stringContaining('« Tout.pdf » n’a pas pu être enregistré : plus de place'),
    [],
  ]);
});

test.each<[string, CombineItem, string]>([
  ['a wrong range', item('B', '9'), 'Étendue incompréhensible pour « B.pdf ».'],
  ['a missing file', item('Z'), '« Z.pdf » est introuvable'],
  ['a damaged file', { ...item('Y'), file: { name: 'Y.pdf', bytes: new Uint8Array(9) } }, '« Y.pdf » ne peut pas être'],
  [
    'a form that could not be saved',
    { ...item('Y'), file: { name: 'Y.pdf', bytes: handmade('Y', { catalog: '/AcroForm<</Fields[]/XFA(<xdp/>)>>' }) } },
    '« Y.pdf » ne peut pas être ouvert : Ce document est un formulaire XFA',
  ],
])('%s is named, and changes nothing', async (_, wrong, sentence) => {
  const { app, open, run, said, state } = play();
  await open('/A.pdf', file('A'));
  for (const place of ['end', 'new'] as const) {
    expect(await run({ place, items: [item('X'), wrong] })).toBe(false);
    expect(said()).toContain(sentence);
  }
  expect([state().dirty, state().pages.length, app.doc.sources().length]).toEqual([false, 2, 1]);
});

test('nothing comes into a document whose author forbids it', async () => {
  const { app, open, run, said } = play();
  await open('/A.pdf', file('A'));
  restrict(app, { assembling: false });
  await run({ place: 'end', items: [item('X')] });
  expect(said()).toContain('interdit de réorganiser ses pages');
});

test('a file without pages takes nothing from the next one', async () => {
  const { files, open, run, built } = play();
  await open('/A.pdf', file('A'));
  const empty = Buffer.from(handmade('Z')).toString('latin1').replace('/Count 1/Kids[', '/Count 0/Kids[]%');
  files.set('/Z.pdf', new Uint8Array(Buffer.from(empty, 'latin1')));
  await run({ place: 'end', items: [item('Z'), item('B', '2')] });
  expect(await built()).toEqual(['A1 A2 B2', 'Fin A p2', 'B p3', ' Fin B p3']);
});
