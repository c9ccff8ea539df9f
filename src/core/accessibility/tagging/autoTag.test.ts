import { expect, test } from 'vitest';
import { opened } from '../../../../test/built';
import { handmade } from '../../../../test/fixtures/handmade';
import { photograph } from '../../../../test/fixtures/photograph';
import { pdfReaders } from '../../../../test/pdfReaders';
import type { AddedImage, AddedObject, AddedText } from '../../addedObjects/addedObject';
import { DEFAULT_HEADER_FOOTER, EMPTY_BAND } from '../../decorations/headerFooter';
import { ALL_PAGES } from '../../decorations/pageRange';
import { DEFAULT_WATERMARK } from '../../decorations/watermark';
import { buildToc } from '../../pages/toc/buildToc';
import { defaultTocOptions } from '../../pages/toc/tocOptions';
import { openPdf } from '../../pdf/openPdf';
import { latin1 } from '../../pdf/strings';
import { DEFAULT_TEXT_STYLE } from '../../textStyle/textStyle';
import { readTagTree } from '../tags/readTagTree';
import { autoTag } from './autoTag';

const PLACE = { rect: [36, 48, 84, 72], rotation: 0, opacity: 1 } as const;
const TEXT: AddedText = { ...PLACE, id: 'text', kind: 'text', text: 'Ajout', style: DEFAULT_TEXT_STYLE };
const PHOTO: AddedImage = { ...PLACE, id: 'photo', kind: 'image', format: 'jpg', binary: 'photo' };

const headerFooter = { ...DEFAULT_HEADER_FOOTER, header: { ...EMPTY_BAND, left: 'En-tête' } };
const watermark = { ...DEFAULT_WATERMARK, text: 'PROJET', angle: 0, behind: true };
const layer = { name: 'Logo', offset: [0, 0], rotation: 0, opacity: 1, keepLayers: false } as const;
const letterhead = {
  name: 'papier.pdf',
  pageCount: 1,
  pageIndex: 0,
  pageByPage: false,
  range: ALL_PAGES,
  behind: false,
};

/** Without what is said of the forms that hold some of the content. */
const tagsOf = ({ has }: { has: { tags?: string[] } }) =>
  has.tags?.map(line => line.replace(/\/Stm .*(?=\/Type \/MCR)/, '')) ?? [];

test('saved three times, what the editor adds is there once: texts and pictures are read, the rest is passed over', async () => {
  const first = await opened(handmade('A1'));
  const overlay = { ...letterhead, bytes: handmade('Dupont'), layer };
  const objects = [PHOTO, TEXT];
  const extras = { tagging: true, headerFooter, watermark, overlay };
  let saved = await first.save([first.page(0, { objects })], extras, { binaries: new Map([['photo', photograph(1)]]) });
  const [tags, look, text] = [tagsOf(saved), saved.picture(1), saved.pages()];
  expect(tags.map(line => line.match(/\/S \/(\w+)/)?.[1])).toEqual(['Document', 'H1', 'Figure', 'P']);
  expect(text[0]?.match(/A1|Ajout|En-tête|PROJET|Dupont/g)?.sort()).toEqual([
    'A1',
    'Ajout',
    'Dupont',
    'En-tête',
    'PROJET',
  ]);

  // Untouched, then written anew.
  for (const change of [(object: AddedObject) => object, (object: AddedObject) => ({ ...object })]) {
    const again = await opened(saved.bytes);
    expect(again.extras.tagging).toBe(true);
    const page = again.page(0);
    saved = await again.save([{ ...page, objects: page.objects.map(change) }]);
    expect([tagsOf(saved), saved.pages()]).toEqual([tags, text]);
    expect(saved.picture(1).greys.equals(look.greys)).toBe(true);
  }
});

