import { expect, test } from 'vitest';
import type { Rect } from '../../geometry/geometry';
import type { GrayImage } from '../../ocr/picture/grayImage';
import { fieldNamer } from '../fields/fieldNames';
import { detectFields } from './detectFields';
import { detectOnPage } from './detectOnPage';
import { detectShapes } from './detectShapes';
import { scannedInk } from './scannedInk';
import type { TextItem } from './textPlaces';

const item = (str: string, x = 0, y = 0, width = 6 * str.length): TextItem => ({
  str,
  transform: [10, 0, 0, 10, x, y],
  width,
  height: 10,
});
const PREFS = { tooltips: false, labelsAround: false };
const RUN = '____________';

test.each<[string, TextItem[], string[]]>([
  ['a line', [item(`Nom : ${RUN}`)], ['text Nom']],
  ['a label that begins after the last place', [item(`Nom ${RUN} Prénom ${RUN}`)], ['text Nom', 'text Prénom']],
  [
    'places in pieces',
    [item('Né(e) le', 0, 1), item(RUN, 60), item('à', 140), item(RUN, 150)],
    ['text Né(e) le', 'text à'],
  ],
  ['parts of one answer', [item(`Date ${RUN} / ${RUN}`)], ['text Date', 'text Date 2']],
  [
    'the parts of a date, however short',
    [item('Né le ……../.... / ........ au : __/__/____')],
    ['Né le', 'Né le 2', 'Né le 3', 'au', 'au 2', 'au 3'].map(name => `text ${name}`),
  ],
  [
    'a label of two lines',
    [item('Nom et prénom', 0, 12), item(`du demandeur : ${RUN}`)],
    ['text Nom et prénom du demandeur'],
  ],
  ['a name with a point', [item(`Tél. ${RUN}`)], ['text Tél']],
  ['boxes', [item('☐ Oui   ☐ Non')], ['checkbox Oui', 'checkbox Non']],
  [
    'a sentence to tick',
    [item('☐ Je n’autorise pas mon enfant à participer.')],
    ['checkbox Je n’autorise pas mon enfant'],
  ],
  [
    'boxes apart from their words',
    [item('☐', 0), item('Carte', 10), item('☐', 80), item('Chèque', 90)],
    ['checkbox Carte', 'checkbox Chèque'],
  ],
  ['a short line', [item('N° ____')], []],
  ['leaders', [item('Annexes ..............'), item('12', 200)], []],
  ['one line in two texts', [item('Rue ..............'), item('..............', 108)], ['text Rue']],
])('fields of the text: %s', (_, items, names) => {
  const fields = detectFields(items, [], fieldNamer([]), PREFS);
  expect(fields.map(({ kind, name }) => `${kind} ${name}`)).toEqual(names);
});

/** White; rectangles are outlines, `[x0, y0, x1, y1]` in pixels, and lines those without a height or a width. */
function picture(...outlines: Rect[]): GrayImage {
  const [width, height] = [800, 400];
  const data = new Uint8Array(width * height).fill(255);
  for (const [x0, y0, x1, y1] of outlines) {
    for (let x = x0; x <= x1; x++) for (const y of [y0, y1]) data[y * width + x] = 0;
    for (let y = y0; y <= y1; y++) for (const x of [x0, x1]) data[y * width + x] = 0;
  }
  return { width, height, data };
}
const grid = (x0: number, y0: number, columns: number[], rows: number[]): Rect[] =>
  rows.flatMap((height, row) =>
    columns.map((width, column): Rect => {
      const x = x0 + columns.slice(0, column).reduce((sum, other) => sum + other, 0);
      const y = y0 + rows.slice(0, row).reduce((sum, other) => sum + other, 0);
      return [x, y, x + width, y + height];
    }),
  );
const disc = (x: number, y: number, radius: number): Rect[] =>
  Array.from({ length: 200 }, (_, step) => {
    const angle = (step * Math.PI) / 100;
    const [px, py] = [Math.round(x + radius * Math.cos(angle)), Math.round(y + radius * Math.sin(angle))];
    return [px, py, px, py];
  });
/** As dark as a word. */
const word = (x: number, y: number): Rect[] =>
  Array.from({ length: 12 }, (_, i) => [x + 4 * i, y, x + 4 * i + 1, y + 8]);

/** |______| */
const closed = (x0: number, x1: number): Rect[] => [
  [x0, 100, x1, 100],
  [x0, 94, x0, 100],
  [x1, 94, x1, 100],
];

