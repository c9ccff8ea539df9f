import { expect, test } from 'vitest';
import { scripts } from '../../../../test/fixtures/formFields';
import { handmade, widget } from '../../../../test/fixtures/handmade';
import { openPdf } from '../../pdf/openPdf';
import { readForm } from '../file/readForm';
import { changedFeatures } from './changedFeatures';
import { choiceLines, readChoices } from './choiceLines';
import { withDetails } from './fieldDetails';
import { fieldFromWidget } from './fieldFromWidget';
import { readFieldDetails } from './readFieldDetails';
import { withProperties } from './withProperties';

test.each([
  ['Oui = 1\n\n Non = 0 \nPeut-être', ['Oui', 'Non', 'Peut-être'], ['1', '0', 'Peut-être']],
  ['a = b = c\na=b', ['a', 'a=b'], ['b = c', 'a=b']],
  ['Oui = Oui\nNon', ['Oui', 'Non'], undefined],
])('the choices %j', (lines, options, optionValues) => {
  expect(readChoices(lines)).toEqual({ options, optionValues });
  expect(readChoices(choiceLines({ options, ...(optionValues && { optionValues }) }))).toEqual({
    options,
    optionValues,
  });
});

/** The fields of a page with all that the file says of them. */
async function read(fields: Record<string, string>) {
  const names = Object.keys(fields).map(name => `@${name}`);
  const file = handmade('A', {
    A: `/Annots[${names.join(' ')}]`,
    catalog: `/AcroForm<</Fields[${names.join(' ')}]/DR<</Font<</Own<</BaseFont/Verdana-Bold>>/Helv @font>>>>>>`,
    ...Object.fromEntries(Object.entries(fields).map(([name, entries]) => [name, widget(`/T(${name})${entries}`)])),
  });
  const doc = await openPdf(file);
  const { widgets } = await readForm(doc);
  return (widgets.get(0) ?? []).map(widget => {
    const details = readFieldDetails(doc, widget.id);
    return { field: withDetails(fieldFromWidget(widget), details), kept: details.kept };
  });
}

test('a field of the file has all that its objects say, and what they say beyond that is known to be there', async () => {
  const sum = scripts({
    C: 'AFSimple_Calculate("SUM", new Array("a", "b"));',
    F: 'AFNumber_Format(0, 1, 0, 0, "", true);',
    K: 'AFNumber_Keystroke(0, 1, 0, 0, "", true);',
  });
  const own = scripts({ C: 'event.value = app.viewerVersion', V: 'check(event)', Fo: 'greet()' });
  const [total, strange, signature] = await read({
    total: `/FT/Tx/Ff 8388608/MK<</BC[1 0 0]/BG[1]>>/BS<</W 2/S/D>>/DA(/Helv 9 Tf 0 0 1 rg)${sum}`,
    strange: `/FT/Tx/DA(/Own 9 Tf)${own}`,
    signature: '/FT/Sig/Lock<</Action/Include/Fields[(a)]>>/AA<</E<</S/Hide/T(a)>>>>',
  });
  expect(total).toMatchObject({
    kept: {},
    field: {
      appearance: {
        border: [1, 0, 0],
        borderWidth: 2,
        borderStyle: 'dashed',
        background: [1, 1, 1],
        textColor: [0, 0, 1],
        font: 'Helvetica',
      },
      calculation: { kind: 'sum', fields: ['a', 'b'] },
      format: { decimals: 0 },
      doNotScroll: true,
    },
  });
  expect(strange?.kept).toEqual({ font: true, inputFormat: true, calculation: true, triggers: ['focus'] });
  expect(signature?.field).toMatchObject({
    lock: { action: 'Include', fields: ['a'] },
    actions: [{ trigger: 'enter', action: { kind: 'showHide', fields: ['a'], hide: true } }],
  });
});

test('only what the user changes counts as changed', async () => {
  const sum = scripts({ C: 'AFSimple_Calculate("SUM", new Array("a"));' });
  const [one] = await read({ total: `/FT/Tx/Ff 2${sum}` });
  if (!one) throw new Error('no field');
  const { field, kept } = one;
  const change = (...changes: Parameters<typeof withProperties>[1][]) =>
    changes.reduce<typeof field>((before, changed) => withProperties(before, changed, kept), field);
  expect([change({}), change({ tooltip: ' ', inputFormat: null, lock: null, multiline: false })]).toEqual([
    field,
    field,
  ]);
  expect(change({ tooltip: ' Somme ' })).toMatchObject({ tooltip: 'Somme' });
  expect([...changedFeatures(change({ tooltip: 'Somme' }))]).toEqual(['tooltip']);
  expect([...changedFeatures(change({ required: false }, { calculation: null }))].sort()).toEqual([
    'calculation',
    'required',
  ]);
  expect([...changedFeatures(change({ required: false }, { required: true }))]).toEqual([]);
});