test('in a file with tags of its own, added texts are read after their page, and once', async () => {
  const marked = (page: string) => `<<>> stream /P<</MCID 0>>BDC BT /F 20 Tf 20 150 Td (${page}) Tj ET EMC`;
  const file = handmade('A1 A2', {
    catalog: '/MarkInfo<</Marked true>>/StructTreeRoot @tags',
    tags: '<</Type/StructTreeRoot/K @document>>',
    document: '<</Type/StructElem/S/Document/P @tags/K[@title @row @text]>>',
    // An empty cell is none that has lost its text.
    row: '<</Type/StructElem/S/TR/P @document/Pg @A1/K[<</Type/StructElem/S/TD/P @row>>]>>',
    title: '<</Type/StructElem/S/H1/P @document/Pg @A1/K 0>>',
    text: '<</Type/StructElem/S/P/P @document/Pg @A2/K 0>>',
    A1text: marked('A1'),
    A2text: marked('A2'),
  });
  const first = await opened(file);
  let saved = await first.save([first.page(0, { objects: [TEXT] }), 1], { headerFooter });
  expect(saved.aloud()).toBe('H1:A1TRTD P:Ajout P:A2');
  for (const change of [(object: AddedObject) => object, (object: AddedObject) => ({ ...object })]) {
    const again = await opened(saved.bytes);
    const page = again.page(0);
    saved = await again.save([{ ...page, objects: page.objects.map(change) }, 1]);
    expect(saved.aloud()).toBe('H1:A1TRTD P:Ajout P:A2');
  }
  const written = Buffer.from('Ajout').toString('hex').toUpperCase();
  expect(saved.everything()).toContain(written);
  const last = await opened(saved.bytes);
  const bare = await last.save([last.page(0, { objects: [] }), 1]);
  expect([bare.aloud(), bare.everything().includes(written)]).toEqual(['H1:A1TRTD P:A2', false]);
});

test.each([
  ['was added', 'text'],
  ['came from the page before', 'p7-0'],
])('what %s above the tagged text of a page is read before it, also where a paragraph runs on there', async (_, id) => {
  const marked = (text: string) => `<<>> stream /P<</MCID 0>>BDC BT /F 20 Tf 20 90 Td (${text}) Tj ET EMC`;
  const file = handmade('A1 A2', {
    catalog: '/MarkInfo<</Marked true>>/StructTreeRoot @tags',
    tags: '<</Type/StructTreeRoot/K @document>>',
    document: '<</Type/StructElem/S/Document/P @tags/K[@chapter]>>',
    chapter: '<</Type/StructElem/S/Sect/P @document/K[@text]>>',
    text: '<</Type/StructElem/S/P/P @chapter/Pg @A1/K[0 <</Type/MCR/Pg @A2/MCID 0>>]>>',
    A1text: marked('A1'),
    A2text: marked('A2'),
  });
  const opening = await opened(file);
  const saved = await opening.save([0, opening.page(1, { objects: [{ ...TEXT, id, rect: [20, 150, 120, 180] }] })]);
  expect(saved.aloud()).toBe('Sect P:A1 P:AjoutA2');
  expect(saved.everything()).not.toContain('OPdfApart');
});

const IMAGE = 'BI /W 1/H 1/BPC 8/CS/G ID x EI';
const shown = (text: string, y: number, size = 10) => `BT /F ${size} Tf 20 ${y} Td (${text}) Tj ET`;
const lines = (...texts: string[]) =>
  `BT /F 10 Tf 12 TL 20 150 Td ${texts.map(text => `(${text}) Tj`).join(' T* ')} ET`;

