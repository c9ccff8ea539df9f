import { zlibSync } from 'fflate';
import { expect, test } from 'vitest';
import { opened } from '../../../../test/built';
import { handmade, link, widget } from '../../../../test/fixtures/handmade';
import { noisyJpeg } from '../../../../test/fixtures/noisyJpeg';
import { layersOf } from '../../../../test/layersOf';
import type { BuildOptions } from '../../build/build';
import { PDFA_LEVELS, type PdfALevel } from '../../metadata/standard';
import { ALL_PERMISSIONS } from '../../pdf/encryption/permissions';
import { openPdf } from '../../pdf/openPdf';
import { latin1 } from '../../pdf/strings';
import { findBroken } from '../findBroken';
import { inspect } from '../inspection/inspection';

const square = (word: string) => `<</Type/XObject/Subtype/Form/BBox[0 0 9 9]>> stream 0 0 9 9 re f %${word}`;
const blank = { A1text: '<<>> stream ' };

async function copyOf(file: Uint8Array, level: PdfALevel, settings = {}) {
  const { save } = await opened(file);
  const copy = await save(undefined, settings, { pdfa: { level } });
  const doc = await openPdf(copy.bytes);
  const reached = copy.pdfa?.level ?? level;
  const broken = findBroken(inspect(doc, { file: copy.bytes }), `A-${reached}`);
  return { ...copy, plain: await save(), broken, text: copy.everything() };
}

test.each(['1b', '2b'] as const)('what nobody sees leaves a copy at %s, and is not shown by it', async level => {
  const note = '/Type/Annot/Subtype/Text/Rect[50 50 70 70]';
  const file = handmade('A1', {
    ...blank,
    A1: '/Annots[@shown @state @hidden @field @secret @button]',
    catalog: '/AcroForm<</Fields[@field @secret @button]/DA(/F 9 Tf)/DR<</Font<</F @font>>>>>>',
    look: square('shown'),
    shown: `<<${note}/F 28/Contents(Wshown)/AP<</N @look/R @look>>>>`,
    state: `<<${note}/F 30/IRT @shown/State(Accepted)/StateModel(Review)/Contents(Wstate)>>`,
    hidden: '<</Type/Annot/Subtype/Square/Rect[100 100 150 150]/F 2/Contents(Whidden)/AP<</N @look>>>>',
    field: widget('/FT/Tx/T(field)/F 4/AP<</N @look>>/A<</S/URI/URI(http:a)>>'),
    secret: widget('/FT/Tx/T(secret)/V(Wsecret)/F 36/AP<</N @look>>'),
    button: widget('/FT/Btn/Ff 65536/T(button)/F 4/AP<</N @look/D @look>>'),
  });
  const { text, picture, plain, broken, pdfa } = await copyOf(file, level);
  expect(text).toMatch(/Wshown/);
  expect(text).toMatch(/Wstate/);
  expect(text).not.toMatch(/Whidden|Wsecret|http:a/);
  expect(picture(1)).toEqual(plain.picture(1));
  expect([broken, pdfa?.remaining, pdfa?.hiddenRemoved]).toEqual([[], [], 2]);
});

test('a copy tells of pages whose text has suffered on its disk, and is sound itself', async () => {
  const lines = Array.from({ length: 40 }, (_, line) => `BT /F 9 Tf 20 ${190 - 4 * line} Td (line${line}) Tj ET`);
  const worn = zlibSync(Buffer.from(lines.join('\n'))).fill(0xff, 110, 114);
  const file = handmade('A1 A2', { A2text: `<</Filter/FlateDecode>> stream ${latin1(worn)}` });
  const { words, pdfa } = await (await opened(file)).save(undefined, {}, { pdfa: { level: '2b' } });
  expect(pdfa?.remaining).toEqual([expect.stringMatching(/endommagé.*\(page\(s\) 2\)/)]);
  expect(words().map(({ text }) => text)).toContain('line0');
});