test.each<[string, Rect[], string[]]>([
  ['a line to write on', [[100, 100, 300, 100]], ['line']],
  [
    'a line whose upper edge jumps',
    [
      [100, 100, 300, 100],
      [100, 99, 150, 99],
      [170, 99, 240, 99],
    ],
    ['line'],
  ],
  [
    'dots whose first row is narrow',
    Array.from({ length: 40 }, (_, i) => 100 + 5 * i).flatMap((x): Rect[] => [
      [x, 100, x + 1, 100],
      [x, 101, x + 2, 103],
    ]),
    ['line'],
  ],
  ['an underlined word', [[100, 100, 170, 100], ...word(110, 90)], []],
  [
    'a line parted by a stroke',
    [
      [100, 100, 300, 100],
      [200, 70, 200, 100],
    ],
    ['line', 'line'],
  ],
  ['a line between little strokes', closed(100, 200), ['line']],
  ['two cells on a line', [...closed(100, 140), [120, 94, 120, 100]], ['comb 2']],
  [
    'little strokes on a line',
    [[100, 100, 220, 100], ...[120, 140, 160, 180, 200].map((x): Rect => [x, 94, x, 100])],
    ['comb 6'],
  ],
  ['boxes and buttons', [[100, 100, 116, 116], ...disc(200, 108, 8)], ['checkbox', 'radio']],
  [
    'a ticked box',
    [
      [100, 100, 116, 116],
      [104, 104, 112, 112],
      [105, 105, 111, 111],
    ],
    [],
  ],
  ['a row of cells', grid(100, 100, Array(9).fill(20), [24]), ['comb 9']],
  [
    'a table under its head',
    [...grid(100, 100, [150, 100], [30, 30, 30]), ...word(104, 104), ...word(254, 104)],
    Array(4).fill('box'),
  ],
  [
    'a table whose first cell has a word, too',
    [...grid(100, 100, [150, 100], [30, 30]), ...word(104, 104), ...word(254, 104), ...word(104, 134)],
    ['box'],
  ],
  [
    'names beside boxes to tick',
    [
      ...grid(100, 100, [150, 60, 100], [40, 40]),
      ...[104, 254, 314].flatMap(x => word(x, 104)),
      ...word(104, 144),
      [260, 150, 272, 162],
    ],
    ['box', 'checkbox'],
  ],
  ['a labelled cell with room', [...grid(100, 100, [250], [40]), ...word(104, 104)], ['box']],
  ['a label beside its cell', [...grid(100, 100, [100, 250], [30]), ...word(104, 104)], ['box']],
])('what is drawn: %s', (_, outlines, found) => {
  const drawn = picture(...outlines);
  const kinds = (image: GrayImage) =>
    detectShapes(image).map(({ kind, cells }) => [kind, cells].filter(Boolean).join(' '));
  expect(kinds(drawn)).toEqual(found);
  // Paper is grey, and its lines are pale.
  const scan = { ...drawn, data: drawn.data.map((shade, at) => (shade ? 228 + (at % 5) : 150)) };
  expect(kinds(scannedInk(scan, 1))).toEqual(found);
});

test('fields lie in page space, upright as the page is seen, beside those that are there, and have free names', () => {
  // The page is seen turned clockwise by 90°: its pixels run up the page.
  const shapes = detectShapes(picture(...grid(100, 100, [200], [30, 30, 60])));
  const page = { shapes, dpi: 72, toPage: [0, 1, 1, 0, 0, 0] as const, items: [], words: [], rotation: 90 };
  const existing: Rect[] = [[100, 100, 129, 300]];
  const fields = detectOnPage(page, existing, fieldNamer(['Texte']), PREFS);
  expect(fields).toMatchObject([
    { name: 'Texte 2', turn: 90, rect: [131, 101, 160, 300] },
    { name: 'Texte 3', turn: 90, rect: [161, 101, 220, 300], multiline: true },
  ]);
});

test('cells of a table are called by the heads of their row and column, and others by what leads to them', () => {
  const cell = (row: number, column: number) => [104 + 120 * column, 104 + 30 * row] as const;
  const printed = { Parent: cell(0, 1), Tuteur: cell(0, 2), Nom: cell(1, 0), Métier: cell(2, 0) };
  const shapes = detectShapes(
    picture(
      ...grid(100, 100, [120, 120, 120], [30, 30, 30]),
      ...Object.values(printed).flatMap(([x, y]) => word(x, y)),
      [100, 300, 400, 360],
    ),
  );
  const items = [
    ...Object.entries(printed).map(([name, [x, y]]) => item(name, x, -y - 8)),
    item('Remarques :', 100, -282),
    item('Merci de signer.', 100, -372),
  ];
  const page = { shapes, dpi: 72, toPage: [1, 0, 0, -1, 0, 0] as const, items, words: [], rotation: 0 };
  const fields = detectOnPage(page, [], fieldNamer([]), PREFS);
  expect(fields.map(({ name }) => name)).toEqual([
    'Nom Parent',
    'Nom Tuteur',
    'Métier Parent',
    'Métier Tuteur',
    'Remarques',
  ]);
});

