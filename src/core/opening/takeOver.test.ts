import { expect, test } from 'vitest';
import { opened } from '../../../test/built';
import { handmade, widget } from '../../../test/fixtures/handmade';
import { pdfReaders } from '../../../test/pdfReaders';
import { DEFAULT_HEADER_FOOTER } from '../decorations/headerFooter';
import { DEFAULT_WATERMARK } from '../decorations/watermark';
import { createBinaries } from '../document/binaries';
import { EMPTY_EXTRAS } from '../document/extras';
import { openPdf } from '../pdf/openPdf';
import { hexText } from '../pdf/textString';
import { catalogueDataOf } from './catalogueData';
import { takeOverPage } from './takeOverPage';

const json = (value: unknown) => `${hexText(JSON.stringify(value))}`;
const note = (data: unknown, entries = '') => `<</Subtype/Text/Rect[0 0 9 9]/OPdfData${json(data)}${entries}>>`;
const COMMENT = { id: 'c', kind: 'note', at: [0, 9] };
const OBJECT = { id: 'o', kind: 'shape' };

const SAVED_BY_THE_EDITOR = handmade('A1 A2', {
  catalog: `/OPdfDoc${json({ watermark: DEFAULT_WATERMARK })}/OPdfReview${json({ folder: 'R:\\', id: 'r' })}
    /OCProperties<</OCGs[@own]/D<<>>>>/AcroForm<</Fields[@text @signed @unsigned]>>
    /StructTreeRoot<</OPdfAutoTag true/K<</S/Document/K[<</S/Figure/Pg @A2/Alt(logo)>><</S/Figure/Pg @A2/OPdfZone(z1)>>]>>>>`,
  A1: '/Annots[@comment @reply 7 @text @signed @unsigned]',
  A2: '/Annots[@comment2]/Resources<</XObject<</Over @over>>/Properties<</OC @own>>>>',
  comment: note(COMMENT),
  reply: note({ reply: 'c' }, '/IRT @comment'),
  comment2: note({ ...COMMENT, id: 'e' }),
  over: `<</Subtype/Form/BBox[0 0 9 9]/OPdfLayer true/OPdfData${json([OBJECT])}>> stream `,
  own: '<</Type/OCG/Name(own)/OPdfLayer true>>',
  text: widget('/T(a)/FT/Tx'),
  signed: widget('/T(b)/FT/Sig/V<<>>'),
  unsigned: widget('/T(c)/FT/Sig'),
});

const read = async (bytes: Uint8Array) => catalogueDataOf(await openPdf(bytes), bytes);

test('what the editor has stored is read back', async () => {
  const data = await read(SAVED_BY_THE_EDITOR);
  expect(data).toMatchObject({ structure: 'other', fieldCount: 1, signatureFieldCount: 2, signatureCount: 1 });
  expect(data.editorLayerIds).toHaveLength(1);

  const { extras, pages } = await opened(SAVED_BY_THE_EDITOR);
  expect(extras).toMatchObject({ watermark: DEFAULT_WATERMARK, review: { folder: 'R:\\', id: 'r' } });
  const comments = pages.map(({ takenComments }) => takenComments?.map(({ read, thread }) => [read.id, thread]));
  expect(comments).toEqual([[['c', [1]]], [['e', []]]]);
});

test('as long as no stage writes it, it stays in the file as it is', async () => {
  const { has, everything } = await (await opened(SAVED_BY_THE_EDITOR)).save();
  const { comments, tags } = pdfReaders(SAVED_BY_THE_EDITOR).carries();
  expect(has).toMatchObject({ comments, tags });
  expect(everything()).toContain('/Over');
});

test.each([
  [{ security: { userPassword: 'x' }, certificates: {}, formValues: { a: 1 }, info: { title: 'x' } }, {}],
  [{ headerFooter: DEFAULT_HEADER_FOOTER, watermark: null }, { headerFooter: DEFAULT_HEADER_FOOTER }],
  // Its pages would lose the watermark.
  [{ headerFooter: DEFAULT_HEADER_FOOTER, watermark: 'x' }, {}],
  [{ headerFooter: { ...DEFAULT_HEADER_FOOTER, header: null }, watermark: { ...DEFAULT_WATERMARK, extra: [{}] } }, {}],
  [[], {}],
])('a stranger’s file sets nothing but a sound header and watermark (%#)', async (stored, taken) => {
  const { extras } = await read(
    handmade('A1', { catalog: `/OPdfDoc${json(stored)}/OPdfReview({"folder":"x","id":1})` }),
  );
  expect(extras).toEqual({ ...EMPTY_EXTRAS, ...taken });
});

test('a page that cannot be read stops neither the others nor the opening', async () => {
  const editable = await openPdf(SAVED_BY_THE_EDITOR);
  editable.getPage(0).node.get = () => {
    throw new RangeError();
  };
  const takeOver = (pageIndex: number) =>
    takeOverPage({ sourceId: 's', pageIndex }, { editable, editorLayerIds: [] }, {}, createBinaries(), () => undefined);
  expect([await takeOver(0), (await takeOver(1))?.annotations.length]).toEqual([undefined, 1]);
});
