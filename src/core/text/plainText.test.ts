import { expect, test } from 'vitest';
import { handmade } from '../../../test/fixtures/handmade';
import { evenFont, pageWith, stream } from '../../../test/fixtures/textPages';
import { openPdf } from '../pdf/openPdf';
import { plainLines } from './plainText';

/** A page that shows these letters one after the other from the left, each by a code of its own. */
async function linesOf(...shown: string[]) {
  const letters = [...new Set(shown.join(''))];
  const hex = (value: number, digits: number) => value.toString(16).padStart(digits, '0');
  const codes = letters.map((letter, at) => `<${hex(at + 1, 2)}> <${hex(letter.charCodeAt(0), 4)}>`);
  const show = (text: string, mode: number) =>
    `${mode} Tr 0 -20 Td <${Array.from(text, letter => hex(letters.indexOf(letter) + 1, 2)).join('')}> Tj`;
  const file = handmade('A', {
    font: '<</Type/Font/Subtype/Type1/BaseFont/Helvetica/ToUnicode @map>>',
    map: `<<>> stream 1 begincodespacerange <00> <ff> endcodespacerange ${codes.length} beginbfchar ${codes.join(' ')} endbfchar`,
    Atext: `<<>> stream BT /F 12 Tf 20 180 Td ${shown.map((text, rank) => show(text, rank ? 3 : 0)).join(' ')} ET`,
  });
  return plainLines((await openPdf(file)).getPage(0));
}

test.each([
  ['Loi 12', 'Loi 12'],
  ['.2024 םולש םלוע', 'עולם שלום 2024.'],
  ['ﻢﻠﻋ ﻻ', 'لا علم'],
  ['Voir םלוע םולש ici même', 'Voir שלום עולם ici même'],
])('%j is read as %j', async (shown, read) => {
  expect(await linesOf(shown)).toEqual([read]);
});

test('a vowel that is drawn above its letter parts no line', () => {
  const map = `1 begincodespacerange <00> <ff> endcodespacerange 1 beginbfrange <41> <5a> <05d0> endbfrange
    1 beginbfchar <7a> <05b8> endbfchar`;
  const F = evenFont({
    ToUnicode: stream(map),
    Widths: Array.from({ length: 256 }, (_, code) => (code === 0x7a ? 0 : 500)),
  });
  const page = pageWith('BT /F 10 Tf 100 700 Td (z) Tj 0 -4 Td (BA) Tj 10 4 Td (z) Tj 0 -4 Td (DC) Tj ET', {
    Font: { F },
  });
  expect(plainLines(page)).toEqual(['גדָאבָ']);
  const after = pageWith('BT /F 10 Tf 100 700 Td (BA) Tj 8 4 Td (z) Tj ET', { Font: { F } });
  expect(plainLines(after)).toEqual(['אָב']);
});

test('what recognition has written unseen is there too', async () => {
  expect(await linesOf('Vu', 'Lu')).toEqual(['Vu', 'Lu']);
});
