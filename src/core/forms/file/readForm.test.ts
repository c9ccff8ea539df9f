import { expect, test } from 'vitest';
import { handmade, widget } from '../../../../test/fixtures/handmade';
import { openPdf } from '../../pdf/openPdf';
import { readForm } from './readForm';

const states = (...names: string[]) => `/AP<</N<<${names.map(name => `/${name} @look`).join('')}/Off @look>>>>`;

async function read(objects: Record<string, string>) {
  const form = await readForm(await openPdf(handmade('A', { look: '<</BBox[0 0 9 9]>> stream ', ...objects })));
  return { ...form, page: form.widgets.get(0) ?? [] };
}

test('the fields of a page, with their formats and sums', async () => {
  const script = (text: string) => `<</S/JavaScript/JS(${text.replace(/[()]/g, '\\$&')})>>`;
  const { page, fields, calculations } = await read({
    catalog: '/AcroForm<</Fields[@group @hidden]/DA(/Helv 0 Tf 0 g)/CO[@sum]>>',
    A: '/Annots[@sum @list @button @nameless]',
    group: '<</T(devis)/Kids[@sum @list]>>',
    sum: widget(
      `/Parent @group/FT/Tx/T(sum)/V(12)/Q 2/Ff 4098/MaxLen 8/TU(Total)/DA(/F1 9 Tf 1 0 0 rg)/MK<</R 90>>/AA<</F${script('AFNumber_Format(0, 1, 0, 0, "", true);')}/C${script('AFSimple_Calculate("SUM", new Array("a", "b"));')}>>`,
    ),
    list: widget('/Parent @group/FT/Ch/T(list)/Ff 131072/Opt[[(1)(Oui)][(2)(Non)]]/V(Non)'),
    button: widget('/FT/Btn/T(button)/Ff 65536'),
    nameless: widget('/FT/Tx'),
    hidden: '<</FT/Tx/T(taux)/V(20)>>',
  });
  expect(page).toMatchObject([
    {
      ...{ id: expect.stringMatching(/^\d+R$/), name: 'devis.sum', type: 'text', kind: 'text', value: '12' },
      ...{ align: 'right', multiline: true, required: true, maxLen: 8, tooltip: 'Total', turn: 90 },
      ...{ inputFormat: { kind: 'number' }, style: { size: 9, color: [1, 0, 0] } },
    },
    { name: 'devis.list', combo: true, value: '2', options: [{ label: 'Oui' }, { value: '2', label: 'Non' }] },
    { name: 'button', type: 'button', style: { size: 0 } },
  ]);
  expect([fields.get('taux')?.value, calculations.order]).toEqual(['20', ['devis.sum']]);
  expect(calculations.fields).toMatchObject([{ name: 'devis.sum', calculation: { kind: 'sum', fields: ['a', 'b'] } }]);
});

test.each([
  ['a box alone', [states('Oui')], '/V/Oui', 'checkbox', true, ['Oui']],
  ['two boxes of one name', [states('Oui'), states('Non')], '/V/Non', 'radio', 'Non', ['Oui', 'Non']],
  ['numbers that stand for words', [states('0'), states('1')], '/V/1/Opt[(Mme)(M.)]', 'radio', 'M.', ['Mme', 'M.']],
  ['one word for two boxes', [states('0'), states('1')], '/V/1/Opt[(M.)(M.)]', 'radio', '1', ['0', '1']],
  ['none of them', [states('Oui'), states('Non')], '/V/Off', 'radio', '', ['Oui', 'Non']],
])('the answer of %s', async (_, looks, entries, kind, value, exportValues) => {
  const names = looks.map((_, index) => `box${index}`);
  const { page } = await read({
    catalog: '/AcroForm<</Fields[@field]>>',
    A: `/Annots[@${names.join(' @')}]`,
    field: `<</FT/Btn/T(x)${entries}/Kids[@${names.join(' @')}]>>`,
    ...Object.fromEntries(looks.map((look, index) => [`box${index}`, widget(`/Parent @field${look}`)])),
  });
  expect(page.map(({ exportValue }) => exportValue)).toEqual(exportValues);
  expect(page[0]).toMatchObject({ kind, value });
});
