import { expect, test } from 'vitest';
import { handmade, link, outline } from '../../../test/fixtures/handmade';
import { pdfReaders } from '../../../test/pdfReaders';
import { annotations } from '../pdf/annotations';
import { nameAt, textAt } from '../pdf/objects';
import { openPdf } from '../pdf/openPdf';
import { savePdf } from '../pdf/savePdf';
import { type CleanOptions, NO_CLEAN } from './cleanOptions';
import { cleanPdf } from './cleanPdf';

const ALL = Object.fromEntries(Object.keys(NO_CLEAN).map(key => [key, true])) as unknown as CleanOptions;

async function cleaned(file: Uint8Array, options: Partial<CleanOptions>) {
  const doc = await openPdf(file);
  const report = cleanPdf(doc, { ...NO_CLEAN, ...options });
  return { doc, report, ...pdfReaders(await savePdf(doc)) };
}

/** "secret" stands in all that can go; tags lead to the comment, and list a file. */
const SECRETS = handmade('A B', {
  catalog: `/Outlines @outlines/PageMode/UseOutlines/Names<</EmbeddedFiles @files/JavaScript @scripts>>/Metadata @xmp
    /OpenAction<</S/JavaScript/JS(secret1)>>/AA<</WC<</S/JavaScript/JS(secret2)>>>>/StructTreeRoot @tree/MarkInfo<</Marked true>>`,
  A: `/Annots[@note @window @file @good @bad @missing]/Thumb @thumb/Metadata @xmp/StructParents 0/AA<</O<</S/JavaScript/JS(secret3)>>>>
    /Resources<</XObject<</I @image>>/Font<</F @font>>>>`,
  note: '<</Type/Annot/Subtype/Text/Rect[0 0 9 9]/Contents(secret4)/Popup @window/StructParent 1>>',
  window: '<</Type/Annot/Subtype/Popup/Rect[0 0 9 9]/Parent @note>>',
  file: '<</Type/Annot/Subtype/FileAttachment/Rect[0 0 9 9]/FS @specB>>',
  good: link('/Dest[@B/Fit]'),
  bad: link('/A<</S/URI/URI(javascript:secret5)>>'),
  missing: 'null',
  tree: '<</Type/StructTreeRoot/K @element>>',
  element: '<</S/Document/P @tree/K[@elementNote]/AF[@specA]>>',
  elementNote: '<</S/Annot/P @element/Pg @A/Alt(secret6)/K<</Type/OBJR/Obj @note>>>>',
  files: '<</Names[(a)@specA]>>',
  specA: '<</Type/Filespec/F(secret7.txt)/EF<</F @data>>>>',
  specB: '<</Type/Filespec/F(secret8.txt)/EF<</F @data>>>>',
  data: '<</Type/EmbeddedFile>> stream secret9',
  scripts: '<</Names[(a)<</S/JavaScript/JS(secret10)>>(b)<</S/JavaScript/JS(secret11)>>]>>',
  xmp: '<</Type/Metadata/Subtype/XML>> stream <secret12/>',
  thumb: '<</Width 1/Height 8/ColorSpace/DeviceGray/BitsPerComponent 8>> stream secret13',
  image:
    '<</Subtype/Image/Width 1/Height 1/ColorSpace/DeviceGray/BitsPerComponent 8/Alternates[<</Image @other>>]>> stream .',
  other: '<</Subtype/Image/Width 1/Height 8/ColorSpace/DeviceGray/BitsPerComponent 8>> stream secret14',
  ...outline(['/Title(secret15)']),
});

test('what is removed is in no object of the file any more, and is counted', async () => {
  const { report, everything, pages } = await cleaned(SECRETS, ALL);
  expect(report).toEqual({
    comments: 2,
    bookmarks: true,
    tags: true,
    thumbnails: 1,
    metadata: true,
    attachments: 1,
    scripts: 5,
    invalidLinks: 1,
    commonFonts: 0,
    neverFonts: 0,
    alternates: 1,
  });
  expect(everything().match(/secret\d+/g)).toBeNull();
  expect(pages()).toEqual(['A', 'B']);
});