test.each<[string, string, Record<string, string>, string]>([
  [
    'one text object holds a heading and a text',
    'BT /F 20 Tf 20 150 Td (T) Tj /F 10 Tf 0 -50 Td (un texte) Tj ET',
    {},
    'H1:T P:un texte',
  ],
  [
    'a paragraph ends in a short line',
    lines('A'.repeat(30), 'b.', 'A'.repeat(30), 'a'.repeat(36)),
    {},
    `P:${'A'.repeat(30)}b. P:${'A'.repeat(30)}${'a'.repeat(36)}`,
  ],
  [
    'the lines of a recognised scan differ a little in size',
    'BT 3 Tr /F 16 Tf 20 150 Td (Titre) Tj /F 10 Tf 0 -18 Td (Une ligne) Tj /F 10.7 Tf 0 -12 Td (et la fin) Tj ET',
    {},
    'H1:Titre P:Une ligneet la fin',
  ],
  [
    'a line ends early, and its sentence goes on',
    lines('A'.repeat(30), 'b', 'a'.repeat(36), 'a'.repeat(36)),
    {},
    `P:${'A'.repeat(30)}b${'a'.repeat(72)}`,
  ],
  [
    'a title is centred',
    `${shown('W'.repeat(9), 150, 20)} BT /F 20 Tf 86 127 Td (WW) Tj ET ${shown('a'.repeat(30), 90)}`,
    {},
    `H1:${'W'.repeat(9)}WW P:${'a'.repeat(30)}`,
  ],
  [
    'a table of contents is large',
    `${shown('Un titre....12', 150, 20)} ${shown('un texte', 99)}`,
    {},
    'P:Un titre....12 P:un texte',
  ],
  ['a large text has no letters', `${shown('12 %', 150, 20)} ${shown('un texte', 99)}`, {}, 'P:12 % P:un texte'],
  ['a text stands in no text object', '/F 10 Tf 20 99 Td (perdu) Tj', {}, 'P:perdu'],
  [
    'the author has marked an artifact and other tags',
    `/Artifact BMC ${shown('3', 9)} EMC /H1 <</MCID 7>> BDC ${shown('texte', 99)} EMC`,
    {},
    'P:texte',
  ],
  [
    'other tags stand close together',
    `${shown('un', 99)}/P BMC\n/P BMC\n${shown('deux', 50)} EMC EMC`,
    {},
    'P:un P:deux',
  ],
  ['two tags end on a line each, and nothing follows', `/P BMC\n/Span BMC\n${shown('un', 99)}\nEMC\nEMC`, {}, 'P:un'],
  ['a layer holds a part of a text', `/OC /L BDC ${shown('plan', 99)} EMC ${shown('suite', 87)}`, {}, 'P:plansuite'],
  ['a form is drawn once', '/X Do', { X: shown('forme', 99) }, 'P:forme'],
  ['a form is drawn twice', '/X Do /X Do', { X: shown('forme', 99) }, 'P:formeforme'],
  ['an image is one point that fills an area', 'q 99 0 0 9 20 99 cm /I Do Q', {}, ''],
  ['a form draws only lines', '/X Do', { X: '0 0 9 9 re f' }, ''],
])('where %s', async (_case, content, { X = '' }, expected) => {
  const file = handmade('A1', {
    A1text: `<<>> stream ${content}`,
    A1: '/Resources<</Font<</F @font>>/XObject<</X @X/I @point>>/Properties<</L @layer>>>>',
    font: '<</Type/Font/Subtype/Type1/BaseFont/Helvetica>>',
    X: `<</Subtype/Form/BBox[0 0 300 200]/Resources<</Font<</F @font>>>>>> stream ${X}`,
    point: '<</Subtype/Image/Width 1/Height 1/ColorSpace/DeviceGray/BitsPerComponent 8>> stream x',
    layer: '<</Type/OCG/Name(Plan)>>',
  });
  const { save } = await opened(file);
  const { aloud, picture, pages } = await save(undefined, { tagging: true });
  const plain = await save();
  expect([picture(1).greys.equals(plain.picture(1).greys), pages()]).toEqual([true, plain.pages()]);
  expect(aloud()).toBe(expected);
});

