import { expect, test } from 'vitest';
import { exportSource } from '../../../../test/exportSource';
import { handmade } from '../../../../test/fixtures/handmade';
import type { DocxPage } from '../../../core/exports/pages/exportPage';
import { textsOf } from '../../../core/exports/structure/noteNumbers';
import { textOf } from '../../../core/exports/structure/runs';
import { structureOf } from '../../../core/exports/structure/structureOf';
import { newRecognitionZone } from '../../../core/ocr/recognitionZones';
import { writeOcrText } from '../../../core/ocr/words/writeOcrText';
import { openPdf } from '../../../core/pdf/openPdf';
import type { OcrWord } from '../../../core/text/ocrWord';
import { type PageReading, readPagesForExport } from './readPagesForExport';
import { writePlainText } from './writePlainText';

const FONT = '/Type/Font/Subtype/Type1/Encoding/WinAnsiEncoding';
/** Each glyph is half as wide as the font size. */
const EVEN = `<<${FONT}/BaseFont/Calibri/FirstChar 0/LastChar 255/Widths[${'500 '.repeat(256)}]>>`;

const sourceOf = (content: string, objects: Record<string, string> = {}) =>
  exportSource(handmade('A', { font: EVEN, Atext: `<<>> stream ${content}`, ...objects }));

/** The page shows this, and is 300 points wide and 200 high. */
async function read(content: string, objects?: Record<string, string>, reading?: PageReading): Promise<DocxPage> {
  const pages = readPagesForExport(await sourceOf(content, objects), { images: false, ...reading });
  return (await pages.next()).value;
}

const text = (x: number, y: number, shown: string, before = '') =>
  `BT ${before} /F 10 Tf 1 0 0 1 ${x} ${y} Tm (${shown}) Tj ET `;
/** As browsers draw it. */
const letters = (x: number, y: number, shown: string) =>
  Array.from(shown, (letter, at) => text(x + 5 * at, y, letter)).join('');
const cellsOf = ({ lines }: DocxPage) => lines.map(({ segments }) => segments.map(({ text }) => text).join(' | '));

test('the vowels of Arabic and Hebrew stay on their letters, though a program has drawn them one by one', async () => {
  const widths = Array.from({ length: 256 }, (_, code) => (code === 0x7a ? 0 : 500)).join(' ');
  const page = await read('BT /F 10 Tf 1 0 0 1 100 100 Tm (z) Tj (B) Tj (C) Tj (z) Tj (A) Tj ET', {
    font: `<<${FONT}/BaseFont/Calibri/FirstChar 0/LastChar 255/Widths[${widths}]/ToUnicode @map>>`,
    map: `<<>> stream 1 begincodespacerange <00> <ff> endcodespacerange 1 beginbfrange <41> <5a> <05d0> endbfrange
      1 beginbfchar <7a> <05b8> endbfchar`,
  });
  expect(cellsOf(page)).toEqual(['אָגבָ']);
});

