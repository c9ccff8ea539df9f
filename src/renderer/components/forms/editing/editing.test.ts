/*
 * Plays field editing on a small handmade form through a window with the filling, editing and
 * clipboard features, and checks the fields, answers and messages that result. Each test starts
 * with its own play(), whose helpers address pages from 0 and write through putFields and
 * removeFields. Commands such as copy and paste finish later, so the tests wait for a message or a
 * field count before they go on.
 */
import { expect, test, vi } from 'vitest';
import { handmade, widget } from '../../../../../test/fixtures/handmade';
import { playDocuments } from '../../../../../test/playDocuments';
import type { PageRef } from '../../../../core/document/pageRef';
import type { FormField } from '../../../../core/forms/fields/formField';
import { answerAt } from '../../../../core/forms/formValue';
import type { DocumentSource } from '../../../pdf/opening/source';
import { copyToAllPages, fieldsOn, putFields, removeFields, takenNames } from '../../../state/forms/fieldEditing';
import { documentForm } from '../../../state/forms/forms';
import { selection } from '../../../state/selection';
import { chooseTool, toolSettings } from '../../../state/tools';
import { viewPosition } from '../../../state/viewer/viewer';
import { clipboardFeature } from '../../clipboard/feature';
import { formFillingFeature } from '../filling/feature';
import { arrangeSelected, centerSelected, nudgeFields, selectPageFields } from './editFields';
import { fieldEditingFeature } from './feature';

/** "nom" is on both pages, of which the second is turned; "prix.total" is on the first one. */
const FORM = handmade('A B', {
  A: '/Annots[@nom1 @total]',
  B: '/Rotate 90/Annots[@nom2]',
  nom: '<</FT/Tx/T(nom)/V(Anne)/Kids[@nom1 @nom2]>>',
  nom1: widget('/F 4/Parent @nom/MK<</BG[1 1 0]>>').replace('[0 0 9 9]', '[10 100 60 120]'),
  nom2: widget('/F 4/Parent @nom').replace('[0 0 9 9]', '[10 100 60 120]'),
  prix: '<</T(prix)/Kids[@total]>>',
  total: widget('/F 4/FT/Tx/T(total)/Parent @prix').replace('[0 0 9 9]', '[20 50 50 60]'),
  catalog: '/AcroForm<</Fields[@nom @prix]>>',
});

/**
 * Resolves only once both fields of the first page have been read, since the tests look fields up
 * by name right away.
 */
async function play() {
  const played = playDocuments([formFillingFeature, fieldEditingFeature, clipboardFeature]);
  const { app, state } = played;
  await played.open('/a.pdf', FORM);
  const page = (at: number) => state().pages[at] as PageRef;
  const fields = (at: number) => app.get(fieldsOn)(page(at));
  await vi.waitFor(() => expect(fields(0)).toHaveLength(2));
  return {
    ...played,
    page,
    fields,
    put: (at: number, ...changed: FormField[]) => putFields(app, new Map([[page(at).id, changed]])),
    remove: (at: number, ...removed: FormField[]) => removeFields(app, new Map([[page(at).id, removed]])),
    find: (at: number, name: string) => fields(at).find(field => field.name === name) as FormField,
    shown: (at: number) => fields(at).map(({ name, rect }) => `${name} ${rect.join(' ')}`),
  };
}

/**
 * The id equals the first name and stays when a test renames the field or overrides `name` through
 * `more`.
 */
const made = (name: string, more: Partial<FormField> = {}): FormField => ({
  id: name,
  name,
  kind: 'text',
  rect: [100, 100, 150, 120],
  ...more,
});

test('fields of the file are moved, aligned, copied and removed, each in one step of undo', async () => {
  const { app, page, shown, fields, find, said } = await play();
  chooseTool(app, 'fieldEdit');
  const before = shown(0);
  await selectPageFields(app);
  nudgeFields(app, page(0).id, [1, 0], [find(0, 'nom').id]);
  // The shift of 1 along x takes 10 and 60 to 11 and 61; the field whose id was not given stays,
  // although both are selected.
  expect(shown(0)).toEqual(['nom 11 100 61 120', 'prix.total 20 50 50 60']);
  await selectPageFields(app);
  arrangeSelected(app, 'left');
  // The left edge of the first field is 11. The other one goes from 20 to 11 and keeps its width
  // of 30.
  expect(shown(0)).toEqual(['nom 11 100 61 120', 'prix.total 11 50 41 60']);
  centerSelected(app, 'horizontal');
  // Both move as one block: their common bounds, 11 to 61, shift by 114 to 125 to 175, and the
  // narrower field goes from 11 to 125 with the same shift.
  expect(shown(0)).toEqual(['nom 125 100 175 120', 'prix.total 125 50 155 60']);
  // One undo for each of the three changes above. The page then holds no fields of its own again,
  // since those of the file are kept on it only once they are changed.
  for (const _ of '123') app.doc.undo();
  expect([shown(0), page(0).fields]).toEqual([before, []]);

  app.command('copy');
  await vi.waitFor(() => expect(said()).toContain('copié(s)'));
  app.set(viewPosition, { current: 1 });
  app.command('paste');
  await vi.waitFor(() => expect(fields(1)).toHaveLength(3));
  // The field that was on the second page has an origin in the file, the pasted ones have none.
  // They get free names, and a turn of 90 because they land on a page with that rotation.
  expect(fields(1).map(({ name, origin, turn }) => [name, !!origin, turn])).toEqual([
    ['nom', true, undefined],
    ['nom 2', false, 90],
    ['prix.total 2', false, 90],
  ]);
  expect(find(1, 'nom 2').appearance?.background).toEqual([1, 1, 0]);
  // Only the old field is left afterwards, so pasting must have left the two copies selected.
  app.command('delete');
  await vi.waitFor(() => expect(fields(1)).toHaveLength(1));
  app.doc.undo();
  expect(fields(1)).toHaveLength(3);
});

