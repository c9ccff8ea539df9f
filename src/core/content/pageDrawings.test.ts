import { expect, test } from 'vitest';
import { handmade } from '../../../test/fixtures/handmade';
import { pdfReaders } from '../../../test/pdfReaders';
import { IDENTITY } from '../geometry/geometry';
import { openPdf } from '../pdf/openPdf';
import { savePdf } from '../pdf/savePdf';
import { pageFrame } from '../printing/pageFrame';
import type { Face } from '../printing/sheet';
import { writeFaces } from '../printing/writeFaces';

/** These pages of a file, one over the other on a sheet. */
async function drawn(file: Uint8Array, ...ranks: number[]) {
  const doc = await openPdf(file);
  const pages = ranks.map(rank => pageFrame(doc.getPage(rank)));
  const face: Face = {
    width: 300,
    height: 200,
    pages: [],
    draw: sheet => pages.forEach(page => void sheet.paint(page, IDENTITY)),
  };
  return pdfReaders(await savePdf(await writeFaces(doc, [face])));
}

test('what a page leaves open touches nothing that is drawn after it', async () => {
  const file = handmade('a b', {
    atext: '<<>> stream q q 3 0 0 3 0 0 cm 0 0 5 5 re W n 0.9 g 9 Tr /F 5 Tf /OC /None BDC BT',
  });
  const [both, alone] = [await drawn(file, 0, 1), await drawn(file, 1)];
  expect(both.picture(1)).toEqual(alone.picture(1));
  expect(alone.pages()).toEqual(['b']);
});

test.each([
  ['/Contents 5', ''],
  ['/Contents @nothing', ''],
  ['/Contents[null 7 @atext @nothing @btext]', 'b\na'],
  ['/Resources 5', 'a'],
  ['/Contents @atext/Group<</S/Transparency/I true>>/UserUnit 4', 'a'],
])('a page with %s is drawn all the same', async (entries, text) => {
  const readers = await drawn(handmade('a b', { a: entries, nothing: 'null' }), 0);
  expect(readers.pages()).toEqual([text]);
  expect(readers.everything()).not.toMatch(/\/Group|\/UserUnit/);
});

test('a drawing brings nothing of the rest of the document', async () => {
  const file = handmade('a b', {
    catalog: '/Secret(Dupont)',
    resources: '<</Font<</F @font>>/XObject<</X @form>>>>',
    form: '<</Type/XObject/Subtype/Form/BBox[0 0 9 9]/PieceInfo<</Mine @data>>/Page @b/Root @catalog>> stream 0 0 9 9 re f',
    data: '<</Name(Durand)/Page @b>>',
  });
  const everything = (await drawn(file, 0)).everything();
  expect(everything).toContain('(a)');
  expect(everything).not.toMatch(/Dupont|Durand|\(b\)/);
});

test('a page that restores more than it saved disturbs neither itself nor its sheet', async () => {
  const text = '0.5 0 0 0.5 50 50 cm Q q Q Q BT /F 20 Tf 20 150 Td (q Q) Tj ET 0 0 9 9 re f';
  const readers = await drawn(handmade('a', { atext: `<<>> stream ${text}` }), 0);
  expect(readers.everything()).toContain(text.replace('cm Q q Q Q', 'cm   q Q  '));
});

test('images and glyphs may have the names of entries that are not seen', async () => {
  const form = (entries: string) => `<</Type/XObject/Subtype/Form/BBox[0 0 300 200]${entries}>> stream 0 0 99 99 re f`;
  const file = handmade('a', {
    resources: '<</XObject @forms>>',
    forms: '<</AF @black>>',
    black: form(''),
    atext: '<<>> stream /AF Do',
  });
  expect((await drawn(file, 0)).picture(1)).toEqual((await drawn(handmade('a', { atext: form('') }), 0)).picture(1));
});

test('pages that share their resources go on doing so', async () => {
  const resources = (await drawn(handmade('a b'), 0, 1)).everything().match(/\/Resources \d+ 0 R/g);
  expect(resources).toHaveLength(2);
  expect(new Set(resources).size).toBe(1);
});
