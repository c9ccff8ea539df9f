import { expect, test } from 'vitest';
import { evenFont, japaneseFont, pageWith, readWithEngineCMaps } from '../../../../test/fixtures/textPages';
import { editableBlocks } from '../edits/writing/printedUnderlines';
import type { OcrWord } from '../ocrWord';
import { readPageText } from '../readPageText';
import { isUnreadableText, recognizedBlockText } from '../unreadableText';
import { buildLines } from './buildLines';
import { lineText } from './cells';
import { flowOf } from './flow';
import { type TextBlock, textBlocks } from './textBlocks';

readWithEngineCMaps();

const Font = { F: evenFont(), G: evenFont(), B: evenFont({ BaseFont: 'Times-Bold' }), V: japaneseFont('Identity-V') };

/** At size 10, so that each glyph is 5 points wide. */
const read = (content: string) => readPageText(pageWith(`BT /F 10 Tf 12 TL ${content} ET`, { Font }));
const blocksOf = (content: string) => textBlocks(read(content));

/** Lines 12 points apart, each indented by its leading spaces. */
function paragraph(lines: string[]) {
  const shown = lines.map((line, row) => `1 0 0 1 ${5 * line.search(/\S/)} ${-12 * row} Tm (${line.trim()}) Tj`);
  const blocks = blocksOf(shown.join(' '));
  expect(blocks).toHaveLength(1);
  return blocks[0] as TextBlock;
}

test.each([
  ['(a) Tj 5.5 0 Td (b) Tj 8 0 Td (c) Tj 25 0 Td (d) Tj', 'ab c|d'],
  ['(a ) Tj 13 0 Td (b) Tj', 'a b'],
  ['(a ) Tj [500 (b )] TJ /G 10 Tf [500 (-)] TJ', 'ab-'],
  ['(ab) Tj 5 0 Td (c) Tj', 'ab|c'],
  ['(a) Tj /F 7 Tf 5 3 Td (b) Tj 4 4 Td (c) Tj', 'ab|c'],
  ['(a) Tj /F 5.8 Tf 5 3 Td (b) Tj /F 10 Tf 3 -3 Td (c) Tj', 'abc'],
  ['(a) Tj /F 7 Tf 5 4.6 Td (b) Tj /F 10 Tf 3.5 -4.6 Td (c) Tj', 'abc'],
  ['/F 5.8 Tf 0 3 Td (1) Tj /F 10 Tf 3 -3 Td (b) Tj', '1b'],
  ['/F 8.3 Tf 0 3 Td (1) Tj /F 10 Tf 4.5 -3 Td (b) Tj', '1b'],
  ['(a) Tj /F 5 Tf 5 3 Td (1) Tj /F 10 Tf 4 -3 Td (2 b) Tj', 'a|1|2 b'],
  ['(a) Tj /F 20 Tf (b) Tj', 'a|b'],
  ['(a) Tj 0 1 -1 0 5 0 Tm (b) Tj', 'a|b'],
  ['(t\\264) Tj 5 0 Td (et) Tj', 'tét'],
  ['(abc) Tj 21 0 Td (d e) Tj 24 0 Td (f) Tj', 'abc|d e|f'],
  ['(9 \\200) Tj 19.5 0 Td (en attente) Tj', '9 €|en attente'],
  ['(1.) Tj 16 0 Td (d e) Tj 21 0 Td (....) Tj 26 0 Td (9) Tj', '1. d e .... 9'],
  ['(Nguy) Tj 25 0 Td (n, 12) Tj /B 10 Tf -5 0 Td (e) Tj 60 0 Td (fin) Tj', 'Nguyen, 12|fin'],
  ['(12) Tj 23 0 Td (1 249,90) Tj 58 0 Td (d e) Tj', '12|1 249,90|d e'],
  ['(3) Tj 12 0 Td (1) Tj 7 0 Td (249,90) Tj 58 0 Td (d e) Tj', '3|1 249,90|d e'],
  ['(12) Tj 14 0 Td (000) Tj 60 0 Td (d e) Tj', '12 000|d e'],
  ['(06) Tj 14 0 Td (12) Tj 60 0 Td (d e) Tj', '06 12|d e'],
  ['20 0 Td (adec est) Tj -20 0 Td (Kerv) Tj', 'Kervadec est'],
])('the lines of %s are %j, however often they are built', (content, expected) => {
  const { runs } = read(content);
  const lines = () => buildLines(runs).map(line => lineText(line.cells));
  expect([lines().join('|'), lines().join('|')]).toEqual([expected, expected]);
});