test('tags that stay lead to no comment and no file that has gone', async () => {
  const { report, everything } = await cleaned(SECRETS, { comments: true, attachments: true });
  expect(report).toMatchObject({ comments: 2, attachments: 1, tags: false });
  expect(everything()).not.toMatch(/secret[46789]\b/);
  const attachments = await cleaned(SECRETS, { attachments: true });
  expect(attachments.report).toMatchObject({ comments: 0, attachments: 2 });
  expect(attachments.everything()).toContain('secret4');
});

test('what another program has marked for redaction keeps its mark when comments go', async () => {
  const { doc, report } = await cleaned(
    handmade('A', {
      A: '/Annots[@note @mark]',
      note: '<</Type/Annot/Subtype/Text/Rect[0 0 9 9]>>',
      mark: '<</Type/Annot/Subtype/Redact/Rect[0 0 99 99]>>',
    }),
    { comments: true },
  );
  expect([report.comments, annotations(doc.getPage(0)).map(({ dict }) => nameAt(dict, 'Subtype'))]).toEqual([
    1,
    ['Redact'],
  ]);
});

test('links that lead nowhere go', async () => {
  const valid = [
    '/Dest[@B/Fit]',
    '/Dest[1/Fit]',
    '/Dest(anywhere)',
    '/A<</S/URI/URI( HTTPS://a.fr)>>',
    '/A<</S/URI/URI<6D61696C746F3A61>>>',
    '/A<</S/GoTo/D(anywhere)>>',
  ];
  const dead = [
    '',
    '/Dest[]',
    '/Dest[2/Fit]',
    '/Dest[@other/Fit]',
    '/A<</S/URI/URI(https:// a.fr)>>',
    '/A<</S/URI/URI(file:///a)>>',
  ];
  const links = [...dead, ...valid].map((entries, index) => link(`${entries}/NM(${index})`));
  const file = handmade('A B', { A: `/Annots[${links.join('')}]`, other: '<</Type/Page>>' });
  const { doc, report } = await cleaned(file, { invalidLinks: true });
  expect(report.invalidLinks).toBe(dead.length);
  const left = doc.getPages().flatMap(annotations);
  expect(left.map(({ dict }) => Number(textAt(dict, 'NM')))).toEqual(valid.map((_, index) => dead.length + index));
});

test('fonts that every Windows has lose their programs, unless another font needs these', async () => {
  const font = (name: string, more = '', descriptor = 'program') =>
    `<</Type/Font/Subtype/TrueType/BaseFont/${name}/FontDescriptor @${descriptor}${more}>>`;
  const file = handmade('A', {
    A: '/Resources<</Font<</F @font/A @plain/B @other/C @symbols/D @rare>>>>',
    plain: font('ABCDEF+Calibri-Bold'),
    other: font('ABCDEF+Calibri-Bold', '/Encoding<</Differences[65/B]>>'),
    symbols: font('Verdana', '', 'symbolic'),
    rare: font('ABCDEF+Rare-Italic'),
    program: '<</Type/FontDescriptor/FontName/ABCDEF+Calibri-Bold/Flags 32/FontFile2 @data>>',
    symbolic: '<</Type/FontDescriptor/FontName/Verdana/Flags 4/FontFile2 @data>>',
    data: '<<>> stream program',
  });
  const common = await cleaned(file, { commonFonts: true });
  expect(common.report).toMatchObject({ commonFonts: 1, neverFonts: 0 });
  const both = await cleaned(file, { commonFonts: true, neverEmbed: 'calibri; rare' });
  expect(both.report).toMatchObject({ commonFonts: 1, neverFonts: 1 });
  const embedded = both.fonts().filter(line => line.includes(' yes '));
  expect(embedded.map(line => line.split(' ')[0])).toEqual(['ABCDEF+Calibri-Bold', 'Verdana']);
});
