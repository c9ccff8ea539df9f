import { expect, test } from 'vitest';
import { handmade } from '../../../test/fixtures/handmade';
import { openPdf } from '../pdf/openPdf';
import type { OcrWord } from '../text/ocrWord';
import { findInPage, findPatternsInPage } from './findInPage';
import { mergedItems } from './mergedItems';

/** `G` tells all letters but « J » and « L », and no « 4 ». */
const merged = async (shown: string, words: readonly OcrWord[] = []) => {
  const bytes = handmade('A', {
    resources: '<</Font<</F @font/G @partly>>>>',
    partly: '<</Type/Font/Subtype/Type1/BaseFont/Helvetica/ToUnicode @map>>',
    map: '<<>> stream 1 begincodespacerange <00> <ff> endcodespacerange 3 beginbfchar <34> <e000> <4a> <e001> <4c> <e002> endbfchar',
    Atext: `<<>> stream BT 20 100 Td ${shown} ET`,
  });
  const [page] = (await openPdf(bytes)).getPages();
  return page && mergedItems(page, words);
};

const at = (text: string, x1: number, x2: number): OcrWord => ({ text, rect: [x1, 99, x2, 108] });
const phone = '/G 10 Tf (Tel 06 12 34 56 78 ou) Tj';

test.each([
  [
    'a name in another font',
    '/F 10 Tf (Madame ) Tj /G 10 Tf (Li) Tj /F 10 Tf ( est) Tj',
    [at('Li', 61, 68)],
    'Madame Li',
  ],
  ['a number without one of its digits', phone, [at('34', 66, 77)], '06 12 34 56 78'],
  [
    'what a file keeps of an earlier recognition',
    '/F 10 Tf (Madame ) Tj /G 10 Tf (Li) Tj 3 Tr /F 10 Tf 40.6 0 Td (Li) Tj',
    [],
    'Madame Li',
  ],
])('a phrase is found of which a part was recognised: %s', async (_, shown, words, phrase) => {
  const page = await merged(shown, words);
  const found = findInPage(page?.items ?? [], phrase);
  expect(found.map(({ excerpt }) => excerpt.match)).toEqual([phrase]);
  expect(findInPage(page?.items ?? [], phrase.slice(-2))).toHaveLength(1);
  expect(page?.hasGaps).toBe(false);
});

test('a number that was recognised in part is told whole', async () => {
  const page = await merged(phone, [at('34', 66, 77)]);
  expect(findPatternsInPage(page?.items ?? [], ['phone']).map(({ excerpt }) => excerpt.match)).toEqual([
    '06 12 34 56 78',
  ]);
});

test('a word that nobody has recognised is told of', async () => {
  const shown = '/G 10 Tf (Li Jean) Tj';
  expect((await merged(shown, [at('Jean', 30, 51)]))?.hasGaps).toBe(true);
  expect(await merged(shown)).toBeNull();
});