/** Each line is a list of words, and where each begins. */
const rows = (...lines: [number, string][][]) =>
  lines.map((words, row) => words.map(([x, word]) => `1 0 0 1 ${x} ${-12 * row} Tm (${word}) Tj`).join(' ')).join(' ');
const full = 'un texte de vingt-deux'; // 110 points wide

test.each([
  [
    'a widely spaced line of justified text',
    [
      [0, 'sera'],
      [45, 'ouvert'],
      [100, 'ce'],
    ],
    'exceptionnellement',
    'sera ouvert ce',
  ],
  [
    'one with a space that keeps its width',
    [
      [0, 'le'],
      [35, '5'],
      [45, 'mai'],
      [85, 'avant'],
    ],
    'exceptionnellement',
    'le 5 mai avant',
  ],
  [
    'a row of a table, wherever its rules are',
    [
      [0, 'nom'],
      [30, 'ville'],
      [100, 'ce'],
    ],
    'exceptionnellement',
    'nom|ville|ce',
  ],
  [
    'a row of a table that begins with its number',
    [
      [0, '2'],
      [10, 'Ariane'],
      [95, '8,1'],
    ],
    'exceptionnellement',
    '2 Ariane|8,1',
  ],
  [
    'rows of two words each',
    [
      [0, 'Jeudi'],
      [80, 'fermée'],
    ],
    'Exceptionnellement',
    'Jeudi|fermée',
  ],
  [
    'a line of two words in a text',
    [
      [0, 'jeudi'],
      [80, 'fermée'],
    ],
    'exceptionnellement',
    'jeudi fermée',
  ],
  [
    'a line that had room for the next word',
    [
      [0, 'Total'],
      [85, '1 200'],
    ],
    'Merci',
    'Total|1 200',
  ],
  [
    'a line that ends elsewhere',
    [
      [0, 'sera'],
      [45, 'ouvert'],
      [100, 'ces'],
    ],
    'exceptionnellement',
    'sera|ouvert|ces',
  ],
] as [string, [number, string][], string, string][])('%s', (_, words, next, expected) => {
  const { runs } = read(rows([[0, full]], words, [[0, `${next} les `]]));
  const found = buildLines(runs).map(line => lineText(line.cells));
  expect(found.slice(1, -1).join('|')).toBe(expected);
});

test.each([
  ["(a) ' (b) ' (c) ' 30 TL (d) '", 'a\nb\nc|d'],
  ["(a) ' 20 TL (b) ' 12 TL (c) ' (d) '", 'a|b\nc\nd'],
  ["(a) ' (b) ' 16 TL (c) '", 'a\nb|c'],
  ["16 TL (a) ' (b) ' (c) ' 12 TL (d) '", 'a\nb|c\nd'],
  [
    "16 TL (Mairie) ' (Madame,) ' (voici que) ' 12 TL (tout est) ' (fini ici) '",
    'Mairie|Madame,|voici que\ntout est\nfini ici',
  ],
  ["25 0 Td (a) ' -25 0 Td (b) ' -10 0 Td (c) ' 45 0 Td (d) '", 'a\nb\nc|d'],
  ["(a) ' /B 10 Tf (b) ' /B 10.1 Tf (c) '", 'a|b|c'],
  ["(a) ' /G 10 Tf (b) '", 'a\nb'],
  ["/B 10 Tf (a) ' /F 10 Tf (bb) Tj (c) '", 'abb\nc'],
  [
    "(Statuts de la compagnie des eaux au) ' 47.5 0 Td (capital de mille) '",
    'Statuts de la compagnie des eaux au\ncapital de mille',
  ],
  ["(Mme Anne Dupont) ' 45 0 Td (Nantes) '", 'Mme Anne Dupont\nNantes'],
  ["(1 250 000,00 $) ' 45 0 Td (12,5 $) '", '1 250 000,00 $|12,5 $'],
  [
    "70 0 Td (le trois mai) ' -70 0 Td (Le maire de la commune dit) ' (ce que le conseil a voulu.) '",
    'le trois mai|Le maire de la commune dit\nce que le conseil a voulu.',
  ],
  ['/V 10 Tf <034b034d> Tj -12 0 Td <034f> Tj', 'あい\nう'],
])('the blocks of %s are %j', (content, expected) => {
  expect(
    blocksOf(content)
      .map(block => block.text)
      .join('|'),
  ).toBe(expected);
});

const long = 'une ligne dont le texte est plein et qui va au bout de la page';

