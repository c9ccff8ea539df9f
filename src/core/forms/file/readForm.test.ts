import { expect, test } from 'vitest';
import { boxes, scripts, states } from '../../../../test/fixtures/formFields';
import { handmade, widget } from '../../../../test/fixtures/handmade';
import { openPdf } from '../../pdf/openPdf';
import { isUnseen } from '../formWidget';
import { countFields } from './countFields';
import { readForm } from './readForm';

async function read(objects: Record<string, string>) {
  const form = await readForm(await openPdf(handmade('A', { look: '<</BBox[0 0 9 9]>> stream ', ...objects })));
  return { ...form, page: form.widgets.get(0) ?? [] };
}

test('the fields of a page, with their formats and sums', async () => {
  const { page, fields, calculations } = await read({
    catalog: '/AcroForm<</Fields[@group @hidden]/DA(/Helv 0 Tf 0 g)/CO[@sum]>>',
    A: '/Annots[@sum @list @button @nameless]',
    group: '<</T(devis)/Kids[@sum @list]>>',
    sum: widget(
      `/Parent @group/FT/Tx/T(sum)/V(12)/Q 2/Ff 4098/MaxLen 8/TU(Total)/DA(/F1 9 Tf 1 0 0 rg)/MK<</R 90>>${scripts({ F: 'AFNumber_Format(0, 1, 0, 0, "", true);', C: 'AFSimple_Calculate("SUM", new Array("a", "b"));' })}`,
    ),
    list: widget('/Parent @group/FT/Ch/T(list)/Ff 131072/Opt[[(1)(Oui)][(2)(Non)]]/V(Non)'),
    button: widget('/FT/Btn/T(button)/Ff 65536/MK<</CA(Envoyer)>>'),
    nameless: widget('/FT/Tx'),
    hidden: '<</FT/Tx/T(taux)/V(20)>>',
  });
  expect(page).toMatchObject([
    {
      id: expect.stringMatching(/^\d+R$/),
      name: 'devis.sum',
      type: 'text',
      kind: 'text',
      value: '12',
      align: 'right',
      multiline: true,
      required: true,
      maxLen: 8,
      tooltip: 'Total',
      turn: 90,
      isUndrawn: true,
      inputFormat: { kind: 'number' },
      style: { size: 9, color: [1, 0, 0] },
    },
    { name: 'devis.list', combo: true, value: '2', options: [{ label: 'Oui' }, { value: '2', label: 'Non' }] },
    { name: 'button', type: 'button', style: { size: 0 }, isUndrawn: true },
  ]);
  expect([fields.get('taux')?.value, calculations.order]).toEqual(['20', ['devis.sum']]);
  expect(calculations.fields).toMatchObject([{ name: 'devis.sum', calculation: { kind: 'sum', fields: ['a', 'b'] } }]);
});

test.each([
  ['a box alone', [states('Oui')], '/V/Oui', 'checkbox', true, ['Oui']],
  ['two boxes of one name', [states('Oui'), states('Non')], '/V/Non', 'radio', 'Non', ['Oui', 'Non']],
  ['numbers that stand for words', [states('0'), states('1')], '/V/1/Opt[(Mme)(M.)]', 'radio', 'M.', ['Mme', 'M.']],
  ['one word for two boxes', [states('0'), states('1')], '/V/1/Opt[(M.)(M.)]', 'radio', '1', ['0', '1']],
  [
    'one state for two words',
    [states('a'), `/AS/a${states('a')}`],
    '/V/a/Opt[(Mme)(M.)]',
    'checkbox',
    true,
    ['Mme', 'M.'],
  ],
  ['an empty word', [states('a')], '/Ff 32768/V/a/Opt[()]', 'radio', 'a', ['a']],
  ['none of them', [states('Oui'), states('Non')], '/V/Off', 'radio', '', ['Oui', 'Non']],
  [
    'a state with an accent',
    [states('Mari#C3#A9'), states('Seul')],
    '/V/Mari#C3#A9',
    'radio',
    'Marié',
    ['Marié', 'Seul'],
  ],
  ['radio buttons without a look', ['', ''], '/Ff 32768/V/1', 'radio', '1', ['0', '1']],
  ['a box with one look for all states', ['/AP<</N @look>>/AS/Off'], '/V/Off', 'checkbox', false, ['Yes']],
])('the answer of %s', async (_, looks, entries, kind, value, exportValues) => {
  const { page } = await read(boxes(looks, entries));
  expect(page.map(({ exportValue }) => exportValue)).toEqual(exportValues);
  expect(page[0]).toMatchObject({ kind, value });
});