test.each([
  ['words beside each other', text(20, 100, 'Deux') + text(54, 100, 'mots'), ['Deux mots']],
  ['columns', text(20, 100, 'Deux') + text(56, 100, 'colonnes'), ['Deux | colonnes']],
  [
    'an amount close to another one, drawn letter by letter',
    letters(20, 100, 'Lit bas') + letters(62, 100, '3') + letters(71, 100, '1 249,90'),
    ['Lit bas | 3 | 1 249,90'],
  ],
  [
    'a quantity that nearly touches its price, where spaces are written',
    text(20, 100, 'Lit bas') + text(62, 100, '2') + text(69, 100, '249,90'),
    ['Lit bas | 2 | 249,90'],
  ],
  [
    'thousands of one amount',
    text(20, 100, 'Lit bas') + text(62, 100, '2 ') + text(72, 100, '249,90'),
    ['Lit bas | 2 249,90'],
  ],
  ['a raised letter', text(20, 100, 'n') + text(25, 104, 'o'), ['no']],
  ['lines in another order', text(20, 80, 'bas') + text(20, 120, 'haut'), ['haut', 'bas']],
  ['what lies beside the page', text(-60, 100, 'dehors') + text(280, 100, 'dedans'), ['deda']],
  [
    'a line of another direction',
    `${text(20, 100, 'droit')} BT /F 10 Tf 0 1 -1 0 50 20 Tm (bord) Tj ET`,
    ['droit', 'bord'],
  ],
  [
    'a scan with a stamped number',
    text(20, 20, 'FR-0012') + text(20, 100, 'Texte reconnu', '3 Tr'),
    ['Texte reconnu', 'FR-0012'],
  ],
  [
    'turned headings of columns',
    `${text(20, 180, 'Dossiers des guichets') + text(20, 100, 'Ville')} BT /F 10 Tf 0 1 -1 0 110 100 Tm (Lus) Tj 0 1 -1 0 150 100 Tm (Clos) Tj ET`,
    ['Dossiers des guichets', 'Ville | Lus | Clos'],
  ],
  [
    'a scan that lies askew',
    `1 0.06 -0.06 1 0 0 cm 3 Tr ${text(20, 100, 'Loyer') + text(20, 86, 'Gaz') + text(250, 100, '650') + text(250, 86, '80')}`,
    ['Loyer | 650', 'Gaz | 80'],
  ],
  ['a name under a black box', `${text(20, 100, 'M. Martin, ici')} 34 96 32 14 re f`, ['M. ████, ici']],
  ['a line under a white one', `${text(20, 100, 'Martin')} 1 g 0 90 300 20 re f 0 g ${text(20, 60, 'ici')}`, ['ici']],
  [
    'a text written anew over its box',
    `${text(20, 100, 'ici')} 1 g 0 90 300 20 re f 0 g ${text(20, 100, 'ici')}`,
    ['ici'],
  ],
  ['recognised text under the same seen', text(20, 100, 'Vu') + text(20, 100, 'Vn', '3 Tr'), ['Vu']],
])('%s', async (_, content, lines) => {
  expect(cellsOf(await read(content))).toEqual(lines);
});

test('the space that many programs write where a line wraps is no part of its width', async () => {
  const { lines } = await read(text(20, 100, 'Le bailleur ') + text(20, 80, 'et') + text(30, 80, ' '));
  expect(lines.map(({ segments }) => segments.map(({ width }) => Math.round(width)))).toEqual([[55], [10]]);
});

test('words that are read from the right keep their order, also where one of them has a look of its own', async () => {
  const hebrew = {
    font: `${EVEN.slice(0, -2)}/ToUnicode @map>>`,
    map: '<<>> stream 1 begincodespacerange <00> <ff> endcodespacerange 1 beginbfrange <61> <7a> <05d0> endbfrange',
  };
  const page = await read(text(20, 100, 'dcb', '1 0 0 rg') + text(40, 100, 'fe') + text(55, 100, 'a'), hebrew);
  expect(cellsOf(page)).toEqual(['א הו בגד']);

  // As office programs draw it. At a plain space, other programs would show 357 first.
  const amount = text(60, 100, '13') + text(70, 100, ' ') + text(75, 100, '357');
  const line = await read(text(90, 100, ' cba') + amount + text(40, 100, 'fed '), hebrew);
  expect(cellsOf(line)).toEqual(['אבג 13\xa0357 דהו']);
});

test('a landscape page is turned upright with all that is on it', async () => {
  const link = '/Annots[<</Type/Annot/Subtype/Link/Rect[90 20 100 60]/A<</S/URI/URI(https://a.fr)>>>>]';
  const page = await read(
    '0.5 g 80 10 20 100 re f BT /F 10 Tf 0 1 -1 0 100 20 Tm (Paysage) Tj ET',
    {
      A: `/Rotate 90 ${link}`,
    },
    { origin: true },
  );
  expect(page).toMatchObject({
    width: 200,
    height: 300,
    lines: [{ y: 200, segments: [{ text: 'Paysage', x: 20, width: 35 }] }],
    links: [{ rect: [20, 200, 60, 210], url: 'https://a.fr' }],
    shades: [{ rect: [10, 200, 110, 220] }],
    matrix: [0, -1, 1, 0, 0, 300],
  });
});