test.each([
  [
    'begins with a name in bold',
    `/B 10 Tf (${'M'.repeat(40)}) Tj /F 10 Tf (, habitant au bourg) Tj T* (${long}) Tj`,
    1,
  ],
  ['begins below a title in bold', `/B 10 Tf (${long}) Tj /F 10 Tf T* (${long}) Tj`, 2],
  ['has double line spacing', `24 TL (${long}) Tj T* (${long}) Tj T* (et finit) Tj`, 1],
  ['ends, and double line spacing goes on', `24 TL (${long}) Tj T* (et finit.) Tj T* (${long}) Tj`, 2],
  ['is a cell of a table with high rows', '24 TL (oui) Tj T* (non) Tj T* (oui) Tj', 3],
])('a text that %s', (_, content, count) => expect(blocksOf(content)).toHaveLength(count));

test.each([
  [['abc'], 'left'],
  [['abc', 'abc'], 'left'],
  [['abc', 'abcde', 'a'], 'left'],
  [['  abc', 'abcde', 'a'], 'justify'],
  [['abc', 'a'], 'justify'],
  [['ab cd ef', 'a'], 'left'],
  [[' abc', 'abcde', '  a'], 'center'],
  [['  abc', 'abcde'], 'right'],
  [['  abc', 'abcde', 'edcba'], 'justify'],
  [['a'.repeat(60), `b${'a'.repeat(59)}`], 'left'],
])('%j is aligned %s', (lines, align) => expect(paragraph(lines).align).toBe(align));

test('two full lines that end together are justified', () => {
  const spread = `1.25 Tw (${'a'.repeat(56)} a a) Tj 0 Tw T* (${'a'.repeat(60)}) Tj`;
  expect(blocksOf(spread)).toMatchObject([{ align: 'justify' }]);
});

test.each([
  [['un bon exem-', 'ple de vrai', 'texte coupé'], 'un bon exemple de vrai texte coupé'],
  [['un bon exem- ', 'ple de vrai', 'texte coupé'], 'un bon exemple de vrai texte coupé'],
  [['voici Jean-', 'Pierre'], 'voici Jean-Pierre'],
  [['oui, peut-', 'être ceux-', 'ci aussi'], 'oui, peut-être ceux-ci aussi'],
  [['viele Vor-', 'und Nachteile'], 'viele Vor- und Nachteile'],
  [['Mme Dupont', '2 rue Foch', 'Nantes'], 'Mme Dupont\n2 rue Foch\nNantes'],
  [['voici Mme', 'Dupont et', 'sa fille,', 'son gendre'], 'voici Mme Dupont et sa fille, son gendre'],
  [
    [
      'Ici commence un texte tout à fait plein',
      'et dont chaque ligne va jusqu au 5 mars',
      '2027. Le maire en a ensuite décidé ici,',
      'et finit tout au bout de ces six lignes',
      'comme ici',
    ],
    'Ici commence un texte tout à fait plein et dont chaque ligne va jusqu au 5 mars 2027. Le maire en a ensuite décidé ici, et finit tout au bout de ces six lignes comme ici',
  ],
  [['Il a deux mois.', 'Il peut payer.'], 'Il a deux mois.\nIl peut payer.'],
  [['un carnet bleu', 'une gomme verte'], 'un carnet bleu\nune gomme verte'],
  [['fin.', 'Un long début'], 'fin.\nUn long début'],
  [
    [
      'Ici commence un texte tout à fait plein',
      'et dont chaque ligne est remplie, ici !',
      '  Une autre phrase commence en retrait,',
      'et finit tout au bout de ces six lignes',
      'comme ici',
    ],
    'Ici commence un texte tout à fait plein et dont chaque ligne est remplie, ici !\nUne autre phrase commence en retrait, et finit tout au bout de ces six lignes comme ici',
  ],
  [['vers Boulogne-', 'sur-Mer, deman-', 'de-t-il'], 'vers Boulogne-sur-Mer, demande-t-il'],
  [['Titre . . . . 12.', 'Suite de tout'], 'Titre . . . . 12.\nSuite de tout'],
  [['Titre .... 12', 'Suite'], 'Titre .... 12\nSuite'],
  [['Loyer .... 1 386,00 \\200', 'Cantine .... 214,60 \\200'], 'Loyer .... 1 386,00 €\nCantine .... 214,60 €'],
  [
    ['la liste :', '\\225un et un', '2\\) et deux', 'a. et puis', 'le reste'],
    'la liste :\n•un et un\n2) et deux\na. et puis\nle reste',
  ],
])('%j runs as %j', (lines, text) => expect(paragraph(lines).flowText).toBe(text));