test('a picture is passed over only as long as it lies in a zone for that, and keeps its description', async () => {
  const at = (x: number) => `q 9 0 0 9 ${x} 40 cm ${IMAGE} Q`;
  const { page, save } = await opened(handmade('A1', { A1text: `<<>> stream ${at(20)} ${at(60)}` }));
  const ignored = { id: 'z', type: 'Artifact', rect: [15, 30, 35, 60] } as const;
  const record = page(0, { altTexts: ['Un logo', 'Un plan'] });
  const alts = ({ has }: { has: { tags?: string[] } }) =>
    has.tags?.flatMap(line => line.match(/(?<=\/Alt u:)Un \w+/) ?? []);
  const first = await save([record], { tagging: true, readingZones: { [record.id]: [ignored] } });
  expect(alts(first)).toEqual(['Un plan']);

  const again = await opened(first.bytes);
  expect([again.page(0).altTexts, again.extras.readingZones]).toEqual([
    ['', 'Un plan'],
    { [again.page(0).id]: [ignored] },
  ]);
  const last = await again.save(undefined, { readingZones: { [again.page(0).id]: [] } });
  expect(last.has.tags?.filter(line => line.includes('/Figure'))).toHaveLength(2);
  expect(alts(last)).toEqual(['Un plan']);
});

test('a chart is a figure with its labels and its title in it, which keeps its description, and a table with filled cells is none', async () => {
  const text = (x: number, y: number, shown: string | number) => `BT /F 8 Tf ${x} ${y} Td (${shown}) Tj ET`;
  const years = [2024, 2025, 2026, 2027];
  const bars = years.map(
    (year, at) => `0 0 1 rg ${60 + 40 * at} 60 30 ${20 + 9 * at} re f ${text(65 + 40 * at, 50, year)}`,
  );
  const chart = `${text(20, 180, 'Le budget')} 50 60 m 220 60 l S 50 60 m 50 120 l S ${bars.join(' ')} ${text(90, 130, 'En euros')}`;
  const rows = years.map((year, at) => {
    const y = 100 - 20 * at;
    return `0.6 0.8 1 rg 20 ${y} 80 20 re B 100 ${y} 80 20 re B 0 g ${text(25, y + 6, year)} ${text(105, y + 6, at)}`;
  });
  const file = handmade('A1 A2', { A1text: `<<>> stream ${chart}`, A2text: `<<>> stream ${rows.join(' ')}` });
  let { save, page } = await opened(file);
  for (let times = 0; times < 2; times++) {
    const altTexts = ['Le budget croît'];
    const saved = await save([page(0, { altTexts }), page(1)], { tagging: true, tagLayout: true });
    expect(saved.aloud()).toMatch(/Le budgetFigure:.*\]2024202520262027En euros Table:/);
    expect(saved.has.tags?.filter(line => line.includes('/Figure'))).toEqual([
      expect.stringContaining('Le budget croît'),
    ]);
    ({ save, page } = await opened(saved.bytes));
    expect(page(0).altTexts).toEqual(altTexts);
  }
});

test('the strips and tiles of a picture are one figure, and what lies beside it another', async () => {
  const at = (x: number, y: number, width = 20) =>
    `q 1 1 1 rg ${x} ${y} 9 9 re f ${width} 0 0 10 ${x} ${y} cm ${IMAGE} Q`;
  const strips = [at(20, 80), at(20, 70), at(20, 60, 10), at(30, 60, 10), at(60, 80)].join(' ');
  const { save, page } = await opened(handmade('A1', { A1text: `<<>> stream ${strips}` }));
  const { picture, has, bytes } = await save([page(0, { altTexts: ['Un plan', 'Un logo'] })], { tagging: true });
  expect(picture(1).greys.equals((await save()).picture(1).greys)).toBe(true);
  expect(has.tags?.filter(line => line.includes('/Figure'))).toHaveLength(2);
  expect(has.tags?.[1]).toMatch(/BBox \[20 60 40 90\].*Un plan/);
  expect((await opened(bytes)).page(0).altTexts).toEqual(['Un plan', 'Un logo']);
});

