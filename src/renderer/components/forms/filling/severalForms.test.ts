import { expect, test } from 'vitest';
import { handmade, widget } from '../../../../../test/fixtures/handmade';
import { playDocuments } from '../../../../../test/playDocuments';
import { readFormValues } from '../../../../core/forms/data/readFormValues';
import type { FormField } from '../../../../core/forms/fields/formField';
import type { DocumentSource } from '../../../pdf/opening/source';
import { documentState } from '../../../state/document/document';
import { fieldsOn, putFields } from '../../../state/forms/fieldEditing';
import { setAnswers } from '../../../state/forms/formAnswers';
import { formAnswers, forms, readForms } from '../../../state/forms/forms';
import type { AppWindow } from '../../../window/appWindow';
import { runWidgetButton } from '../../actions/runButton';
import { followMessage } from '../../followWindows/followMessages';
import { combine } from '../../pages/combining/combine';

/** A returned form: its total is twice its price, and its button empties it. */
const form = (prix: string, action = '/S/ResetForm') =>
  handmade('A', {
    prix: widget(`/FT/Tx/T(prix)/V(${prix})`),
    total: widget(
      `/FT/Tx/T(total)/V(${2 * Number(prix)})/AA<</C<</S/JavaScript/JS(AFSimple_Calculate\\("SUM", ["prix", "prix"]\\);)>>>>`,
    ),
    vider: widget(`/FT/Btn/Ff 65536/T(vider)/A<<${action}>>`),
    A: '/Annots[@prix @total @vider]',
    catalog: '/AcroForm<</Fields[@prix @total @vider]/CO[@total]>>',
  });

/** It asks for a price too. */
const other = (prix: string, more = 'nom') =>
  handmade('A', {
    prix: widget(`/FT/Tx/T(prix)/V(${prix})`),
    more: widget(`/FT/Tx/T(${more})`),
    A: '/Annots[@prix @more]',
    catalog: '/AcroForm<</Fields[@prix @more]>>',
  });

async function play(first: Uint8Array, ...more: Uint8Array[]) {
  const played = playDocuments();
  const { app, open, state } = played;
  await open('/1.pdf', first);
  async function add(...files: Uint8Array[]) {
    const { pages } = await app.doc.load(files.map((bytes, at) => ({ name: `${at}.pdf`, bytes })));
    app.doc.update(present => [...present, ...pages]);
    await readForms(app);
  }
  await add(...more);
  const press = (at: number) => {
    const source = state().sources[at] as DocumentSource;
    return runWidgetButton(app, source, app.get(forms).read.get(source)?.widgets.get(0)?.at(-1)?.id ?? '');
  };
  return { ...played, add, press, answers: () => app.get(formAnswers) };
}

test('returned forms of one kind keep their own answers, sums and buttons', async () => {
  const { app, answers, press } = await play(form('2'), form('7'), form('5'));
  const returned = { prix: '2', total: '4', 'formulaire2.prix': '7', 'formulaire2.total': '14' };
  expect(answers()).toEqual({ ...returned, 'formulaire3.prix': '5', 'formulaire3.total': '10' });

  setAnswers(app, { prix: '3' });
  setAnswers(app, { 'formulaire2.prix': '8' });
  await press(2);
  const changed = { prix: '3', total: '6', 'formulaire2.prix': '8', 'formulaire2.total': '16' };
  expect(answers()).toEqual({ ...changed, 'formulaire3.prix': '', 'formulaire3.total': '0' });
  await press(0);
  const emptied = { ...answers(), ...changed, prix: '', total: '0' };
  expect(answers()).toEqual(emptied);

  const { bytes } = await app.doc.build();
  await app.doc.open([{ name: 'enregistré.pdf', bytes }]);
  await readForms(app);
  expect(answers()).toEqual(emptied);
  setAnswers(app, { 'formulaire2.prix': '9' });
  expect(answers()).toEqual({ ...emptied, 'formulaire2.prix': '9', 'formulaire2.total': '18' });
  await press(0);
  expect(answers()).toMatchObject({ 'formulaire2.total': '18' });
});