test('a typographic hyphen parts a word like the one of the keyboard', () => {
  const H = evenFont({ Encoding: { Differences: [1, 'hyphentwo'] } });
  const page = pageWith("BT /H 10 Tf 12 TL (dans la com\\1) Tj (mune aussi) ' ET", { Font: { H } });
  expect(textBlocks(readPageText(page)).map(({ flowText }) => flowText)).toEqual(['dans la commune aussi']);
});

test('a hyphen goes that the file calls a soft one, whatever the word', () => {
  const soft = '/Span <</ActualText <feff00ad>>> BDC (-) Tj EMC';
  expect(blocksOf(`(la mairie d'Orben) Tj ${soft} (on aussi) '`).map(({ flowText }) => flowText)).toEqual([
    "la mairie d'Orbenon aussi",
  ]);
});

test('every unit of the running text keeps its style', () => {
  const { runs } = read("(1) Tj /F 7 Tf 5 3 Td (er) Tj /F 10 Tf 7 -3 Td ( ma-) Tj -12 -12 Td (ri) Tj (-x) '");
  const flow = flowOf(buildLines(runs));
  expect(flow).toMatchObject({ text: '1er mari\n-x', starts: [0, 6, 9] });
  expect(flow.styles.map(style => runs.findIndex(run => run.style === style))).toEqual([
    0, 1, 1, 2, 2, 2, 3, 3, -1, 4, 4,
  ]);
});

test.each(['/F 7 Tf 5 3 Td (er) Tj /F 10 Tf 7 -3 Td', '/F 7 Tf 3 Ts (er) Tj /F 10 Tf 0 Ts'])(
  'raised letters keep their height, written as %s',
  raised => {
    const [block] = blocksOf(`(1) Tj ${raised} ( mari) Tj`);
    expect(block?.spans.filter(({ rise }) => rise)).toMatchObject([{ start: 1, end: 3, rise: 3 }]);
  },
);

test('a block is described by most of its glyphs, and boxed around all', () => {
  const [block] = blocksOf("0 1 -1 0 100 0 Tm /B 10 Tf 4 Ts (a) Tj 0 Ts /F 10 Tf 1 0 0 rg (bcd ) Tj 15 TL (ef) '");
  expect(block).toMatchObject({
    key: '6.0',
    runs: ['6.0', '10.0', '12.0'],
    lines: [
      { text: 'abcd ', origin: [100, 0], width: 20 },
      { text: 'ef', origin: [115, 0], width: 10 },
    ],
    bbox: [88, 0, 117, 25],
    fontName: 'Even',
    bold: false,
    color: [1, 0, 0],
    fontSize: 10,
    angle: 90,
    lineSpacing: 15,
    mixed: true,
    spans: [
      { start: 0, end: 1, family: 'times', bold: true, color: [0, 0, 0] },
      { start: 1, end: 5, bold: false },
      { start: 6, end: 8, size: 10 },
    ],
  });
});

test.each([
  ['\ue000 \ufffd\x01a', true],
  ['\ue000 😀', false],
  [' \n', false],
])('%j is unreadable: %s', (text, unreadable) => expect(isUnreadableText(text)).toBe(unreadable));

test('recognised words take the place of a block’s text, line by line', () => {
  const word = (text: string, x: number, baseline: number): OcrWord => ({
    text,
    rect: [x, baseline, x + 10, baseline + 7],
  });
  const words = [word('deux', 20, 0), word('un', 0, 0), word('trois', 0, -12), word('et', 0, -24), word('Fin', 0, -36)];
  const beside = [word('loin', 60, 0), word('bas', 0, -52)];
  const block = paragraph(['xxxx xxx', 'xxxx xxx', 'xx', 'Xx']);
  expect(recognizedBlockText(block, [...words, ...beside])).toBe('un deux trois et\nFin');
  expect(recognizedBlockText(block, beside)).toBeNull();
  expect(recognizedBlockText({ ...block, angle: 2 }, words)).toBeNull();
});