test('boxes of a table are called by its row and column, whether letters draw them or lines', () => {
  const cell = (row: number, column: number) => [104 + 120 * column, 104 + 30 * row] as const;
  const printed = { Pour: cell(0, 1), Contre: cell(0, 2), 'Le Goff': cell(1, 0) };
  const boxes = [cell(1, 1), cell(1, 2)] as const;
  const shapes = detectShapes(
    picture(
      ...grid(100, 100, [120, 120, 120], [30, 30]),
      ...Object.values(printed).flatMap(([x, y]) => word(x, y)),
      ...boxes.map(([x, y]): Rect => [x, y, x + 12, y + 12]),
    ),
  );
  const words = Object.entries(printed).map(([name, [x, y]]) => item(name, x, -y - 8));
  const drawn = boxes.map(([x, y]) => item('☐', x, -y - 10, 12));
  for (const items of [words, [...words, ...drawn]]) {
    const page = { shapes, dpi: 72, toPage: [1, 0, 0, -1, 0, 0] as const, items, words: [], rotation: 0 };
    const fields = detectOnPage(page, [], fieldNamer([]), PREFS);
    expect(fields.map(({ kind, name }) => `${kind} ${name}`)).toEqual([
      'checkbox Le Goff Pour',
      'checkbox Le Goff Contre',
    ]);
  }
});

test('recognised labels: of two lines, and never read from the dots', () => {
  const shapes = detectShapes(picture([200, 100, 500, 100], [200, 200, 500, 200]));
  const word = (text: string, x: number, y: number) => ({
    text,
    rect: [x, -y - 2, x + 6 * text.length, -y + 8] as const,
  });
  const words = [
    word('Nom et prénom', 100, 86),
    word('du demandeur :', 100, 99),
    word('ere', 330, 99),
    word('Adresse :', 100, 199),
    word('ere', 204, 198),
  ];
  const page = { shapes, dpi: 72, toPage: [1, 0, 0, -1, 0, 0] as const, items: [], words, rotation: 0 };
  expect(detectOnPage(page, [], fieldNamer([]), PREFS).map(({ name }) => name)).toEqual([
    'Nom et prénom du demandeur',
    'Adresse',
  ]);
});

test('what the text tells to be print: a rule above a note, the top of a word, a table with its amounts', () => {
  const shapes = detectShapes(
    picture(
      [100, 40, 150, 40],
      [200, 40, 400, 40],
      [100, 350, 200, 350],
      ...grid(100, 100, [150, 150], [30, 30]),
      ...[word(104, 104), word(340, 104), word(104, 134), word(340, 134)].flat(),
      ...grid(500, 100, [250], [40]),
      ...word(504, 104),
    ),
  );
  const items = [
    item('BENALI', 100, -47, 50),
    item('Loyer', 104, -112),
    item('18 500,00 €', 325, -112),
    item('Total', 104, -142),
    item('150 €', 340, -142),
    item('Nom', 504, -112),
    item('1Délibération', 100, -364),
  ];
  const page = { shapes, dpi: 72, toPage: [1, 0, 0, -1, 0, 0] as const, items, words: [], rotation: 0 };
  expect(detectOnPage(page, [], fieldNamer([]), PREFS).map(({ name }) => name)).toEqual(['Texte', 'Nom']);
});

test.each<[string, number[], string, string[]]>([
  ['a letterhead', [100], 'Place de la Mairie, 29000 Quimper', []],
  ['a question', [100], 'Nom et prénom :', ['Nom et prénom']],
  ['a question, with more lines', [100, 130], 'Vos remarques', ['Vos remarques', 'Texte']],
])('a line as wide as the text, under %s', (_, lines, head, names) => {
  const shapes = detectShapes(picture(...lines.map((y): Rect => [50, y, 550, y])));
  const items = [item('MAIRIE DE QUIMPER', 50, -60), item(head, 50, -80), item('Madame, Monsieur,', 50, -200, 480)];
  const page = { shapes, dpi: 72, toPage: [1, 0, 0, -1, 0, 0] as const, items, words: [], rotation: 0 };
  expect(detectOnPage(page, [], fieldNamer([]), PREFS).map(({ name }) => name)).toEqual(names);
});