test('looks, fills, rules and frames are told, but not what is white on white', async () => {
  const page = await read(
    `0.98 g 0 0 100 50 re f 0 0 1 rg 20 20 50 30 re f 1 0 0 RG 100 100 60 20 re S 0 g 10 60 100 1 re f
     q 0.1 0 0 0.1 0 0 cm /Form Do Q ${text(20, 150, 'Rouge', '1 0 0 rg')}${text(45, 150, 'noir', '0 g')}`,
    {
      resources: '<</Font<</F @font>>/XObject<</Form @form>>>>',
      form: '<</Type/XObject/Subtype/Form/BBox[0 0 999 999]/Matrix[10 0 0 10 0 0]>> stream 0 1 0 rg 200 20 50 30 re f',
    },
  );
  expect(page.lines[0]?.segments[0]?.pieces).toEqual([
    { text: 'Rouge', color: 'FF0000', font: 'Calibri', size: 10 },
    { text: 'noir', font: 'Calibri', size: 10 },
  ]);
  expect(page.shades).toEqual([
    { rect: [20, 20, 70, 50], color: '0000FF' },
    { rect: [200, 20, 250, 50], color: '00FF00' },
  ]);
  expect(page.boxes).toEqual([{ rect: [100, 100, 160, 120], color: 'FF0000' }]);
  expect(page.rules).toEqual([{ y: 60.5, x1: 10, x2: 110, color: '000000' }]);
});

test('a fill that shines through is as light as it looks, and a shadow behind a mask is none', async () => {
  const states = '/Resources<</Font<</F @font>>/ExtGState<</Half<</ca 0.5>>/Mask<</SMask<</S/Alpha>>>>>>>>';
  const page = await read(`q /Half gs 10 10 60 20 re f Q q /Mask gs 10 60 60 20 re f Q`, { A: states });
  expect(page.shades).toEqual([{ rect: [10, 10, 70, 30], color: '808080' }]);
});

test('a chart becomes a graphic with its labels, and a table of rules does not', async () => {
  const bars = [20, 40, 60, 80].map(x => `${x} 50 15 ${x} re f`).join(' ');
  const axis = '15 49 90 1 re f';
  const rules = [120, 140, 160].map(y => `150 ${y} 100 0.5 re f`).join(' ');
  const { graphics } = await read(
    `${axis} ${bars} ${text(20, 40, '2023')} ${rules} ${text(160, 145, 'Total')}`,
    {},
    {
      graphics: true,
    },
  );
  expect(graphics).toEqual([[13, 35.5, 107, 132]]);
});

const boxes = (...rects: readonly string[]) => rects.map(rect => `${rect} re f`).join(' ');
const round = (x: number, top: number) =>
  `${x} 50 m ${x} ${top - 5} l ${x} ${top} ${x + 15} ${top} ${x + 15} ${top - 5} c ${x + 15} 50 l f `;
test.each([
  ['bars with round ends', round(20, 110) + round(45, 80) + round(70, 130), [[18, 48, 87, 132]]],
  ['bars that stand on one line', boxes('20 50 15 60', '45 50 15 30', '70 50 15 80'), [[18, 48, 87, 132]]],
  ['bars that begin at one edge', boxes('50 50 60 15', '50 75 30 15', '50 100 80 15'), [[48, 48, 132, 117]]],
  ['boxes of a form', `0.9 0.95 1 rg ${boxes('50 50 60 15', '50 75 30 15', '50 100 80 15')}`, []],
  ['covered lines', `0 g ${boxes('50 50 60 15', '50 75 30 15', '50 100 80 15')}`, []],
  ['cells of a table', boxes('50 50 80 15', '50 75 80 15', '50 100 80 15'), []],
  ['fills behind texts', boxes('50 50 60 15', '50 75 30 15', '50 100 80 15') + text(55, 79, 'Lu'), []],
  ['bands at the edge of the page', boxes('0 50 60 15', '0 75 30 15', '0 100 80 15'), []],
])('only a chart without an axis is a graphic: %s', async (_, content, expected) => {
  expect((await read(`0 0.4 0.8 rg ${content}`, {}, { graphics: true })).graphics).toEqual(expected);
});