test('an answer follows the name of its field, and goes with its last place', async () => {
  const { app, put, remove, find, state } = await play();
  const answer = (name: string) => answerAt(state().extras.formValues, name);
  put(0, made('Texte 1'));
  app.doc.updateExtras(extras => ({ ...extras, formValues: { 'Texte 1': 'oui', nom: 'Léa' } }));
  // Spreading the found field keeps its id, by which the change counts as a new name and not as
  // another field. The answer moves along with it.
  put(0, { ...find(0, 'Texte 1'), name: 'Ville' });
  expect([answer('Texte 1'), answer('Ville')]).toEqual([undefined, 'oui']);
  // "nom" still has a field on the second page, so its answer outlives this removal, while "Ville"
  // loses its last place and its answer.
  remove(0, find(0, 'Ville'), find(0, 'nom'));
  expect([answer('Ville'), answer('nom')]).toEqual([undefined, 'Léa']);
  remove(1, find(1, 'nom'));
  expect([answer('nom'), [...app.get(documentForm).fields.keys()]]).toEqual([undefined, ['prix.total']]);
  // A single undo brings back the answer too, so it must be removed in the same step as the field.
  app.doc.undo();
  expect(answer('nom')).toBe('Léa');
});

test('a pasted radio button joins its group with a value of its own', async () => {
  const { app, page, put, fields, find } = await play();
  const radio = { kind: 'radio', exportValue: 'Oui', required: true } as const;
  put(0, made('a', { ...radio, name: 'Choix' }), made('b', { ...radio, name: 'Choix', exportValue: 'Non' }));
  chooseTool(app, 'fieldEdit');
  app.set(selection, { fields: { pageId: page(0).id, ids: ['a'] } });
  app.command('copy');
  app.command('paste');
  // Two fields of the file and two radio buttons make four; each paste adds one.
  await vi.waitFor(() => expect(fields(0)).toHaveLength(5));
  app.command('paste');
  await vi.waitFor(() => expect(fields(0)).toHaveLength(6));
  const group = () => fields(0).filter(({ name }) => name === 'Choix');
  expect(group().map(({ exportValue }) => exportValue)).toEqual(['Oui', 'Non', 'Oui (copie 1)', 'Oui (copie 2)']);
  // One button is changed, the first of the group, yet all four must follow, the pasted ones
  // included.
  put(0, { ...find(0, 'Choix'), required: false });
  expect(group().map(({ required }) => !!required)).toEqual([false, false, false, false]);
});

test.each([
  ['nom', 'text', ['nom', 'nom']],
  ['prix', 'text', ['prix 2', 'prix 2']],
  ['nom', 'checkbox', ['nom 2', 'nom 2']],
] as const)(
  '“%s”, a %s, is copied to every page: it joins a field of its kind, or gets a free name',
  async (name, kind, names) => {
    // "prix" is no field but a group in the file, and a field cannot bear the name of a group:
    // hence "prix 2". A checkbox cannot join the text field "nom" either and becomes "nom 2".
    const { app, page, put, fields } = await play();
    put(0, made('new', { name, kind }));
    copyToAllPages(app, page(0).id, made('new', { name, kind }));
    const copies = () => [0, 1].map(at => fields(at).filter(({ sameAs }) => sameAs));
    expect(copies().map(([copy]) => copy?.name)).toEqual(names);
    // Copying again, this time from the copy on the second page, must not pile up: each page still
    // has exactly one.
    copyToAllPages(app, page(1).id, copies()[1]?.[0] as FormField);
    expect(copies().map(({ length }) => length)).toEqual([1, 1]);
  },
);

test('names are taken by fields and groups of the file; those of the author who forbids changes stay as they are', async () => {
  const { app, state, put, said, shown } = await play();
  expect(takenNames(app, 'text').toSorted()).toEqual(['nom', 'prix.total']);
  const [source] = state().sources as [DocumentSource];
  Object.assign(source, { rights: { modifying: false } });
  // The line before changes the source in place; here every page becomes a new object, so that
  // what depends on the pages is worked out afresh.
  app.doc.correct(pages => pages.map(page => ({ ...page })));
  const before = shown(0);
  expect([put(0, made('x')), shown(0)]).toEqual([false, before]);
  expect(said()).toContain('n’autorise pas « Modifier les champs »');
  chooseTool(app, 'fieldText');
  expect(app.get(toolSettings).tool).toBe('select');
});