test('a copy tells of photographs that have suffered on their disk', async () => {
  const jpeg = noisyJpeg();
  const image = (data: Uint8Array) =>
    `<</Subtype/Image/Width 64/Height 64/BitsPerComponent 8/ColorSpace/DeviceRGB/Filter/DCTDecode>> stream ${latin1(data)}`;
  const file = handmade('A1 A2', {
    A1: '/Resources<</XObject<</I @sound>>>>',
    A1text: '<<>> stream 99 0 0 99 0 0 cm /I Do',
    sound: image(jpeg),
    A2: '/Resources<</XObject<</I @worn>>>>',
    A2text: '<<>> stream 99 0 0 99 0 0 cm /I Do',
    worn: image(jpeg.slice().fill(0, 900, 1100)),
  });
  const { pdfa } = await (await opened(file)).save(undefined, {}, { pdfa: { level: '2b' } });
  expect(pdfa?.remaining).toEqual([expect.stringMatching(/images.*endommagées.*\(page\(s\) 2\)/)]);
});

test('a copy tells how many signatures stay behind in the original', async () => {
  const signed = widget('/FT/Sig/T(visa)/V<</Type/Sig/Filter/Adobe.PPKLite/ByteRange[0 9 20 9]/Contents<00>>>');
  const file = handmade('A1', { ...blank, A1: '/Annots[@visa]', catalog: '/AcroForm<</Fields[@visa]>>', visa: signed });
  expect((await copyOf(file, '3b')).pdfa?.signaturesRemoved).toBe(1);
});

