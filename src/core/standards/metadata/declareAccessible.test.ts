import { expect, test } from 'vitest';
import { handmade, link } from '../../../../test/fixtures/handmade';
import { liberationSans } from '../../../../test/fixtures/liberationSans';
import { type1 } from '../../../../test/fixtures/type1';
import { readTagTree } from '../../accessibility/tags/readTagTree';
import { openPdf } from '../../pdf/openPdf';
import { PDFName, PDFString } from '../../pdf/pdflib';
import { latin1 } from '../../pdf/strings';
import { findBroken } from '../findBroken';
import { mendLists } from '../fonts/mending/mendLists';
import { descriptorOf, usedFonts } from '../fonts/usedFonts';
import { inspect } from '../inspection/inspection';
import { settleAsAccessible } from './declareAccessible';

test('what nobody sees of another program’s tags is set right with the declaration', async () => {
  const doc = await openPdf(
    handmade('A', {
      catalog: '/MarkInfo<</Marked true>>/StructTreeRoot @root',
      root: '<</Type/StructTreeRoot/K[<</S/Note/Pg @A/K 0>><</S/Note/Pg @A/K 1/ID(a)>><</S/Note/Pg @A/K 2/ID(a)>>]>>',
      Atext:
        '<<>> stream /Note<</MCID 0>>BDC 0 0 9 9 re f EMC /Note<</MCID 1>>BDC 0 0 9 9 re f EMC /Note<</MCID 2>>BDC 0 0 9 9 re f EMC',
      A: '/Annots[@web]/Tabs/R',
      web: link('/Contents(Mairie)'),
    }),
  );
  const broken = () => findBroken(inspect(doc), 'UA-1').flatMap(({ line }) => (/notes|tabs/.test(line) ? line : []));
  expect(broken()).toEqual(['notes', 'tabs']);
  await settleAsAccessible(doc);
  expect(broken()).toEqual([]);
});

/** Its letters are numbered as in its program, without a word on that. */
const composite = (entries = '') =>
  handmade('A', {
    Atext: '<<>> stream BT /F 40 Tf 20 100 Td <0024> Tj ET',
    font: '<</Type/Font/Subtype/Type0/BaseFont/Liberation/Encoding/Identity-H/DescendantFonts[@letters]>>',
    letters: `<</Type/Font/Subtype/CIDFontType2/BaseFont/Liberation/FontDescriptor @facts/DW 667${entries}
      /CIDSystemInfo<</Registry(Adobe)/Ordering(Identity)/Supplement 0>>>>`,
    facts: '<</Type/FontDescriptor/FontName/Liberation/Flags 4/FontFile2 @program>>',
    program: `<<>> stream ${latin1(liberationSans())}`,
  });

async function listingTwoLetters() {
  const doc = await openPdf(type1());
  for (const { font } of usedFonts(inspect(doc))) descriptorOf(font)?.set(PDFName.of('CharSet'), PDFString.of('/D/t'));
  return doc;
}

async function listingDrawnLetters() {
  const doc = await openPdf(composite('/CIDToGIDMap/Identity'));
  const seen = inspect(doc);
  for (const use of usedFonts(seen)) mendLists(use, seen);
  return doc;
}

test.each([
  ['the list of its letters names all of them', '7.21.4.2', listingTwoLetters],
  ['also those without an outline', '7.21.4.2', listingDrawnLetters],
  ['its letters have their numbers in its program', '7.21.3.2', () => openPdf(composite())],
])('what nobody sees of a font is set right with the declaration: %s', async (_, clause, open) => {
  const doc = await open();
  const broken = () => findBroken(inspect(doc), 'UA-1').flatMap(({ line, clause }) => (line === 'fonts' ? clause : []));
  expect(broken()).toEqual([clause]);
  await settleAsAccessible(doc);
  expect(broken()).toEqual([]);
});

test('what a file’s own tags leave out of its links and comments is read after their page', async () => {
  const doc = await openPdf(
    handmade('A B', {
      catalog: '/MarkInfo<</Marked true>>/Lang(fr)/ViewerPreferences<</DisplayDocTitle true>>/StructTreeRoot @root',
      root: '<</Type/StructTreeRoot/K @whole>>',
      whole: '<</S/Document/P @root/K[@first @linked @second]>>',
      first: '<</S/P/P @whole/Pg @A/K 0>>',
      linked: '<</S/Link/P @whole/Pg @A/K<</Type/OBJR/Obj @web>>>>',
      second: '<</S/P/P @whole/Pg @B/K 0>>',
      Atext: '<<>> stream /P<</MCID 0>>BDC 0 0 9 9 re f EMC',
      Btext: '<<>> stream /P<</MCID 0>>BDC 0 0 9 9 re f EMC',
      A: '/Annots[@web @note @remark @window]',
      web: link('/Contents(Mairie)/StructParent 0'),
      note: link('/Dest[@B/Fit]'),
      remark: '<</Type/Annot/Subtype/Text/Rect[9 9 20 20]/Contents(À voir)/Popup @window>>',
      window: '<</Type/Annot/Subtype/Popup/Rect[20 20 90 90]/Parent @remark>>',
    }),
  );
  await settleAsAccessible(doc);
  const tree = readTagTree(doc).kids?.[0]?.kids ?? [];
  expect(tree.map(({ role, alt = '' }) => role + alt)).toEqual([
    'P',
    'Link',
    'LinkLien vers la page 2',
    'AnnotÀ voir',
    'P',
  ]);
  expect(findBroken(inspect(doc), 'UA-1').map(({ line }) => line)).toEqual(['title']);
});
