import { expect, test } from 'vitest';
import { handmade } from '../../../../test/fixtures/handmade';
import { openPdf } from '../../pdf/openPdf';
import { readForm } from '../file/readForm';
import { isCutOff } from './isCutOff';

const NAME = 'Marie-Antoinette de Villeneuve-Lavergne';
const BOX = '/Rect[0 0 100 30]/DA(/Helv 12 Tf)';

test.each([
  ['a short name', BOX, 'Marie', false],
  ['a long one', BOX, NAME, true],
  ['in several lines', `${BOX}/Ff 4096`, NAME.slice(0, 25), false],
  ['in too many', `${BOX}/Ff 4096`, NAME, true],
  ['in letters that fit', BOX.replace('12', '0'), NAME, false],
  ['up a turned field', `/Rect[0 0 20 300]/DA(/Helv 12 Tf)/MK<</R 90>>`, NAME, false],
  ['in a hidden field', `${BOX}/F 2`, NAME, false],
  ['as a choice that is shown in a word', `${BOX}/Ff 131072/Opt[[(${NAME})(Marie)]]`, NAME, false],
  [
    'as an amount with its sign',
    `${BOX}/AA<</F<</S/JavaScript/JS(AFNumber_Format\\(2,2,0,0," francs suisses",false\\))>>>>`,
    '1250',
    true,
  ],
])('%s', async (_, entries, answer, expected) => {
  const file = handmade('A', {
    field: `<</Type/Annot/Subtype/Widget/FT/${entries.includes('/Opt') ? 'Ch' : 'Tx'}/T(nom)${entries}>>`,
    A: '/Annots[@field]',
    catalog: '/AcroForm<</Fields[@field]>>',
  });
  const [widget] = (await readForm(await openPdf(file))).widgets.get(0) ?? [];
  expect(widget && isCutOff(widget, answer)).toBe(expected);
});