test('bullets that are drawn become signs, and boxes to tick do not', async () => {
  const disc = (x: number, y: number) =>
    `${x} ${y} m ${x} ${y + 2} ${x + 4} ${y + 2} ${x + 4} ${y} c ${x + 4} ${y - 2} ${x} ${y - 2} ${x} ${y} c f `;
  const tick = (y: number) => `20 ${y} 5 5 re S 21 ${y + 1} 3 3 re f `;
  const content =
    [160, 140].map(y => disc(20, y + 3) + text(32, y, 'Point')).join('') +
    disc(20, 123) +
    text(60, 120, 'Loin') +
    [80, 60].map(y => tick(y) + text(32, y, 'Oui')).join('');
  const lines = ['• Point', '• Point', 'Loin', 'Oui', 'Oui'];
  const page = await read(content, {}, { words: true });
  expect([cellsOf(page), page.words?.map(({ text }) => text)]).toEqual([lines, lines]);
  const items = structureOf([page]).pages[0]?.items.flatMap(item => (item.kind === 'text' ? item.paragraphs : []));
  expect(items?.map(({ role }) => role)).toEqual(['li', 'li', undefined, undefined, undefined]);
});

test('lines drawn around texts make the cells of a table, also of empty ones and of those that cover others', async () => {
  const level = [160, 140, 120, 100].map(y => `20 ${y} 200 0.5 re f`).join(' ');
  const upright = '20 100 m 20 160 l S 220 100 m 220 160 l S 120 100 m 120 140 l S';
  const words = text(80, 145, 'Lots et montants') + text(24, 125, 'Travaux de gros oeu') + text(122, 125, '12');
  const page = await read(`${level} ${upright} ${words} ${text(20, 60, 'Total')}`);
  const [first] = structureOf([page]).pages;
  expect(first?.items.map(({ kind }) => kind)).toEqual(['table', 'text']);
  const [item] = first?.items ?? [];
  const rows = item?.kind === 'table' ? item.table.rows : [];
  expect(rows.map(({ cells }) => cells.map(({ runs, span }) => `${span} ${textOf(runs)}`))).toEqual([
    ['2 Lots et montants'],
    ['1 Travaux de gros oeu', '1 12'],
    ['1 ', '1 '],
  ]);
});

test('raised letters and those of another size keep their look', async () => {
  const small = (x: number, y: number, shown: string) => text(x, y, shown).replace('10 Tf', '6 Tf');
  const page = await read(text(20, 100, '50 m') + small(40, 104, '2') + small(46, 100, 'environ'));
  const pieces = page.lines[0]?.segments[0]?.pieces?.map(({ text, size, script }) => [text.trim(), size, script]);
  expect(pieces).toEqual([
    ['50 m', 10, undefined],
    ['2', 10, 'super'],
    ['environ', 6, undefined],
  ]);
});

test('zones say what is left out and what is a table', async () => {
  const zones = [newRecognitionZone([0, 90, 300, 120], 'ignore'), newRecognitionZone([0, 40, 300, 200], 'table')];
  const page = await read(
    text(20, 100, 'ignore') + text(20, 50, 'lu') + text(20, 20, 'hors zone'),
    {},
    { zones: [zones] },
  );
  expect([cellsOf(page), page.tables]).toEqual([['lu'], [[0, 40, 300, 200]]]);
});

test('tags tell headings, numbered items and the cells of tables', async () => {
  const parts = [
    ['Titre', 20, 180],
    ['1.', 20, 150],
    ['Point', 40, 150],
    ['Nom', 20, 100],
    ['Age', 36, 100],
  ] as const;
  const page = await read(
    parts.map(([shown, x, y], mcid) => `/P <</MCID ${mcid}>> BDC ${text(x, y, shown)} EMC`).join(' '),
    {
      A: '/StructParents 0',
      catalog: '/MarkInfo<</Marked true>>/StructTreeRoot @tree',
      tree: '<</Type/StructTreeRoot/K[@title @list @table]/ParentTree<</Nums[0[@title @label @body @name @age]]>>/RoleMap<</Titre/H2>>>>',
      title: '<</S/Titre/P @tree/K 0>>',
      list: '<</S/L/P @tree/K[@item]>>',
      item: '<</S/LI/P @list/K[@label @body]>>',
      label: '<</S/Lbl/P @item/K 1>>',
      body: '<</S/LBody/P @item/K 2>>',
      table: '<</S/Table/P @tree/K[@row]>>',
      row: '<</S/TR/P @table/K[@name @age]>>',
      name: '<</S/TH/P @row/K 3/A<</O/Table/ColSpan 2>>>>',
      age: '<</S/TD/P @row/K 4>>',
    },
  );
  expect(cellsOf(page)).toEqual(['Titre', 'Point', 'Nom | Age']);
  expect(page.lines.map(({ tag }) => tag?.role)).toEqual(['h2', 'ol', undefined]);
  expect(page.lines[2]?.segments.map(({ cell }) => cell)).toMatchObject([
    { row: 0, column: 0, span: 2, header: true, columns: 3 },
    { row: 0, column: 2, span: 1, header: false, columns: 3 },
  ]);
});

