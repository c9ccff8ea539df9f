/*
 * Plays the properties dialog on handmade forms, from opening a field to what the document and its
 * sums hold afterwards. `play` opens the first form and returns `edit`, which puts a field into
 * the `fieldEditing` slice and waits for the dialog. `control` and `press` then look for controls
 * by their label in whatever dialog is open, so they work only after `edit` and before the dialog
 * closes.
 */
import { flushSync } from 'react-dom';
import { expect, test, vi } from 'vitest';
import { type } from '../../../../../test/answer';
import { scripts } from '../../../../../test/fixtures/formFields';
import { handmade, widget } from '../../../../../test/fixtures/handmade';
import { playDocuments } from '../../../../../test/playDocuments';
import { changedFeatures } from '../../../../core/forms/fields/changedFeatures';
import type { FormField } from '../../../../core/forms/fields/formField';
import { fieldEditing, fieldsOn } from '../../../state/forms/fieldEditing';
import { setAnswers } from '../../../state/forms/formAnswers';
import { documentForm, formAnswers } from '../../../state/forms/forms';
import { formFillingFeature } from '../filling/feature';
import { fieldPropertiesFeature } from './feature';

/**
 * Three text fields on the first page, none on the second. The scripts of the total add a and b
 * and write the result with two decimals.
 */
const FORM = handmade('A B', {
  A: '/Annots[@a @b @total]',
  a: widget('/FT/Tx/T(a)'),
  b: widget('/FT/Tx/T(b)'),
  total: widget(
    `/FT/Tx/T(total)${scripts({ C: 'AFSimple_Calculate("SUM", new Array("a", "b"));', F: 'AFNumber_Format(2, 3, 0, 0, "", true);', K: 'AFNumber_Keystroke(2, 3, 0, 0, "", true);' })}`,
  ),
  catalog: '/AcroForm<</Fields[@a @b @total]>>',
});

/** Its total stands on both pages. */
const TWICE = handmade('A B', {
  A: '/Annots[@a @b @total1]',
  B: '/Annots[@total2]',
  a: widget('/FT/Tx/T(a)'),
  b: widget('/FT/Tx/T(b)'),
  total: `<</FT/Tx/T(total)/Kids[@total1 @total2]${scripts({ C: 'AFSimple_Calculate("SUM", new Array("a"));' })}>>`,
  total1: widget('/Parent @total'),
  total2: widget('/Parent @total'),
  catalog: '/AcroForm<</Fields[@a @b @total]>>',
});

/**
 * `as const` keeps the kind a literal, so that the result fits the type of a calculation.
 */
const formula = (expression: string) => ({ kind: 'formula', expression }) as const;
/**
 * Looked up afresh at each call; null once the dialog is closed.
 */
const dialog = () => document.querySelector('[role=dialog]');

/**
 * The image that the picker returns has three bytes that make no picture, so choosing an icon
 * fails.
 */
async function play() {
  const played = playDocuments([formFillingFeature, fieldPropertiesFeature], {
    pickImages: async () => [{ name: 'logo.png', path: '/logo.png', bytes: new Uint8Array([1, 2, 3]) }],
  });
  const { app, open, state } = played;
  await open('/a.pdf', FORM);
  // Reads the state at each call, page by page. A list taken before an edit does not show it.
  const fields = () => state().pages.flatMap(page => app.get(fieldsOn)(page));
  // The fields come some time after the document is open.
  await vi.waitUntil(() => fields().length === 3);
  return {
    ...played,
    fields,
    // A name finds a field of the document; a new one has to be passed as an object, with `isNew`.
    // The page is the first unless a list starting with another is given.
    async edit(field: FormField | string, isNew?: true, [page] = state().pages) {
      const edited = typeof field === 'string' ? fields().find(({ name }) => name === field) : field;
      if (!edited) throw new Error(`no field ${field}`);
      app.set(fieldEditing, { dialog: { pageId: page?.id ?? '', field: edited, ...(isNew && { isNew }) } });
      await vi.waitUntil(() => dialog()?.textContent?.includes('Apparence') || edited.kind === 'button');
    },
  };
}