test('words for boxes that their field doesn’t list', async () => {
  const listed = boxes([states('0'), `/AS/1${states('1')}`], '/Ff 32768/V/1/Opt[(Mme)(M.)]');
  const { page } = await read({ ...listed, field: listed.field?.replace(/\/Kids\[.*?\]/, '') ?? '' });
  expect(page.map(({ value, exportValue }) => [value, exportValue])).toEqual([
    ['M.', 'Mme'],
    ['M.', 'M.'],
  ]);
});

test('boxes that are fields of one name have one answer', async () => {
  const { page, fields } = await read({
    catalog: '/AcroForm<</Fields[@yes @no]>>',
    A: '/Annots[@yes @no]',
    yes: widget(`/FT/Btn/T(x)/V/Off${states('Oui')}`),
    no: widget(`/FT/Btn/T(x)/V/Non${states('Non')}`),
  });
  expect(fields.get('x')).toMatchObject({ kind: 'radio', value: 'Non', options: [{ value: 'Oui' }, { value: 'Non' }] });
  expect(page.map(({ value, exportValue }) => [value, exportValue])).toEqual([
    ['Non', 'Oui'],
    ['Non', 'Non'],
  ]);
});

test('what the rendering engine draws otherwise, where readers are to draw the fields', async () => {
  const amount = scripts({ F: 'AFNumber_Format(2, 2, 0, 0, "", false);' });
  const list = '/FT/Ch/Opt[(a)(b)]/V(b)';
  const fields: Record<string, string> = {
    same: '/FT/Tx/V(a)/DV(b)',
    amount: `/FT/Tx/V(302.8)${amount}`,
    asTyped: `/FT/Tx/V(302,80)${amount}`,
    begun: '/FT/Tx/DV(a)',
    chosen: `${list}/I[1]`,
    chosenBefore: `${list}/I[0]`,
    ticked: `/FT/Btn/V/Oui/AS/Oui${states('Oui')}`,
    tickedNow: `/FT/Btn/V/Oui/AS/Off${states('Oui')}`,
    tickedAlone: `/FT/Btn/AS/Oui${states('Oui')}`,
  };
  const all = `[${Object.keys(fields)
    .map(name => `@${name}`)
    .join(' ')}]`;
  const objects = Object.entries(fields).map(([name, entries]) => [name, widget(`/T(${name})${entries}`)]);
  const misdrawn = async (form: string) => {
    const catalog = `/AcroForm<</Fields${all}${form}>>`;
    const { page } = await read({ catalog, A: `/Annots${all}`, ...Object.fromEntries(objects) });
    return page.flatMap(({ name, isMisdrawn }) => (isMisdrawn ? name : []));
  };
  expect(await misdrawn('/NeedAppearances true')).toEqual(['amount', 'begun', 'chosenBefore', 'tickedNow']);
  expect(await misdrawn('')).toEqual([]);
});

test('a field is no larger, narrower or more askew than its page can show', async () => {
  const { page } = await read({
    A: '/Annots[@comb @askew @flat]',
    comb: widget('/FT/Tx/T(comb)/Ff 16777216/MaxLen 1000000000'),
    askew: widget('/FT/Tx/T(askew)/MK<</R 45>>'),
    flat: '<</Subtype/Widget/FT/Tx/T(flat)/Rect[9 9 9 20]>>',
  });
  expect(page.map(widget => [widget.comb, widget.turn, isUnseen(widget)])).toEqual([
    [false, 0, false],
    [false, 0, false],
    [false, 0, true],
  ]);
});

test('a damaged form gives all that its pages show, each field once', async () => {
  const file = handmade('A B', {
    catalog: '/AcroForm<</Fields[]>>',
    A: '/Annots[@text @text @ring 5 null @missing]',
    B: '/Annots[@text @proto]',
    text: widget('/FT/Tx/T(1)/V @long'),
    long: '<<>> stream a\rb',
    missing: 'null',
    ring: widget('/FT/Tx/T(b.c)/Parent @above'),
    above: '<</T(a)/Parent @ring>>',
    proto: widget('/FT/Tx/T(__proto__)/V(x)'),
  });
  const doc = await openPdf(file);
  const { fields, widgets } = await readForm(doc);
  expect(Array.from(fields.values(), ({ name, value }) => [name, value])).toEqual([
    ['1', 'a\nb'],
    ['a.b.c', ''],
    ['__proto__', 'x'],
  ]);
  expect(Array.from(widgets.values(), page => page.map(({ name }) => name))).toEqual([
    ['1', 'a.b.c'],
    ['1', '__proto__'],
  ]);
  expect(await countFields(doc)).toEqual({
    fieldCount: 3,
    fillableCount: 3,
    signatureFieldCount: 0,
    signatureCount: 0,
  });
});
