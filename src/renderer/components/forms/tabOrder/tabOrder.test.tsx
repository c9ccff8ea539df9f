import { flushSync } from 'react-dom';
import { expect, test, vi } from 'vitest';
import { draw } from '../../../../../test/draw';
import { handmade, widget } from '../../../../../test/fixtures/handmade';
import { playDocuments } from '../../../../../test/playDocuments';
import type { PageRef } from '../../../../core/document/pageRef';
import type { FormField } from '../../../../core/forms/fields/formField';
import { fieldsOn, putFields } from '../../../state/forms/fieldEditing';
import { readForms } from '../../../state/forms/forms';
import { chooseTool } from '../../../state/tools';
import { duplicateSelection } from '../../pages/arrangePages';
import { fieldEditingFeature } from '../editing/feature';
import { selectFields } from '../editing/selectedFields';
import { pickedOn, pickTab, setFieldTabOrder, startTabPicking } from './changeTabOrder';
import FieldsPanel from './FieldsPanel';
import { tabOrderFeature } from './feature';
import { removeAllFields } from './removeAllFields';

const placed = (name: string, x: number, y: number, more = '/FT/Tx') =>
  widget(`${more}/T(${name})`).replace('[0 0 9 9]', `[${x} ${y} ${x + 9} ${y + 9}]`);

/** In their file, the fields of the second page stand from the last to the first. */
const FORM = handmade('A B', {
  catalog: '/AcroForm<</Fields[@a @b @c @send @y @x]>>',
  A: '/Annots[@a @b @c @send]',
  B: '/Annots[@y @x]',
  a: placed('a', 0, 80),
  b: placed('b', 20, 80),
  c: placed('c', 40, 80),
  send: placed('send', 60, 80, '/FT/Btn/Ff 65536'),
  x: placed('x', 0, 80),
  y: placed('y', 0, 20),
});

async function play() {
  const played = playDocuments([fieldEditingFeature, tabOrderFeature]);
  const { app, open, state } = played;
  await open('/form.pdf', FORM);
  await readForms(app);
  const panel = draw(app, <FieldsPanel />);
  const rows = () => Array.from(panel.querySelectorAll('.field-row b'), ({ textContent }) => textContent).join(' ');
  await vi.waitFor(() => expect(rows()).toBe('a b c y x'));
  const [first = '', second = ''] = state().pages.map(({ id }) => id);
  return { ...played, panel, rows, first, second };
}

test('quick presses go on with one field, though its row leaves the pointer; other pages keep their order', async () => {
  const { app, state, panel, rows } = await play();
  setFieldTabOrder(app, 'rows');
  await vi.waitFor(() => expect(rows()).toBe('a b c x y'));
  // A page as a turned view shows it.
  const page = state().pages[1] as PageRef;
  expect(app.get(fieldsOn)({ ...page, rotation: 90 })).toBe(app.get(fieldsOn)(page));
  for (const expected of ['a c b x y', 'c a b x y']) {
    const underPointer = panel.querySelectorAll('[aria-label^="Plus tôt"]')[2];
    underPointer?.dispatchEvent(new MouseEvent('click', { bubbles: true, detail: 1, clientX: 5, clientY: 5 }));
    expect(rows()).toBe(expected);
    expect(document.activeElement?.closest('.field-row')?.textContent).toContain('.c');
  }
});

test('clicks tell the order of a page and of its copies, and an undo takes back one of them', async () => {
  const { app, state, rows, first, select } = await play();
  startTabPicking(app);
  const fields = app.get(fieldsOn)(state().pages[0] as PageRef);
  const idOf = (name: string) => fields.find(field => field.name === name)?.id ?? '';
  const pick = (...names: string[]) => {
    for (const name of names) pickTab(app, first, idOf(name));
  };
  pick('c', 'a', 'c');
  await vi.waitFor(() => expect(rows()).toBe('a c b y x'));
  app.doc.undo();
  pick('b');
  expect(app.get(pickedOn)(first)).toEqual(['c', 'a', 'b'].map(idOf));
  // With the button, which is in no list.
  const order = state().extras.manualTabOrder?.[first];
  expect(order).toHaveLength(4);

  chooseTool(app, 'select');
  pick('a');
  expect(state().extras.manualTabOrder?.[first]).toBe(order);

  putFields(app, new Map([[first, fields.slice(0, 1).map(field => ({ ...field, rect: [5, 5, 9, 9] as const }))]]));
  select(0);
  duplicateSelection(app);
  await vi.waitFor(() => expect(rows()).toBe('c a b c a b y x'));
});

test('Delete on a listed field leaves the selected page alone; all go, and are back, in one step', async () => {
  const { app, state, panel, rows, select, said } = await play();
  select(0);
  const row = panel.querySelector('.field-row button');
  row?.dispatchEvent(new KeyboardEvent('keydown', { key: 'Delete', bubbles: true, cancelable: true }));
  expect([rows(), state().pages.length, document.activeElement?.textContent]).toEqual([
    'b c y x',
    2,
    expect.stringContaining('1.b'),
  ]);
  removeAllFields(app);
  expect(said()).toBe('4 champ(s) supprimé(s) (Ctrl + Z pour annuler).');
  await vi.waitFor(() => expect(panel.textContent).toContain('Aucun champ de formulaire'));
  app.doc.undo();
  await vi.waitFor(() => expect(rows()).toBe('b c y x'));
});

test('the list shows all fields that Delete takes', async () => {
  const { app, state, panel, rows, first } = await play();
  const [, b, c] = app.get(fieldsOn)(state().pages[0] as PageRef) as FormField[];
  flushSync(() => selectFields(app, first, [b, c] as FormField[]));
  const marked = Array.from(panel.querySelectorAll('[aria-current] b'));
  expect(marked.map(({ textContent }) => textContent)).toEqual(['b', 'c']);
  marked[0]?.dispatchEvent(new KeyboardEvent('keydown', { key: 'Delete', bubbles: true, cancelable: true }));
  expect(rows()).toBe('a y x');
});