/** The control under a label, or a button. */
function control<Kind extends HTMLElement>(label: string): Kind {
  // Compares the beginning only, because the text of a label also holds the options of a select
  // inside it. The first match in the dialog wins.
  const found = [...(dialog()?.querySelectorAll('label, button') ?? [])].find(({ textContent }) =>
    textContent?.startsWith(label),
  );
  if (!found) throw new Error(`« ${label} » is not in ${dialog()?.textContent}`);
  // A button is its own control; a label leads to the one it holds.
  return (found.matches('button') ? found : found.querySelector('input, select, textarea')) as Kind;
}
/**
 * `flushSync` has React render before the call returns, so the next line already sees the result.
 */
const press = (label: string) => flushSync(() => control(label).click());

test('a field of the file is changed only in what the user has changed, its sum stays', async () => {
  const { edit, fields, state } = await play();
  const { pages } = state();
  await edit('total');
  expect(control<HTMLInputElement>('Champ calculé').checked).toBe(true);
  press('Appliquer');
  // Applying without a change closes the dialog and leaves the pages as they were.
  expect([state().pages, dialog()]).toEqual([pages, null]);

  await edit('total');
  await type(control('Info-bulle'), 'Somme due');
  press('Appliquer');
  const total = fields().find(({ name }) => name === 'total') as FormField;
  // The sum was read from the script of the file, so it must not count as changed.
  expect([...changedFeatures(total)]).toEqual(['tooltip']);
  expect(total.calculation).toEqual({ kind: 'sum', fields: ['a', 'b'] });
});

test('the format of a sum is seen at once, and the sum outlives its box being unticked', async () => {
  const { app, edit } = await play();
  await edit('total');
  // Off and on again: the fields of the sum have to survive this, as the total below shows.
  press('Champ calculé');
  press('Champ calculé');
  const decimals = control<HTMLSelectElement>('Décimales');
  decimals.value = '0';
  decimals.dispatchEvent(new Event('change', { bubbles: true }));
  // This change is sent without `flushSync`, so React gets a turn to render before the format is
  // applied.
  await new Promise(setImmediate);
  press('Appliquer');
  // 10 + 5 gives 15, written without decimals.
  setAnswers(app, { a: '10', b: '5' });
  expect(app.get(formAnswers)).toMatchObject({ total: '15' });
  expect(app.get(documentForm).fields.get('total')?.inputFormat).toMatchObject({ format: { decimals: 0 } });
});

test('a field that gets another name is not offered to its own sum', async () => {
  const { edit } = await play();
  await edit('total');
  // The dialog still edits the field "total" under a new name: neither the old nor the new one may
  // be among the ticks.
  await type(control('Nom du champ'), 'somme');
  const ticks = [...(dialog()?.querySelectorAll('.field-ticks label') ?? [])].map(({ textContent }) => textContent);
  expect(ticks).toEqual(['a', 'b']);
});

test('what is wrong keeps the dialog open, says so, and loses nothing', async () => {
  const { edit, fields, said } = await play();
  await edit({ id: 'n', kind: 'text', name: 'Texte 1', rect: [0, 0, 9, 9] }, true);
  await type(control('Info-bulle'), 'Prix');
  // The form already has a field "a", so this name is refused and "a 2" proposed.
  await type(control('Nom du champ'), 'a');
  expect(control<HTMLButtonElement>('Créer').disabled).toBe(true);
  expect(dialog()?.textContent).toContain('« a 2 » est libre');
  press('Utiliser « a 2 »');
  // A sum without a single field is incomplete until "b" is ticked.
  press('Champ calculé');
  expect(dialog()?.textContent).toContain('Format et calcul — Complétez le calcul.');
  press('b');
  press('Créer');
  expect([dialog(), said()]).toEqual([null, 'Zone de texte « a 2 » créé(e).']);
  // The tooltip was typed before the name was refused and has to be there still.
  expect(fields().find(({ id }) => id === 'n')).toMatchObject({
    name: 'a 2',
    tooltip: 'Prix',
    calculation: { kind: 'sum', fields: ['b'] },
  });
});

