import { expect, test } from 'vitest';
import { scripts } from '../../../test/fixtures/formFields';
import { handmade, widget } from '../../../test/fixtures/handmade';
import { openPdf } from '../pdf/openPdf';
import { joinForms } from './documentForm';
import { readForm } from './file/readForm';

test('of two files, the first says whether a field is calculated', async () => {
  const formWith = async (script: string) => {
    const total = widget(`/FT/Tx/T(total)${scripts({ C: script })}`);
    return readForm(
      await openPdf(handmade('A', { catalog: '/AcroForm<</Fields[@total]>>', A: '/Annots[@total]', total })),
    );
  };
  const forms = await Promise.all(['', 'event.value = 1', 'run()'].map(formWith));
  const joined = (...order: number[]) => {
    const placed = order.flatMap(at => forms[at] ?? []).map(form => ({ form, pages: new Set([0]) }));
    const { calculated, unknown } = joinForms(placed);
    return [calculated.length, unknown.length];
  };
  expect([joined(0, 1, 2), joined(1, 2), joined(2, 1)]).toEqual([
    [0, 0],
    [1, 0],
    [0, 1],
  ]);
});

const formOf = async (value: string) =>
  readForm(
    await openPdf(
      handmade('A B', {
        catalog: '/AcroForm<</Fields[@name @both @unseen]/CO[@both]>>',
        A: '/Annots[@name @first]',
        B: '/Annots[@second]',
        name: widget(`/FT/Tx/T(nom)/V(${value})`),
        both: `<</FT/Tx/T(total)/V(${value})/Kids[@first @second]>>`,
        first: widget('/Parent @both'),
        second: widget('/Parent @both'),
        unseen: '<</FT/Tx/T(taux)/V(20)>>',
      }),
    ),
  );

test.each([
  ['the whole file', [[0, 1]], { nom: 'a', total: 'a', taux: '20' }],
  ['its second page', [[1]], { total: 'a', taux: '20' }],
  ['no page of it', [[]], { taux: '20' }],
  ['the second pages of two files', [[1], [1]], { total: 'a', taux: '20' }],
  ['two files of which the second is whole', [[1], [0, 1]], { total: 'a', taux: '20', nom: 'b' }],
])('the fields of %s', async (_, pages, values) => {
  const forms = await Promise.all(['a', 'b'].slice(0, pages.length).map(formOf));
  const form = joinForms(forms.map((form, at) => ({ form, pages: new Set(pages[at]) })));
  expect([form.values, [...form.fields.keys()]]).toEqual([values, Object.keys(values)]);
});