test.each([
  ['a title right above a table', '0 -4 80 0.5 re f', ['Titre', 'Papier', 'Prix']],
  [
    'a title right above a table with rules for each cell',
    '0 -4 40 0.5 re f 40.5 -4 40 0.5 re f',
    ['Titre', 'Papier', 'Prix'],
  ],
  ['an underlined word above a text in two columns', '0 -2 25 0.5 re f', ['Titre\nPapier', 'Prix']],
])('%s', (_, drawn, expected) => {
  const shown = `BT /F 10 Tf ${rows(
    [[0, 'Titre']],
    [
      [0, 'Papier'],
      [50, 'Prix'],
    ],
  )} ET ${drawn}`;
  const text = readPageText(pageWith(shown, { Font }));
  for (const blocks of [textBlocks(text), editableBlocks(text)])
    expect(blocks.map(({ flowText }) => flowText)).toEqual(expected);
});

test.each([
  ['a rule between two rows parts the cells of each column', '0 -4 90 0.5 re f', ['Halle', 'Poste', 'Papier', 'Encre']],
  ['a line under a text does not', '2 -4 28 0.5 re f', ['Halle\nPoste', 'Papier\nEncre']],
])('%s', (_, drawn, expected) => {
  const column = (x: number, [first, second]: [string, string]) =>
    `1 0 0 1 ${x} 0 Tm (${first}) Tj 0 -12 Td (${second}) Tj`;
  const shown = `BT /F 10 Tf ${column(2, ['Halle', 'Poste'])} ${column(50, ['Papier', 'Encre'])} ET ${drawn}`;
  expect(textBlocks(readPageText(pageWith(shown, { Font }))).map(({ text }) => text)).toEqual(expected);
});

const [clause, box] = ['Le bail dure deux ans.', 'Le bail dure deux ans et'];
test.each<[string, [x: number, row: number, text: string][], string[]]>([
  [
    'a clause right above two columns is no part of the left one',
    [
      [0, 0, clause],
      [0, 1, 'Le loyer est'],
      [0, 2, 'dans la lettre'],
      [0, 3, 'du mois'],
      [80, 1, 'Le preneur'],
    ],
    [clause, 'Le loyer est\ndans la lettre\ndu mois', 'Le preneur'],
  ],
  [
    'nor is its last line, which is short',
    [
      [0, 0, box],
      [0, 1, 'demi.'],
      [0, 2, 'Le loyer est'],
      [0, 3, 'dans la lettre'],
      [80, 2, 'Le preneur'],
    ],
    [`${box}\ndemi.`, 'Le loyer est\ndans la lettre', 'Le preneur'],
  ],
  [
    'a text flows around a box',
    [
      [0, 0, box],
      [0, 1, 'demi, et le'],
      [0, 2, 'loyer est dû'],
      [80, 1, 'Le preneur'],
    ],
    [`${box}\ndemi, et le\nloyer est dû`, 'Le preneur'],
  ],
  [
    'a clause hangs far from its number',
    [
      [0, 0, '12.3'],
      [34, 0, 'Le preneur remet'],
      [34, 1, 'les clés du local'],
      [34, 2, 'et son badge'],
      [0, 3, '12.4'],
      [34, 3, 'Le bailleur les'],
      [34, 4, 'garde'],
    ],
    ['12.3 Le preneur remet\nles clés du local\net son badge', '12.4 Le bailleur les\ngarde'],
  ],
  [
    'amounts belong to their rows, though they are written after those, and a number that is broken in its cell is one',
    [
      [0, 0, 'Loyer'],
      [50, 0, 'Halle'],
      [0, 1, 'Timbres'],
      [50, 1, 'Poste'],
      [100, 0, '9 976,07'],
      [95, 1, '10 347,43'],
      [170, 0, '1 250 \\200'],
      [175, 1, '\\(1 300\\)'],
      [230, 0, '2 33 64'],
      [230, 1, '12 08'],
    ],
    ['Loyer', 'Halle', 'Timbres', 'Poste', '9 976,07', '10 347,43', '1 250 €', '(1 300)', '2 33 64\n12 08'],
  ],
])('%s', (_, texts, expected) => {
  const shown = texts.map(([x, row, text]) => `1 0 0 1 ${x} ${-12 * row} Tm (${text}) Tj`);
  expect(blocksOf(shown.join(' ')).map(({ text }) => text)).toEqual(expected);
});

test.each([
  ['the number of a row stands apart from its text', '14', 24, 24],
  ['so does that of an account', '606100', 44, 44],
  ['a text begins with a number', '14', 14, undefined],
])('%s', (_, number, along, itemIndent) => {
  const [block] = blocksOf(
    rows([
      [0, number],
      [along, 'Table en rotin'],
    ]),
  );
  expect(block).toMatchObject({ flowText: `${number} Table en rotin` });
  expect(block?.lines.map(line => line.itemIndent && Math.round(line.itemIndent))).toEqual([itemIndent]);
});
