import { expect, test } from 'vitest';
import { handmade, widget } from '../../../../test/fixtures/handmade';
import { playDocuments } from '../../../../test/playDocuments';
import { formFields } from '../../../core/forms/file/formFields';
import { openPdf } from '../../../core/pdf/openPdf';
import { setAnswers } from '../../state/forms/formAnswers';
import { formAnswers, readForms } from '../../state/forms/forms';
import { replacePages } from './replacePages';

const field = (name: string, answer: string, more = '') =>
  widget(`/FT/Tx/T(${name})${answer && `/V(${answer})`}${more}`);
const sum = (factor: number) =>
  `/AA<</C<</S/JavaScript/JS(AFSimple_Calculate\\("SUM", [${Array(factor).fill('"prix"')}]\\);)>>>>`;

/** Its name stands on the first two pages, its price on the second, and its total on the third. */
const form = ({ nom = '', flags = '', prix = '', total = '', more = '', factor = 2 }) =>
  handmade('A B C', {
    nom1: field('nom', nom),
    nom2: field('nom', nom, flags),
    prix: field('prix', prix, more),
    total: field('total', total, sum(factor)),
    A: '/Annots[@nom1]',
    B: '/Annots[@nom2 @prix]',
    C: '/Annots[@total]',
    catalog: '/AcroForm<</Fields[@nom1 @nom2 @prix @total]/CO[@total]>>',
  });

async function play(...files: Uint8Array[]) {
  const played = playDocuments();
  const { app, open, select } = played;
  await open('/form.pdf', files[0] as Uint8Array);
  for (const bytes of files.slice(1)) {
    const { pages } = await app.doc.load([{ name: 'b.pdf', bytes }]);
    app.doc.update(present => [...present, ...pages]);
  }
  await readForms(app);
  async function replace(page: number, bytes: Uint8Array, range = '2') {
    select(page - 1);
    await replacePages(app, [{ name: 'corrected.pdf', bytes }], undefined, range);
    await readForms(app);
  }
  return { ...played, replace, answers: () => app.get(formAnswers) };
}

test('the corrected page of a form takes over its answers, and sums go on, also after undo and a save', async () => {
  const { app, replace, answers } = await play(form({ nom: 'Anna', prix: '3', total: '6' }));
  const before = { nom: 'Anna', prix: '4', total: '8' };
  setAnswers(app, { prix: '4' });
  await replace(2, form({ flags: '/Ff 0', more: '/MaxLen 9' }));
  expect(answers()).toEqual(before);
  app.doc.undo();
  expect(answers()).toEqual(before);
  app.doc.redo();
  setAnswers(app, { prix: '5', nom: 'Zoé' });
  const after = { nom: 'Zoé', prix: '5', total: '10' };
  expect(answers()).toEqual(after);

  const { bytes, failedFields } = await app.doc.build();
  expect(failedFields).toEqual([]);
  // Other readers may take only the first of several fields of one name.
  expect(formFields(await openPdf(bytes)).map(({ name }) => name)).toEqual(['nom', 'prix', 'total']);
  await app.doc.open([{ name: 'saved.pdf', bytes }]);
  await readForms(app);
  expect(answers()).toEqual(after);
  setAnswers(app, { prix: '6' });
  expect(answers()).toMatchObject({ total: '12' });
});

test('a returned form among others is corrected under its own names, again and again', async () => {
  const { app, replace, answers } = await play(
    form({ nom: 'Anna', prix: '3', total: '6' }),
    form({ nom: 'Zoé', prix: '5', total: '10' }),
  );
  const before = answers();
  await replace(5, form({ more: '/MaxLen 9' }));
  await replace(5, form({ more: '/MaxLen 8' }));
  expect(answers()).toEqual(before);
  setAnswers(app, { 'formulaire2.prix': '6' });
  expect(answers()).toEqual({ ...before, 'formulaire2.prix': '6', 'formulaire2.total': '12' });
});

const returned = { nom: 'Anna', prix: '3', total: '6' };

test.each([
  ['has a field too short for the answer', 2, form({ more: '/MaxLen 1' }), { prix: '', total: '0' }],
  ['requires a name', 2, form({ flags: '/Ff 2' }), { prix: '12', total: '24' }],
  ['has no room for a name that stays', 2, form({ flags: '/MaxLen 1' }), { 'formulaire2.nom': '' }],
  ['calculates otherwise', 3, form({ factor: 3 }), { prix: '12', total: '36' }],
  ['has been filled in', 2, form({ nom: 'Anna', prix: '5' }), { prix: '5', total: '10' }],
  ['is from somebody else', 2, form({ nom: 'Zoé', prix: '5' }), { total: '24', 'formulaire2.prix': '5' }],
])('the new page %s', async (_, page, bytes, after) => {
  const { app, replace, answers } = await play(form(returned));
  setAnswers(app, { prix: '12' });
  await replace(page, bytes, String(page));
  expect(answers()).toMatchObject({ nom: 'Anna', ...after });
});

test('a page with fields of the pages that stay is no corrected version', async () => {
  const { replace, answers } = await play(form(returned));
  await replace(3, form({}), '2');
  expect(answers()).toEqual({ nom: 'Anna', prix: '3', 'formulaire2.nom': '', 'formulaire2.prix': '' });
});
