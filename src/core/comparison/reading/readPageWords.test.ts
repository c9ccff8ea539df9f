import { expect, test } from 'vitest';
import { handmade } from '../../../../test/fixtures/handmade';
import { openPdf } from '../../pdf/openPdf';
import type { PDFPage } from '../../pdf/pdflib';
import { readPageWords } from './readPageWords';
import { createVocabulary } from './vocabulary';

test('the mark of a note is no part of the word that it follows', async () => {
  const pdf = handmade('A', {
    font: '<</Type/Font/Subtype/Type1/BaseFont/Helvetica/Encoding/WinAnsiEncoding>>',
    resources: '<</Font<</F @font>>>>',
    Atext: '<<>> stream BT /F 12 Tf 20 100 Td (un fait) Tj /F 7 Tf 4 Ts (12) Tj /F 12 Tf 0 Ts (, lot B2) Tj ET',
  });
  const vocabulary = createVocabulary();
  const { texts } = readPageWords((await openPdf(pdf)).getPages()[0] as PDFPage, vocabulary);
  expect(Array.from(texts, vocabulary.textOf)).toEqual(['un', 'fait', '12,', 'lot', 'B2']);
});

test('the raised mark before a note stands in its first line', async () => {
  const pdf = handmade('A', {
    font: '<</Type/Font/Subtype/Type1/BaseFont/Helvetica/Encoding/WinAnsiEncoding>>',
    resources: '<</Font<</F @font>>>>',
    Atext: '<<>> stream BT /F 5 Tf 20 103.5 Td (1) Tj /F 9 Tf 2.8 -3.5 Td (Voir la loi) Tj ET',
  });
  const { lines } = readPageWords((await openPdf(pdf)).getPages()[0] as PDFPage, createVocabulary());
  expect(lines).toHaveLength(1);
});

test('a bullet in a font of signs is the same as in any other font', async () => {
  const pdf = handmade('A', {
    resources: '<</Font<</F @font/G @signs>>>>',
    signs: '<</Type/Font/Subtype/TrueType/BaseFont/ABCDEF+Signes/ToUnicode @map>>',
    map: '<<>> stream begincodespacerange <00> <ff> endcodespacerange 1 beginbfchar <42> <f0b7> endbfchar',
    Atext: '<<>> stream BT /G 12 Tf 20 100 Td (B) Tj /F 12 Tf 20 0 Td (point) Tj ET',
  });
  const vocabulary = createVocabulary();
  const { texts } = readPageWords((await openPdf(pdf)).getPages()[0] as PDFPage, vocabulary);
  expect(Array.from(texts, vocabulary.textOf)).toEqual(['•', 'point']);
});
