import { afterAll, expect, test } from 'vitest';
import { opened } from '../../../../test/built';
import { cantarell, dejaVuSans } from '../../../../test/fixtures/fonts';
import { handmade } from '../../../../test/fixtures/handmade';
import { type1 } from '../../../../test/fixtures/type1';
import { type Picture, pdfReaders, strayInk } from '../../../../test/pdfReaders';
import type { AddedText } from '../../addedObjects/addedObject';
import type { Rect } from '../../geometry/geometry';
import { setEntry } from '../../pdf/objects';
import { openPdf } from '../../pdf/openPdf';
import { PDFDocument, type PDFFont } from '../../pdf/pdflib';
import { savePdf } from '../../pdf/savePdf';
import { latin1 } from '../../pdf/strings';
import { embedSystemFont, setFontSource } from '../../systemFonts/systemFonts';
import { DEFAULT_TEXT_STYLE } from '../../textStyle/textStyle';

afterAll(() => setFontSource(null));

const ZONE: Rect = [10, 40, 290, 80];

/** Its codes are numbered as they first come. */
async function composite(bytes: Uint8Array) {
  setFontSource(async () => ({ bytes, subset: true }));
  const doc = await PDFDocument.create();
  const font = (await embedSystemFont(doc, 'A', false, false)) as PDFFont;
  const page = doc.addPage([300, 200]);
  page.drawText('été', { font, size: 30, x: 20, y: 150 });
  page.drawText('DUPONT', { font, size: 30, x: 20, y: 50 });
  return doc.save();
}

const simple = () =>
  handmade('A1', {
    A1text: '<<>> stream BT /F 30 Tf 20 150 Td (\\351t\\351) Tj 0 -100 Td (DUPONT) Tj ET',
    font: `<</Type/Font/Subtype/TrueType/BaseFont/AAAAAA+DejaVuSans/Encoding/WinAnsiEncoding/FontDescriptor @facts
      /FirstChar 0/LastChar 255/Widths[${'700 '.repeat(256)}]>>`,
    facts: '<</Type/FontDescriptor/FontName/AAAAAA+DejaVuSans/Flags 32/FontFile2 @program>>',
    program: `<<>> stream ${latin1(dejaVuSans())}`,
  });

const drawings = () =>
  handmade('A1', {
    A1text: '<<>> stream BT /F 30 Tf 20 150 Td (\\1\\2\\1) Tj 0 -100 Td (\\3\\3\\3\\3) Tj ET',
    font: `<</Type/Font/Subtype/Type3/FontBBox[0 0 1000 1000]/FontMatrix[.001 0 0 .001 0 0]/FirstChar 1/LastChar 3
      /Widths[700 700 700]/Encoding<</Differences[1/eacute/t/DUPONT]>>/CharProcs<</eacute @box/t @box/DUPONT @name>>>>`,
    box: '<<>> stream 700 0 d0 100 0 400 400 re f',
    name: '<<>> stream 700 0 d0 100 0 500 500 re f',
  });

/** There, a reader may draw a box for letters that it misses. */
const besideFirstLetter = ({ greys, width }: Picture) => greys.filter((_, at) => at % width > 100);

test.each([
  ['numbered letters', () => composite(dejaVuSans())],
  ['numbered letters in compact form', () => composite(cantarell())],
  ['letters by their places in an encoding', simple],
  ['letters by their names', type1],
  ['letters that are drawings', drawings],
])('a font forgets the letters that only redacted text had: %s', async (_, file) => {
  const { doc, page, save } = await opened(await file());
  const before = await save();
  const built = await save([page(0, { redactions: [ZONE], redactionLooks: [{ fill: [1, 1, 1] }] })]);
  expect(built.pages()).toEqual(['été']);
  const left = built.picture(1);
  expect(strayInk(left, before.picture(1))).toBe(0);

  // Whoever knows how the page was written gets nothing back.
  const attacked = await openPdf(built.bytes);
  const contents = doc.getPage(0).node.Contents();
  setEntry(
    attacked.getPage(0).node,
    'Contents',
    contents && attacked.context.register(contents.clone(attacked.context)),
  );
  const shown = pdfReaders(await savePdf(attacked)).picture(1);
  expect(Buffer.compare(besideFirstLetter(shown), besideFirstLetter(left))).toBe(0);
});

test('text typed in the editor keeps the letters that it shares with redacted text, and no others come back', async () => {
  setFontSource(async () => ({ bytes: dejaVuSans(), subset: true }));
  const { page, save } = await opened(handmade('A1', {}));
  const typed = (text: string, rect: Rect): AddedText => {
    const style = { ...DEFAULT_TEXT_STYLE, family: 'DejaVu Sans', size: 10 };
    return { id: text, kind: 'text', text, style, rect, rotation: 0 };
  };
  const save29 = (beside: string) =>
    save([
      page(0, { objects: [typed('29Ω', [20, 45, 90, 60]), typed(beside, [20, 90, 90, 110])], redactions: [ZONE] }),
    ]);
  // Letters that no text had before have the font written once more.
  for (const beside of ['92', '92 lots']) {
    const { everything, pages } = await save29(beside);
    expect(pages()).toEqual([expect.stringContaining(beside)]);
    expect(everything()).not.toMatch(/03a9/i);
  }
});