test('one more copy of a blank form is filled in for itself; another form shares the fields of its names', async () => {
  const { app, add, answers } = await play(form('0'), form('0'));
  setAnswers(app, { prix: '3' });
  setAnswers(app, { 'formulaire2.prix': '4' });
  const filled = { prix: '3', total: '6', 'formulaire2.prix': '4', 'formulaire2.total': '8' };
  expect(answers()).toEqual(filled);
  const { bytes } = await app.doc.build();
  await app.doc.open([{ name: 'enregistré.pdf', bytes }]);
  await add(form('3'));
  expect(answers()).toEqual({ ...filled, 'formulaire3.prix': '3', 'formulaire3.total': '6' });
  await add(other('3'));
  expect(Object.keys(answers())).toHaveLength(7);
});

test('a form comes beside new fields that have its names', async () => {
  const { app, add, answers } = await play(handmade('A'));
  const prix: FormField = { id: 'prix', name: 'prix', kind: 'text', rect: [10, 10, 90, 30], defaultValue: '1' };
  app.doc.update(pages => pages.map(page => ({ ...page, fields: [prix] })));
  await add(form('2'));
  const expected = { prix: '1', 'formulaire2.prix': '2', 'formulaire2.total': '4' };
  expect(answers()).toEqual(expected);
  const { bytes } = await app.doc.build();
  expect(await readFormValues(bytes)).toEqual(expected);
});

test('another form shares the fields that were moved here, and not the renamed ones', async () => {
  const { app, state, add, answers } = await play(form('0'));
  const change = (more: Partial<FormField>) => {
    const [page] = state().pages;
    const [field] = page ? app.get(fieldsOn)(page) : [];
    if (page && field) putFields(app, new Map([[page.id, [{ ...field, ...more }]]]));
  };
  change({ rect: [20, 20, 90, 40] });
  await add(other('0'));
  expect(Object.keys(answers())).toEqual(['prix', 'total', 'nom']);
  app.doc.update(pages => pages.slice(0, 1));
  change({ name: 'montant' });
  await add(other('0', 'ville'));
  const added = state().pages.at(-1);
  expect(
    added &&
      app
        .get(fieldsOn)(added)
        .map(({ name }) => name),
  ).toEqual(['prix', 'ville']);
  const montant = widget('/FT/Tx/T(montant)/V(7)');
  await add(handmade('A', { montant, A: '/Annots[@montant]', catalog: '/AcroForm<</Fields[@montant]>>' }));
  expect(answers()).toMatchObject({ montant: '0', prix: '0', 'formulaire2.montant': '7' });
});

test('a form keeps its names when the others leave, by undo, and in a window that follows', async () => {
  const { app, state, add, answers } = await play(form('2'), form('7'));
  const [first, second] = state().pages;
  app.doc.update(pages => pages.slice(1));
  setAnswers(app, { 'formulaire2.prix': '8' });
  const { bytes } = await app.doc.build();
  expect(await readFormValues(bytes)).toEqual({ 'formulaire2.prix': '8', 'formulaire2.total': '16' });
  // The answers of the first may come back.
  await add(form('2'));
  expect(answers()).toMatchObject({ 'formulaire2.prix': '8', 'formulaire3.prix': '2' });
  for (let steps = 0; steps < 3; steps++) app.doc.undo();
  await readForms(app);
  expect([state().pages, answers()['formulaire2.prix']]).toEqual([[first, second], '7']);

  const follower = playDocuments().app;
  const message = followMessage(null, { ...state().snapshot, sources: app.doc.sources(), title: '' });
  follower.set(documentState, { following: true });
  await follower.doc.mirror({ ...state().snapshot, sources: message.sources, title: '' });
  await readForms(follower);
  expect(follower.get(formAnswers)).toEqual(answers());
});

/** As files that were made of the same one. */
function related(file: Uint8Array) {
  const text = Buffer.from(file).toString('latin1').replace('/Info', '/ID[<0A><0A>]/Info');
  return Uint8Array.from(Buffer.from(text, 'latin1'));
}

