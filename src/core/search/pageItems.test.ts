import { expect, test } from 'vitest';
import { handmade } from '../../../test/fixtures/handmade';
import { openPdf } from '../pdf/openPdf';
import { pageItems } from './pageItems';

test('a Thai word is whole though its font parts it by a space', async () => {
  const bytes = handmade('A', {
    font: '<</Type/Font/Subtype/Type1/BaseFont/Helvetica/ToUnicode @thai>>',
    thai: '<<>> stream begincodespacerange <00> <ff> endcodespacerange beginbfchar <41> <0e04> <42> <0e33> <20> <0020> endbfchar',
    Atext: '<<>> stream BT /F 9 Tf 20 100 Td (A BA A) Tj ET',
  });
  const [page] = (await openPdf(bytes)).getPages();
  expect(page && pageItems(page)?.items.map(({ str }) => str)).toEqual(['คำค ค']);
});

test('a page is left to the engine where numbers of glyphs are all that tells of a font', async () => {
  const bytes = handmade('A', {
    font: '<</Type/Font/Subtype/Type0/BaseFont/Impact/Encoding/Identity-H/DescendantFonts[@glyphs]>>',
    glyphs: '<</Type/Font/Subtype/CIDFontType2/BaseFont/Impact/CIDSystemInfo<</Registry(Adobe)/Ordering(Identity)>>>>',
    Atext: '<<>> stream BT /F 9 Tf 20 100 Td <001a> Tj ET',
  });
  const [page] = (await openPdf(bytes)).getPages();
  expect(page && pageItems(page)).toBeNull();
});

test.each([
  ['/F 10 Tf (Le 06 12 34 56 78) Tj /F 6 Tf 4 Ts (12) Tj 0 Ts /F 10 Tf ( ou) Tj', 'Le 06 12 34 56 78¹² ou'],
  ['/F 6 Tf 0 4 Td (3) Tj /F 10 Tf 4 -4 Td (1 200 euros) Tj', '³1 200 euros'],
  ['/F 12 Tf 7 Ts (3) Tj /F 14 Tf 0 Ts (1 500 euros) Tj', '³1 500 euros'],
  ['/F 16 Tf (Appel ) Tj /F 9 Tf 3 Ts (06 12 ) Tj (34 56 78) Tj', 'Appel 06 12 34 56 78'],
])('the number of a note is told from other numbers: %s', async (shown, expected) => {
  const [page] = (await openPdf(handmade('A', { Atext: `<<>> stream BT 20 100 Td ${shown} ET` }))).getPages();
  expect(page && pageItems(page)?.items.map(({ str }) => str)).toEqual([expected]);
});

test.each([
  ['(L) -150 (E) -170 (F) -130 (E) -160 (B) -120 (V) -140 (R) -155 (E) -430 (et)', 'LEFEBVRE et'],
  ['(Le) -230 (maire) -250 (du) -230 (lieu)', 'Le maire du lieu'],
  ['(1) -200 (2) -200 (3)', '1 2 3'],
  ['(V) -120 (A) -140 (T) -250 (E) -250 (L)', 'VATEL'],
  ['(V) -870 (A) -890 (T) -1000 (E) -1000 (L) -1000 ( ) -1000 (A)', 'VATEL A'],
  ['(k) -250 (=) -250 (i) -250 (+) -250 (i)', 'k = i + i'],
  ['(5) -250 (h) 0 ( )', '5 h '],
  ['(A)] TJ 10 0 Td [(V)] TJ 10 0 Td [(I)] TJ 6 0 Td [(S) ', 'AVIS'],
])('a gap counts as a space where it is wider than those between the letters: %s', async (shown, expected) => {
  const bytes = handmade('A', { Atext: `<<>> stream BT /F 10 Tf 20 100 Td [${shown}] TJ ET` });
  const [page] = (await openPdf(bytes)).getPages();
  expect(page && pageItems(page)?.items.map(({ str }) => str)).toEqual([expected]);
});

test('a space that takes no room, such as where a word may be broken, parts nothing', async () => {
  const bytes = handmade('A', { Atext: '<<>> stream BT /F 10 Tf 20 100 Td [(Mam ) 278 (mouth )] TJ (blanc) Tj ET' });
  const [page] = (await openPdf(bytes)).getPages();
  expect(page && pageItems(page)?.items.map(({ str }) => str)).toEqual(['Mammouth blanc']);
});