test.each([
  ['tagged', true],
  ['changed since it was tagged', false],
])('a table with lines around its cells keeps cells and lines, if it was %s', async (_, isTagged) => {
  const lines = [
    ...[160, 140, 120].map(y => `20 ${y} 160 0.5 re f`),
    ...[20, 40, 180].map(x => `${x} 120 0.5 40 re f`),
  ].join(' ');
  const parts = [text(24, 145, '10'), text(43, 145, 'Ramonage'), text(24, 125, '11'), text(43, 125, 'Entretien')];
  const tagged = parts.map((part, mcid) => (isTagged ? `/P <</MCID ${mcid}>> BDC ${part} EMC` : part));
  const page = await read(`${lines} ${tagged.join(' ')}`, {
    A: '/StructParents 0',
    catalog: '/MarkInfo<</Marked true>>/StructTreeRoot @tree',
    tree: '<</Type/StructTreeRoot/K[@table]/ParentTree<</Nums[0[@a @b @c @d]]>>>>',
    table: '<</S/Table/P @tree/K[@row @next]>>',
    row: '<</S/TR/P @table/K[@a @b]>>',
    next: '<</S/TR/P @table/K[@c @d]>>',
    a: '<</S/TD/P @row/K 0>>',
    b: '<</S/TD/P @row/K 1>>',
    c: '<</S/TD/P @next/K 2>>',
    d: '<</S/TD/P @next/K 3>>',
  });
  const [item] = structureOf([page]).pages[0]?.items ?? [];
  const table = item?.kind === 'table' ? item.table : undefined;
  expect(table?.borders).toBe('all');
  expect(table?.rows.map(({ cells }) => cells.map(({ runs }) => textOf(runs)))).toEqual([
    ['10', 'Ramonage'],
    ['11', 'Entretien'],
  ]);
});

test('of tags that the program has made by itself, those of the user’s zones count', async () => {
  const list = (name: string, more = '') => ({
    [name]: `<</S/L/P @document/K[@${name}Item]${more}>>`,
    [`${name}Item`]: `<</S/LI/P @${name}/K[@${name}Body]>>`,
    [`${name}Body`]: `<</S/LBody/P @${name}Item>>`,
  });
  const { lines } = await read(
    [150, 100].map((y, mcid) => `/P <</MCID ${mcid}>> BDC ${text(20, y, 'Point')} EMC`).join(' '),
    {
      A: '/StructParents 0',
      catalog: '/StructTreeRoot @tree',
      tree: '<</Type/StructTreeRoot/OPdfAutoTag true/K[@document]/ParentTree<</Nums[0[@guessBody @zoneBody]]>>>>',
      document: '<</S/Document/P @tree/K[@guess @zone]>>',
      ...list('guess', '/OPdfZone(auto-l1)'),
      ...list('zone', '/OPdfZone(z1)'),
    },
  );
  expect(lines.map(({ tag }) => tag?.role)).toEqual([undefined, 'li']);
});

test('text beside a table that runs upwards is in the text too, on a line of its own', async () => {
  const turned = 'BT /F 10 Tf 0 1 -1 0 30 90 Tm (Ressources) Tj ET';
  const source = await sourceOf(`${text(50, 120, 'Salaires et pensions')} ${text(50, 60, 'Total')} ${turned}`);
  const { bytes } = await writePlainText(source, { stripEdges: false, encoding: 'utf8' });
  expect(new TextDecoder().decode(bytes).split('\r\n')).toEqual([
    '--- Page 1 ---',
    'Salaires et pensions',
    'Ressources',
    'Total',
    '',
  ]);
});

