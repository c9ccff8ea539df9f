import { expect, test } from 'vitest';
import { handmade } from '../../../test/fixtures/handmade';
import { inkBox } from '../../../test/inkBox';
import { pdfReaders } from '../../../test/pdfReaders';
import { openPdf } from '../pdf/openPdf';
import { savePdf } from '../pdf/savePdf';
import { asTheyAre } from './asTheyAre';
import { type PrintedParts, preparePages, preparePrint } from './preparePrint';
import { writeFaces } from './writeFaces';

async function printed(file: Uint8Array, parts: Partial<PrintedParts> = {}) {
  const doc = await openPdf(file);
  const wanted = { comments: true, fieldsOnly: false, ...parts };
  await preparePrint(doc, wanted);
  await preparePages(doc, doc.getPages(), wanted);
  return pdfReaders(await savePdf(await writeFaces(doc, asTheyAre(doc.getPages()))));
}

const NO_TEXT = '<<>> stream ';

test('what left its look to the readers is printed: comments, answers and the borders of links', async () => {
  const annotated = (annotation: string) =>
    handmade('a', {
      catalog: '/AcroForm<</Fields[@one]/DA(/Helv 12 Tf 0 g)>>',
      atext: NO_TEXT,
      a: '/Annots[@one]',
      one: `<</Type/Annot/F 4/Rect[30 40 90 60]${annotation}>>`,
    });
  const square = annotated('/Subtype/Square/C[0 0 0]/BS<</W 4>>');
  expect(inkBox((await printed(square)).picture(1))).toEqual([30, 40, 90, 60]);
  expect(inkBox((await printed(square, { comments: false })).picture(1))).toBeNull();

  const link = annotated('/Subtype/Link/Border[0 0 4]');
  expect(inkBox((await printed(link, { comments: false })).picture(1))).toEqual([30, 40, 90, 60]);

  const field = annotated('/Subtype/Widget/FT/Tx/T(nom)/V(Dupont)');
  expect((await printed(field, { comments: false })).pages()).toEqual(['Dupont']);
  expect((await printed(field, { fieldsOnly: true })).pages()).toEqual(['Dupont']);
  const password = annotated('/Subtype/Widget/FT/Tx/Ff 8192/T(code)/V(Dupont)');
  expect((await printed(password)).everything()).not.toContain('Dupont');
});

test('a form that is there on paper gets its answers alone', async () => {
  const look = (content: string) => `<</BBox[0 0 100 20]/Resources<</Font<</F @font>>>>>> stream ${content}`;
  const field = (entries: string) => `<</Type/Annot/Subtype/Widget/F 4${entries}>>`;
  const file = handmade('a', {
    catalog: '/AcroForm<</Fields[@text @box @free]>>',
    a: '/Annots[@text @box @free @note]',
    resources: '<</Font<</F @font>>/XObject<</Logo @logo>>>>',
    logo: '<</Type/XObject/Subtype/Form/BBox[0 0 9 9]>> stream 0 0 9 9 re f % Dupont',
    text: field('/Rect[20 20 120 40]/FT/Tx/T(nom)/V(x)/AP<</N @answer>>'),
    // The operator's name is also a word of the answer.
    answer: look(
      '0 0 100 20 re S BT /F 9 Tf (Nom) Tj ET /Tx BMC BT /F 9 Tf 2 5 Td (\x80 1 EMC SA) Tj ET EMC 0 0 9 9 re f',
    ),
    box: field('/Rect[200 20 300 40]/FT/Btn/T(oui)/V/Oui/AS/Oui/AP<</N<</Oui @tick>>>>'),
    tick: look('0 0 100 20 re f* 0 0 100 20 re W n 40 5 m 50 5 l 50 15 l f'),
    free: field('/Rect[20 60 120 80]/FT/Tx/T(sans)/V(x)/AP<</N @unmarked>>'),
    unmarked: '<</BBox[0 0 100 20]>> stream BT /F 9 Tf 2 5 Td (libre) Tj ET',
    note: '<</Type/Annot/Subtype/FreeText/F 4/Rect[20 100 120 120]/AP<</N @unmarked>>>>',
  });
  const readers = await printed(file, { fieldsOnly: true });
  expect(
    readers
      .pages()
      .join()
      .split(/\s*\n+/),
  ).toEqual(['libre', expect.stringContaining('1 EMC SA')]);
  expect(readers.everything()).toContain('(\x80 1 EMC SA)');
  expect(readers.everything()).not.toContain('Dupont');
  const [, bottom, right, top] = inkBox(readers.picture(1)) ?? [];
  expect([bottom && bottom >= 22, right, top && top < 80]).toEqual([true, 250, true]);
});