test('a copy keeps the day on which its document was made', async () => {
  const { text } = await copyOf(handmade('A1', { ...blank, info: '/CreationDate(D:20030214120000Z)' }), '2b');
  expect(text).toMatch(/CreationDate ?\(D:20030214/);
  expect(text).toMatch(/CreateDate>2003-02-14/);
});

test.each(['1b', '2b', '4'] as const)('words whose font is not there get one in a copy at %s', async level => {
  const file = handmade('A1', {
    A1: '/Resources<<>>/Annots[@field @empty]',
    A1text: '<<>> stream BT /Lost 20 Tf 20 150 Td (page) Tj ET',
    catalog: '/AcroForm<</Fields[@field @empty]/DA(/F 9 Tf)/DR<</Font<</F @font>>>>>>',
    field: widget('/FT/Tx/T(field)/V(answer)/F 4/AP<</N @look>>'),
    look: '<</Subtype/Form/BBox[0 0 99 20]/Resources<<>>>> stream /Tx BMC BT /F 9 Tf 2 5 Td (answer) Tj ET EMC',
    empty: widget('/FT/Tx/T(empty)/F 4/AP<</N @nothing>>'),
    nothing: '<</Subtype/Form/BBox[0 0 99 20]/Resources<<>>>> stream /Tx BMC BT / 9 Tf ET EMC',
  });
  const { words, broken } = await copyOf(file, level);
  expect(words().map(({ text }) => text)).toContain('page');
  expect(broken.filter(({ line }) => line === 'content')).toEqual([]);
});

test('forms that draw each other are drawn once each, and a target without a page is none', async () => {
  const form = (word: string, inner: string) =>
    `<</Subtype/Form/BBox[0 0 300 200]/Resources<</Font<</F @font>>/XObject<</Inner @${inner}>>>>>> stream
      BT /F 20 Tf (${word}) Tj ET 0.5 0 0 0.5 50 50 cm /Inner Do`;
  const file = handmade('A1', {
    catalog: '/OpenAction<</S/GoTo/D[]>>',
    A1: '/Resources<</XObject<</Outer @outer>>>>',
    A1text: '<<>> stream 1 0 0 1 20 20 cm /Outer Do',
    outer: form('outer', 'inner'),
    inner: form('inner', 'outer'),
  });
  const { words, text } = await copyOf(file, '2b');
  expect(words().map(word => word.text)).toEqual(['inner', 'outer']);
  expect(text.match(/\/Inner \d+ 0 R/g)).toHaveLength(1);
  expect(text).not.toMatch(/OpenAction/);
});

test('layers stay as the screen has shown them, but for PDF/A-1, where what they hide goes', async () => {
  const file = handmade('A1', {
    A1: '/Resources<</Properties<</A @a/B @b>>>>',
    A1text: '<<>> stream /OC/A BDC 0 0 50 50 re f %Wa\nEMC /OC/B BDC 90 90 50 50 re f %Wb\nEMC',
    catalog: '/OCProperties<</OCGs[@a @b]/D<</Order[@a]/AS[<</Event/View/Category[/View]/OCGs[@b]>>]>>>>',
    a: '<</Type/OCG/Name(a)>>',
    b: '<</Type/OCG/Name(b)/Usage<</View<</ViewState/OFF>>>>>>',
  });
  const layered = await copyOf(file, '2b');
  expect(await layersOf(layered.bytes)).toMatchObject({ shown: ['a'], order: 'a b' });
  const flat = await copyOf(file, '1b');
  expect(flat.text).toMatch(/Wa/);
  expect(flat.text).not.toMatch(/Wb|OCProperties/);
  expect(flat.picture(1)).toEqual(layered.picture(1));
  expect([layered.broken, flat.broken, flat.pdfa?.layersRemoved]).toEqual([[], [], 2]);
});

/** By this a program knows an invoice that it can read. */
const MARK = `<x:xmpmeta xmlns:x="adobe:ns:meta/"><rdf:RDF xmlns:rdf="http://www.w3.org/1999/02/22-rdf-syntax-ns#">
<rdf:Description rdf:about="" xmlns:fx="urn:factur-x:pdfa:CrossIndustryDocument:invoice:1p0#">
<fx:DocumentType>INVOICE</fx:DocumentType></rdf:Description></rdf:RDF></x:xmpmeta>`;

test('attached files stay where the level allows for them, with what they are to the document', async () => {
  const attached = (name: string, data: string, more = '') => `<</Type/Filespec/F(${name})${more}/EF<</F @${data}>>>>`;
  const file = handmade('A1', {
    ...blank,
    catalog: '/Names<</EmbeddedFiles<</Kids[@names]>>>>/AF[@invoice]/Metadata @mark',
    mark: `<</Type/Metadata/Subtype/XML>> stream ${MARK}`,
    names: '<</Names[(a)@invoice(b)@table]/Limits[(a)(b)]>>',
    data: '<</Type/EmbeddedFile/Subtype/text#2fxml>> stream Wdata',
    rows: '<</Type/EmbeddedFile>> stream Wrows',
    invoice: attached('factur-x.xml', 'data', '/UF(factur-x.xml)/AFRelationship/Alternative'),
    table: attached('table.csv', 'rows'),
    pinned: attached('pinned.txt', 'data'),
    A1: '/Annots[<</Type/Annot/Subtype/FileAttachment/Rect[0 0 9 9]/FS @pinned>>]',
  });
  const kept = await copyOf(file, '3b');
  expect(kept.text).toMatch(/\/AFRelationship \/Alternative/);
  expect(kept.text).toMatch(/\/Subtype \/text#2fcsv/);
  expect(kept.qpdf('--list-attachments').match(/^(a|b|pinned.txt) -> /gm)).toHaveLength(3);
  expect(kept.text).toMatch('<fx:DocumentType>INVOICE<');
  expect([kept.broken, kept.pdfa?.attachmentsRemoved]).toEqual([[], 0]);
  const without = await copyOf(file, '2b');
  expect(without.text).not.toMatch(/Wdata|Wrows|Filespec|INVOICE/);
  expect(without.pdfa?.remaining).toEqual([expect.stringMatching('plus une facture électronique')]);
  expect([without.broken, without.pdfa?.attachmentsRemoved]).toEqual([[], 3]);
});

test('a copy is written as its level asks, whatever is set for the document', async () => {
  const file = handmade('A1', { ...blank, info: '/Title(T)', A1: `/Annots[${link('/A<</S/Named/N/Print>>')}]` });
  const settings = {
    security: { userPassword: 'secret', ownerPassword: '', permissions: ALL_PERMISSIONS },
    embeddedIndex: { created: '', pageIds: [], content: {} },
  };
  const copies = await Promise.all(PDFA_LEVELS.map(level => copyOf(file, level, settings)));
  expect(copies.map(({ bytes }) => Buffer.from(bytes).toString('latin1', 5, 8)).join(' ')).toBe(
    '1.4 1.4 1.7 1.7 1.7 1.7 1.7 1.7 2.0 2.0',
  );
  expect(copies.map(({ pdfa }) => pdfa?.level).join(' ')).toBe('1b 1a 2b 2u 2a 3b 3u 3a 4 4');
  for (const { broken, pdfa, text } of copies) {
    expect([broken, pdfa?.remaining, pdfa?.protectionRemoved]).toEqual([[], [], true]);
    expect(text).not.toMatch(/\/Encrypt|\/Named/);
  }
  expect(copies.map(({ text }) => /\/Lang/.test(text))).toEqual(PDFA_LEVELS.map(level => level.endsWith('a')));
});

test('a copy for screen readers says which language its text is in, or the words that were read in its scan', async () => {
  const text =
    'The road will be closed from the third to the end of the month. You can call us at the town hall. '.repeat(3);
  const written = await opened(handmade('A', { Atext: `<<>> stream BT /F 4 Tf 5 150 Td (${text}) Tj` }));
  const scanned = await opened(handmade('A1', blank));
  const word = { text, rect: [10, 10, 100, 20] as const, confidence: 90 };
  const copies = await Promise.all([
    written.save(undefined, {}, { pdfa: { level: '2a' } }),
    scanned.save([scanned.page(0, { ocrWords: [word] })], {}, { pdfa: { level: '2a' } }),
  ]);
  for (const copy of copies) expect(copy.everything()).toMatch('/Lang (en-GB)');
});

test('what a strict check asks of bookmarks, notes and signatures is there', async () => {
  const file = handmade('A1', {
    ...blank,
    catalog: '/Outlines<</First @one/Last @one>>/AcroForm<</Fields[@signature]>>',
    one: '<</Title(One)>>',
    A1: '/Annots[@note @signature]',
    look: square('note'),
    note: '<</Type/Annot/Subtype/Text/Rect[50 50 70 70]/F 4/AP<</N @look>>>>',
    signature: '<</Type/Annot/Subtype/Widget/FT/Sig/T(S)/F 4/Rect[0 0 0 0]>>',
  });
  const { text } = await copyOf(file, '1b');
  expect(text).toMatch(/\/Count 1[^>]*\/Type \/Outlines/);
  expect(text).toMatch(/\/F 28\b/);
  expect(text.match(/\/AP /g)).toHaveLength(2);
});

test('a copy for the Web is still one for the archive', async () => {
  const { save } = await opened(handmade('A1', blank));
  const { bytes, notForWeb } = await save(undefined, {}, { pdfa: { level: '2b' }, isForWeb: true });
  expect(notForWeb).toBeUndefined();
  expect(findBroken(inspect(await openPdf(bytes), { file: bytes }), 'A-2b')).toEqual([]);
});

test('what can’t be mended is named', async () => {
  const { broken, pdfa } = await copyOf(handmade('A1'), '2b');
  expect(broken).toHaveLength(1);
  expect(pdfa).toMatchObject({ nonEmbeddedFonts: ['Helvetica'], remaining: [] });
});

test('only a changed document, not what else is made of it, is told to be no archive any more', async () => {
  const archive = await opened((await copyOf(handmade('A', blank), '2b')).bytes);
  const told = async (options: BuildOptions) => (await archive.save(undefined, undefined, options)).wasArchive;
  expect([await told({}), await told({ isPrint: true }), await told({ isExtract: true })]).toEqual([
    true,
    false,
    false,
  ]);
});