test('text is written with the marks of its pages, for old programs too', async () => {
  const source = await sourceOf(text(20, 100, 'Pay\\351 5 \\200'));
  const utf8 = await writePlainText(source, { stripEdges: false, encoding: 'utf8' });
  expect(new TextDecoder('utf-8', { ignoreBOM: true }).decode(utf8.bytes)).toBe('\ufeff--- Page 1 ---\r\nPayé 5 €\r\n');
  const ansi = await writePlainText(source, { stripEdges: false, encoding: 'ansi' });
  expect(Buffer.from(ansi.bytes).toString('latin1')).toBe('--- Page 1 ---\r\nPay\xe9 5 \x80\r\n');
  expect(ansi).toMatchObject({ lost: 0, isEmpty: false });
});

/** Capitals of the font G tell nothing. */
const UNTOLD = {
  resources: '<</Font<</F @font/G @untold>>>>',
  untold: `${EVEN.slice(0, -2)}/ToUnicode @capitals>>`,
  capitals: '<<>> stream begincodespacerange <00> <ff> endcodespacerange beginbfrange <41> <5a> <e000> endbfrange',
};
const untold = (x: number, y: number, shown: string) => text(x, y, shown).replace('/F', '/G');
const recognised = (x: number, y: number, shown: string) => `q ${text(x, y, shown, '3 Tr')} Q `;

test.each([
  ['text that no font tells is missing, and told', untold(20, 100, 'MADAME'), ['Titre'], [0]],
  [
    'recognised words take its place',
    recognised(20, 100, 'Madame') + untold(20, 100, 'MADAME   A'),
    ['Titre', 'Madame'],
    [],
  ],
  [
    'and that of a few letters in a line',
    recognised(40, 100, 'office') + untold(20, 100, 'les oFFice ici'),
    ['Titre', 'les office ici'],
    [],
  ],
  [
    'and that of a word in two fonts, of which one can be read',
    text(20, 100, 'M. Lefeb') +
      untold(60, 100, 'VRE') +
      text(75, 100, 'Durand ici') +
      recognised(35, 100, 'LefebvreDurand'),
    ['Titre', 'M. LefebvreDurand ici'],
    [],
  ],
  ['bullets are no text', untold(20, 100, 'A') + text(30, 100, 'Madame'), ['Titre', '\ue000 Madame'], []],
])('%s', async (_, content, lines, lost) => {
  const source = await sourceOf(text(20, 150, 'Titre') + content, UNTOLD);
  const { value } = await readPagesForExport(source, { images: false }).next();
  expect(cellsOf(value)).toEqual(lines);
  expect([...source.lostText.keys()]).toEqual(lost);
});

test('words in a slant are told to be missing, but neither signs nor what lies a little askew', async () => {
  const slanted = (shown: string, matrix: string) => `BT /F 10 Tf ${matrix} 90 90 Tm (${shown}) Tj ET `;
  const lostOf = async (content: string) => {
    const source = await sourceOf(text(20, 150, 'Titre') + content);
    await writePlainText(source, { stripEdges: false, encoding: 'utf8' });
    return [...source.lostText].map(([index, areas]) => [index, areas.map(({ isSlanted }) => isSlanted)]);
  };
  expect(await lostOf(slanted('Janvier', '.7 .7 -.7 .7'))).toEqual([[0, [true]]]);
  expect(await lostOf(slanted('---', '.7 .7 -.7 .7') + slanted('Recu', '1 .1 -.1 1'))).toEqual([]);
});

test('where text alone is exported, a scan is told to be missing', async () => {
  const source = await sourceOf('300 0 0 200 0 0 cm /Scan Do', {
    resources: '<</XObject<</Scan @scan>>>>',
    scan: '<</Subtype/Image/Width 1/Height 1/BitsPerComponent 8/ColorSpace/DeviceGray>> stream x',
  });
  await writePlainText(source, { stripEdges: false, encoding: 'utf8' });
  expect([...source.lostText]).toEqual([[0, []]]);
});