test('an answer whose picture is damaged keeps no other from being printed alone', async () => {
  const file = handmade('a', {
    catalog: '/AcroForm<</Fields[@text]>>',
    a: '/Annots[@text]',
    text: '<</Type/Annot/Subtype/Widget/F 4/Rect[20 20 120 40]/FT/Tx/T(nom)/V(x)/AP<</N @lost>>>>',
    lost: '<</BBox[0 0 100 20]/Filter/Unknown>> stream BT',
  });
  const doc = await openPdf(file);
  await expect(preparePrint(doc, { comments: true, fieldsOnly: true })).resolves.toBeUndefined();
});

test('layers are printed as a print of the document would have them', async () => {
  const layer = (name: string, usage = '') => `<</Type/OCG/Name(${name})${usage}>>`;
  const names = ['seen', 'hidden', 'screen', 'paper', 'unused'];
  const only = (state: string) => `/Usage<</Print<</PrintState/${state}>>>>`;
  const file = handmade('a', {
    catalog: `/OCProperties<</OCGs[@${names.join(' @')}]/D<</OFF[@hidden @paper]/AS[<</Event/Print/Category[/Print]/OCGs[@screen @paper]>>]>>>>`,
    seen: layer('seen'),
    hidden: layer('hidden'),
    screen: layer('screen', only('OFF')),
    paper: layer('paper', only('ON')),
    unused: layer('unused'),
    resources: '<</Font<</F @font>>/Properties<</A @seen/B @hidden/C @screen/D @paper>>>>',
    atext: `<<>> stream ${[...'ABCD'].map((key, at) => `/OC /${key} BDC BT /F 20 Tf 20 ${150 - 30 * at} Td (${names[at]}) Tj ET EMC`).join(' ')}`,
    a: '/Annots[@stamp]',
    stamp: '<</Type/Annot/Subtype/Stamp/F 4/OC @hidden/Rect[0 0 300 9]/AP<</N @black>>>>',
    black: '<</BBox[0 0 9 9]>> stream 0 0 9 9 re f',
  });
  const readers = await printed(file);
  expect(readers.pages().join().split(/\s+/)).toEqual(['seen', 'paper']);
  expect(inkBox(readers.picture(1))?.[1]).toBeGreaterThan(50);
  expect(readers.everything()).not.toMatch(/unused|\/Usage/);
});

test('two previews that prepare a page at once leave it all its comments', async () => {
  const note = (entries: string) => `<</Type/Annot/Subtype/Square/F 4/C[0 0 0]${entries}>>`;
  const file = handmade('a', {
    atext: NO_TEXT,
    a: '/Annots[@first @reply @last]',
    first: note('/Rect[30 40 50 60]'),
    reply: '<</Type/Annot/Subtype/Text/F 4/Rect[0 0 9 9]/Contents(oui)/IRT @first>>',
    last: note('/Rect[70 40 90 60]'),
  });
  const doc = await openPdf(file);
  const wanted = { comments: true, fieldsOnly: false };
  await preparePrint(doc, wanted);
  await Promise.all([1, 2].map(() => preparePages(doc, doc.getPages(), wanted)));
  const sheets = pdfReaders(await savePdf(await writeFaces(doc, asTheyAre(doc.getPages()))));
  expect(inkBox(sheets.picture(1))).toEqual([30, 40, 90, 60]);
});