test('a broken icon and an address that is none', async () => {
  const { edit, fields } = await play();
  // Starts with an empty address, as a new button with a web action does.
  await edit({ id: 'n', kind: 'button', name: 'Bouton 1', rect: [0, 0, 9, 9], action: { kind: 'url', url: '' } }, true);
  press('Choisir une image…');
  await vi.waitUntil(() => dialog()?.textContent?.includes('illisible'));
  // Has a scheme, but not one that is accepted here.
  await type(control('Adresse web'), 'ftp://a.fr');
  expect(control<HTMLButtonElement>('Créer').disabled).toBe(true);
  await type(control('Adresse web'), 'www.exemple.fr');
  press('Créer');
  // The address typed without a scheme has been completed with https.
  expect(fields().find(({ id }) => id === 'n')?.action).toEqual({ kind: 'url', url: 'https://www.exemple.fr' });
});

test('sums go on with fields that get another name, and so does a sum that gets one itself', async () => {
  const { app, edit, state } = await play();
  const rename = async (before: string, after: string) => {
    await edit(before);
    await type(control('Nom du champ'), after);
    press('Appliquer');
  };
  // A formula beside the sum of the file: both refer to "a", which is renamed next.
  await edit({ id: 'n', kind: 'text', name: 'TTC', rect: [0, 0, 9, 9], calculation: formula('a * 1.2') }, true);
  press('Créer');
  await rename('a', 'Prix HT');
  await rename('total', 'Somme');
  setAnswers(app, { 'Prix HT': '10', b: '5' });
  // With 10 and 5 the sum gives 15, and the formula 10 * 1.2 = 12.
  expect(state().extras.formValues).toMatchObject({ Somme: '15', TTC: '12' });
  // Applying once more without a change must not bring the old names back.
  await edit('Somme');
  press('Appliquer');
  expect(app.get(documentForm).calculated).toMatchObject([
    { name: 'Somme', calculation: { kind: 'sum', fields: ['Prix HT', 'b'] } },
    { name: 'TTC', calculation: formula('Prix\\ HT * 1.2') },
  ]);
  // In a formula the space of a name needs a backslash before it; without one the dialog shows the
  // right spelling.
  await edit('TTC');
  await type(control('Formule'), 'Prix HT * 1.2');
  expect(dialog()?.textContent).toContain('Écrivez ce champ ainsi : Prix\\ HT');
});

test('a radio button that is called as others are joins them, with an answer of its own', async () => {
  const { edit, fields } = await play();
  for (const id of ['un', 'deux', 'trois']) {
    // All three start with the same value; the second and third must get the next free one on
    // joining the group.
    await edit({ id, kind: 'radio', name: 'Groupe 1', exportValue: 'Choix 1', rect: [0, 0, 9, 9] }, true);
    await type(control('Nom du groupe'), 'Civilité');
    // Pressed for the first only: the others take it over from the group.
    if (id === 'un') press('Obligatoire');
    press('Créer');
  }
  const radios = fields().filter(({ kind }) => kind === 'radio');
  expect(radios.map(({ exportValue, required }) => [exportValue, required])).toEqual([
    ['Choix 1', true],
    ['Choix 2', true],
    ['Choix 3', true],
  ]);
});

test('a sum that one place of a field has got is seen, and stays, in the properties of another place', async () => {
  const { app, edit, fields, state, open } = await play();
  await open('/b.pdf', TWICE);
  // Four places: a, b and the total on the first page, the total again on the second.
  await vi.waitUntil(() => fields().length === 4);
  await edit('total');
  press('b');
  press('Appliquer');
  // The last place is the total on the second page, so that page is passed along with it.
  await edit(fields()[3] as FormField, undefined, state().pages.slice(1));
  expect(control<HTMLInputElement>('b').checked).toBe(true);
  await type(control('Info-bulle'), 'Somme due');
  press('Appliquer');
  // The script of the file adds only "a"; "b" was ticked at the first place and has to outlast the
  // edit at the second.
  expect(app.get(documentForm).calculated).toMatchObject([{ calculation: { kind: 'sum', fields: ['a', 'b'] } }]);
});