test('a page that cannot be decoded is saved as it is, and the others are tagged', async () => {
  const { build } = await opened(handmade('A1 A2', { A1text: '<</Filter/Unknown>> stream rien' }));
  const { bytes, untaggedPages } = await build(undefined, { tagging: true });
  expect(untaggedPages).toBe(1);
  expect(latin1(bytes)).toContain('stream\nrien');
  expect(readTagTree(await openPdf(bytes)).kids?.[0]?.kids).toMatchObject([
    { role: 'P', content: [{ page: 1, mcid: 0 }] },
  ]);
});

test('a cropped picture is a figure where it is seen, and one that is cropped away is none', async () => {
  const cropped = (clip: string) => `q ${clip} re W n 200 0 0 200 -50 -20 cm ${IMAGE} Q`;
  const A1text = `<<>> stream ${cropped('20 60 40 30')} ${cropped('200 10 40 30')}`;
  const { save, page } = await opened(handmade('A1', { A1text }));
  const { has } = await save([page(0, { altTexts: ['Un plan'] })], { tagging: true });
  const figures = has.tags?.filter(line => line.includes('/Figure'));
  expect(figures).toEqual([expect.stringMatching(/BBox \[20 60 60 90\].*Un plan/)]);
});

test('what clips leave of pictures changes neither their number nor what is said of them', async () => {
  const strip = (clip: string, place: string) => `q ${clip} re W n ${place} cm ${IMAGE} Q`;
  const A1text = [
    strip('200 10 40 30', '50 0 0 50 20 100'),
    // Two parts of one large picture, side by side.
    strip('20 60 40 30', '200 0 0 200 -50 -20'),
    strip('60 60 40 30', '200 0 0 200 -90 -20'),
    // One picture in two strips, of which less is seen.
    strip('120 60 40 10', '50 0 0 20 115 55'),
    strip('120 80 40 10', '50 0 0 20 115 75'),
  ].join(' ');
  const altTexts = ['Rien', 'Un plan', 'Un blason', 'Une carte'];
  let { save, page } = await opened(handmade('A1', { A1text: `<<>> stream ${A1text}` }));
  for (let times = 0; times < 2; times++) {
    const { has, bytes } = await save([page(0, { altTexts })], { tagging: true });
    const figures = has.tags?.flatMap(line => /BBox \[(.*?)\].*Alt u:(.*?) \//.exec(line)?.slice(1).join(' ') ?? []);
    expect(figures).toEqual(['20 60 60 90 Un plan', '60 60 100 90 Un blason', '120 60 160 90 Une carte']);
    ({ save, page } = await opened(bytes));
    expect(page(0).altTexts).toEqual(altTexts);
  }
});

test('a clip that the page leaves in force hides nothing that the editor adds', async () => {
  const { save, page } = await opened(handmade('A1', { A1text: '<<>> stream 0 0 9 9 re W n q 2 0 0 2 0 0 cm' }));
  const binaries = new Map([['photo', photograph(1)]]);
  const { has } = await save([page(0, { objects: [PHOTO] })], { tagging: true }, { binaries });
  expect(has.tags?.filter(line => line.includes('/Figure'))).toEqual([expect.stringContaining('BBox [0 0 300 200]')]);
});

test('our table of contents is one for screen readers too, with an item for each title and its page', async () => {
  const entries = ['Introduction', 'Budget', 'Annexes'].map((title, at) => ({
    title,
    level: 1 + (at % 2),
    pageNumber: at + 2,
    pageId: `p${at}`,
  }));
  const { bytes } = await buildToc({ entries, options: defaultTocOptions() });
  const doc = await openPdf(bytes);
  await autoTag(doc, { layout: true });
  expect(pdfReaders(await doc.save()).aloud()).toBe('H1:Table des matièresTOCTOCIIntroduction2TOCIBudget3TOCIAnnexes4');
});