test('the sign of a note stays in its own line beside another column, and leads to a note whose own sign is not raised', async () => {
  const small = (x: number, y: number, shown: string) => text(x, y, shown).replace('/F 10', '/F 6');
  const page = await read(
    [
      ...[150, 138, 126].map(y => text(20, y, 'Une ligne de gauche')),
      ...[text(160, 154, 'La salle a 45 m'), small(235, 158, '2'), text(160, 142, 'et plus'), small(195, 146, '1')],
      ...[text(160, 130, 'de place'), small(200, 134, '2')],
      ...[small(20, 50, '1Voir le plan.'), small(20, 43, '2 Article 9.')],
    ].join(' '),
  );
  const items = structureOf([page]).pages.flatMap(({ items }) => items);
  const runs = items.flatMap(textsOf).flatMap(({ runs }) => runs);
  expect(runs.map(({ text, note }) => (note ? `[${textOf(note.runs)}]` : text)).join('|')).toBe(
    'Une ligne de gauche|La salle a 45 m|2|Une ligne de gauche|et plus|[Voir le plan.]|Une ligne de gauche|de place|[Article 9.]',
  );
});

test('a word stays apart from the sign of a note that ends the line above it', async () => {
  const small = (x: number, y: number, shown: string) => text(x, y, shown).replace('/F 10', '/F 6');
  const lines = [
    text(20, 150, 'Le bail est conclu'),
    small(110, 154, '1'),
    text(20, 138, 'pour neuf ans'),
    small(20, 50, '1 Article 9.'),
  ];
  const [first] = structureOf([await read(lines.join(' '))]).pages.flatMap(({ items }) => items.flatMap(textsOf));
  expect(first?.runs.map(({ text, note }) => (note ? '[]' : text)).join('')).toBe('Le bail est conclu[] pour neuf ans');
});

test('recognised lines that are nearly as large as most have one size, and their items are whole', async () => {
  const line = (y: number, size: number, shown: string) => text(20, y, shown, '3 Tr').replace('/F 10', `/F ${size}`);
  const page = await read(
    [
      line(170, 14, 'Beschluss'),
      line(150, 10, '1. Der Vater nimmt die Kinder an jedem Freitag,'),
      line(138, 10.6, '16.00 Uhr, zu sich. Der Unterhalt wird ab dem'),
      line(126, 10, '1. Mai 2027 gezahlt.'),
      line(114, 9.4, '2. Die Kosten werden aufgehoben.'),
    ].join(' '),
  );
  const paragraphs = structureOf([page]).pages.flatMap(({ items }) => items.flatMap(textsOf));
  expect(paragraphs.map(({ size, runs }) => `${size} ${textOf(runs)}`)).toEqual([
    '14 Beschluss',
    '10 Der Vater nimmt die Kinder an jedem Freitag, 16.00 Uhr, zu sich. Der Unterhalt wird ab dem 1. Mai 2027 gezahlt.',
    '10 Die Kosten werden aufgehoben.',
  ]);
});

test('on a scan, an amount stands in its column whatever sign is beside it, and specks make none', async () => {
  const lines = [
    'Total HT                 62,50',
    'TVA 20 %                 12,50',
    'Remise 5 %              - 3,10',
    ';        Payé le 3 mai',
  ];
  const words = lines.flatMap((line, row) =>
    Array.from(line.matchAll(/\S+/g), ({ 0: text, index }): OcrWord => {
      const [x, bottom] = [20 + 6 * index, 150 - 14 * row];
      return { text, rect: [x, bottom, x + 5.5 * text.length, bottom + 7] };
    }),
  );
  const doc = await openPdf(handmade('A', { Atext: '<<>> stream ', A: '' }));
  await writeOcrText(doc, doc.getPage(0), words);
  const pages = readPagesForExport(await exportSource(await doc.save()), { images: false });
  expect(cellsOf((await pages.next()).value)).toEqual([
    'Total HT | 62,50',
    'TVA 20 % | 12,50',
    'Remise 5 % | - 3,10',
    '; Payé le 3 mai',
  ]);
});