/** Its name stands on each page; only the last one has nothing else. */
const threePages = (nom: string) =>
  related(
    handmade('A B C', {
      nom: `<</FT/Tx/T(nom)/V(${nom})/Kids[@a @b @c]>>`,
      ...Object.fromEntries(['a', 'b', 'c'].map(page => [page, widget('/Parent @nom')])),
      ville: widget('/FT/Tx/T(ville)'),
      prix: widget('/FT/Tx/T(prix)'),
      A: '/Annots[@a @ville]',
      B: '/Annots[@b @prix]',
      C: '/Annots[@c]',
      catalog: '/AcroForm<</Fields[@nom @ville @prix]>>',
    }),
  );

const combined = (app: AppWindow, range: string) => {
  const items = [{ key: 'f', name: 'f.pdf', location: '/f.pdf', range }];
  const choice = { items, place: 'end', page: 1, bookmarks: false, keepExtension: false } as const;
  return app.run('assemblage', app => combine(app, choice, new AbortController().signal));
};
const dragged = async (app: AppWindow, range: string) => {
  const from = playDocuments();
  await from.open('/f.pdf', threePages(''));
  const { bytes } = await from.app.doc.build(from.state().pages.slice(Number(range) - 1, Number(range)));
  const { pages } = await app.doc.load([{ name: 'p.pdf', bytes }]);
  app.doc.update(present => [...present, ...pages]);
};

test.each([
  ['combined', combined],
  ['dragged', dragged],
])(
  'pages of one form that are %s one after the other share their answers, and a second copy does not',
  async (_, add) => {
    const { app, files, answers } = await play(handmade('X'));
    files.set('/f.pdf', threePages(''));
    await add(app, '1');
    await readForms(app);
    setAnswers(app, { nom: 'Anna' });
    await add(app, '3');
    await add(app, '2');
    await readForms(app);
    expect(answers()).toEqual({ nom: 'Anna', ville: '', prix: '' });
    await add(app, '2');
    await readForms(app);
    const expected = { nom: 'Anna', ville: '', prix: '', 'formulaire2.nom': '', 'formulaire2.prix': '' };
    expect(answers()).toMatchObject(expected);
    const { bytes } = await app.doc.build();
    expect(await readFormValues(bytes)).toEqual(expected);
  },
);

/** Its name stands on both pages, with nothing else. */
const heads = related(
  handmade('A B', {
    nom: '<</FT/Tx/T(nom)/Kids[@a @b]>>',
    a: widget('/Parent @nom'),
    b: widget('/Parent @nom'),
    A: '/Annots[@a]',
    B: '/Annots[@b]',
    catalog: '/AcroForm<</Fields[@nom]>>',
  }),
);
/** Its town is a box to tick. */
const otherKind = related(
  handmade('A', { ville: widget('/FT/Btn/T(ville)'), A: '/Annots[@ville]', catalog: '/AcroForm<</Fields[@ville]>>' }),
);

test.each([
  ['one more copy of a form that has the same fields on each page', heads, 2, heads, '', { nom: '' }],
  ['a page anew whose answers had left with it', threePages(''), 1, threePages(''), '2', { nom: '', prix: '' }],
  ['another form made of the same file', threePages(''), 3, otherKind, '', { ville: false }],
])('%s is filled in for itself', async (_, first, kept, coming, range, expected) => {
  const { app, files, answers } = await play(first);
  setAnswers(app, { nom: 'Anna', ...(kept === 1 && { prix: '9' }) });
  app.doc.update(pages => pages.slice(0, kept));
  files.set('/f.pdf', coming);
  await combined(app, range);
  await readForms(app);
  const added = Object.entries(answers()).filter(([name]) => name.startsWith('formulaire2.'));
  expect(Object.fromEntries(added.map(([name, answer]) => [name.slice('formulaire2.'.length), answer]))).toEqual(
    expected,
  );
});
