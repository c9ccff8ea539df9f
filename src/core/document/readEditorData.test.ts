import { expect, test } from 'vitest';
import { opened } from '../../../test/built';
import { handmade, widget } from '../../../test/fixtures/handmade';
import { pdfReaders } from '../../../test/pdfReaders';
import { DEFAULT_HEADER_FOOTER } from '../decorations/headerFooter';
import { DEFAULT_WATERMARK } from '../decorations/watermark';
import { hexText } from '../pdf/textString';
import { EMPTY_EXTRAS } from './extras';
import { editorDataOf, readEditorData } from './readEditorData';

const json = (value: unknown) => `${hexText(JSON.stringify(value))}`;
const note = (data: unknown, entries = '') => `<</Subtype/Text/Rect[0 0 9 9]/OPdfData${json(data)}${entries}>>`;
const COMMENT = { id: 'c', kind: 'note', at: [0, 9] };
const OBJECT = { id: 'o', kind: 'shape' };

const SAVED_BY_THE_EDITOR = handmade('A1 A2', {
  catalog: `/OPdfDoc${json({ watermark: DEFAULT_WATERMARK })}/OPdfReview${json({ folder: 'R:\\', id: 'r' })}
    /OCProperties<</OCGs[@own]/D<<>>>>/AcroForm<</Fields[@text @signed @unsigned]>>
    /StructTreeRoot<</OPdfAutoTag true/K<</S/Document/K[<</S/Figure/Pg @A2/Alt(logo)>><</S/Figure/Pg @A2/OPdfZone 1>>]>>>>`,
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

test('what the editor has stored is read back', async () => {
  const data = await readEditorData(SAVED_BY_THE_EDITOR);
  expect(data).toMatchObject({
    altTexts: new Map([[1, ['logo']]]),
    extras: { watermark: DEFAULT_WATERMARK, review: { folder: 'R:\\', id: 'r' }, tagging: true },
    structure: 'editor',
    fieldCount: 1,
    signatureFieldCount: 2,
    signatureCount: 1,
  });
  expect(data.layerIds).toHaveLength(1);
  const comments = Array.from(data.comments, ([page, { taken }]) => [
    page,
    taken.map(({ read, thread }) => [read.id, thread]),
  ]);
  expect(comments).toEqual([
    [0, [['c', [1]]]],
    [1, [['e', []]]],
  ]);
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
  const { extras } = await readEditorData(
    handmade('A1', { catalog: `/OPdfDoc${json(stored)}/OPdfReview({"folder":"x","id":1})` }),
  );
  expect(extras).toEqual({ ...EMPTY_EXTRAS, ...taken });
});

test('a page that cannot be read stops neither the others nor the opening', async () => {
  const { doc } = await opened(SAVED_BY_THE_EDITOR);
  doc.getPage(0).node.lookup = () => {
    throw new RangeError();
  };
  const { unreadPages, comments } = await editorDataOf(doc, SAVED_BY_THE_EDITOR);
  expect([unreadPages, [...comments.keys()]]).toEqual([[0], [1]]);
  expect((await readEditorData(new Uint8Array(9))).extras).toBe(EMPTY_EXTRAS);
});
