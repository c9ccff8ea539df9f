import { expect, test } from 'vitest';
import { handmade } from '../../../test/fixtures/handmade';
import { openPdf } from '../pdf/openPdf';
import { withTables } from '../pdfFonts/sfnt';
import { unreadableWords } from './unreadableWords';

/** Nothing tells the letters of its glyphs. */
const glyphs = (entries: string) =>
  `<</Type/Font/Subtype/Type0/Encoding/Identity-H/DescendantFonts[<</Type/Font/Subtype/CIDFontType2
    /BaseFont/AAAAAA+Serif/DW 500/W[]/FontDescriptor<</FontName/AAAAAA+Serif/FontFile2 @program>>>>]${entries}>>`;
/** All glyphs have an outline but the fourth. */
const program = Buffer.from(
  withTables(new Uint8Array(), {
    head: new Uint8Array(54),
    loca: Uint8Array.from({ length: 80 }, (_, at) => (at % 2 ? (at > 7 ? at - 2 : at) : 0)),
  }),
).toString('latin1');

/** Its codes only count its glyphs. */
const counted = (entries = '') =>
  `<</Type/Font/Subtype/TrueType/BaseFont/AAAAAA+Serif/FirstChar 0/LastChar 40/Widths[${'500 '.repeat(41)}]
    /FontDescriptor<</FontName/AAAAAA+Serif/FontFile2 @program>>${entries}>>`;

const found = async (shown: string) => {
  const bytes = handmade('A', {
    resources: '<</Font<</F @font/G @glyphs/S @signs/N @counted/P @partly>>>>',
    program: `<<>> stream ${program}`,
    glyphs: glyphs('/BaseFont/AAAAAA+Serif'),
    signs: glyphs('/BaseFont/Wingdings-Regular'),
    counted: counted(),
    partly: counted('/ToUnicode @map'),
    map: '<<>> stream 1 begincodespacerange <00> <FF> endcodespacerange 1 beginbfrange <20> <22> <0041> endbfrange',
    Atext: `<<>> stream BT 20 150 Td ${shown} ET`,
  });
  const [page] = (await openPdf(bytes)).getPages();
  return page && unreadableWords(page).map(({ rect, isHidden }) => [...rect.map(Math.round), isHidden]);
};

test.each([
  [
    'a body below its heading',
    '/F 10 Tf (Avis) Tj /G 10 Tf 0 -20 Td <0005000600070005> Tj',
    [[20, 128, 40, 139, false]],
  ],
  ['a name in a line that can be read', '/F 10 Tf (A) Tj /G 10 Tf 30 0 Td <00050006> Tj', [[50, 148, 60, 159, false]]],
  [
    'a single letter of a font that writes words',
    '/G 10 Tf <00050006> Tj 0 -20 Td <0007> Tj',
    [
      [20, 148, 30, 159, false],
      [20, 128, 25, 139, false],
    ],
  ],
  ['a font whose codes count its glyphs', '/N 10 Tf (\\001\\002 !"#) Tj', [[20, 148, 50, 159, false]]],
  ['its space, which draws nothing', '/N 10 Tf (\\001\\002) Tj 0 -20 Td (\\003) Tj', [[20, 148, 30, 159, false]]],
  ['a word of which a list lacks letters', '/P 10 Tf (!"#$) Tj 0 -20 Td (!" !) Tj', [[20, 148, 40, 159, false]]],
  ['a name beside the page', '/G 10 Tf 400 0 Td <00050006> Tj', [[420, 148, 430, 159, true]]],
  ['bullets', '/G 10 Tf <0005> Tj 0 -20 Td <0005> Tj /F 10 Tf 30 0 Td (Avis) Tj', []],
  ['signs', '/S 10 Tf <00050006> Tj', []],
  ['a line to write on', '/G 10 Tf <00050005000500050005> Tj', []],
  ['spaces', '/G 10 Tf <0003> Tj 0 -20 Td <00030003> Tj', []],
  ['words that were recognised', '/G 10 Tf <0005000600070005> Tj 3 Tr /F 10 Tf 0 0 Td (Avis) Tj', []],
])('where the words of a page can’t be read: %s', async (_, shown, expected) => {
  expect(await found(shown)).toEqual(expected);
});
