import { expect, test } from 'vitest';
import { reachOf } from '../../text/glyphs/letterShape';
import type { PixelBox } from '../picture/pixelBox';
import { groupLines, type ReadLine } from './groupLines';

type Line = readonly [x: number, baseline: number, text: string, size?: number];

/** Letters are half as wide as high. "_" begins a doubtful word. */
function lineOf([x, base, text, size = 20]: Line): ReadLine {
  const words = Array.from(text.matchAll(/\S+/g), ({ 0: word, index }) => {
    const { above, below } = reachOf(word.replace('_', ''));
    const x0 = x + (index * size) / 2;
    const bbox = { x0, x1: x0 + (word.length * size) / 2, y0: base - above * size, y1: base - below * size };
    return { text: word.replace('_', ''), confidence: word.startsWith('_') ? 20 : 90, line: 0, bbox };
  });
  return { words, baseline: { x0: x, y0: base, x1: x + 100, y1: base } };
}

test.each<[string, Line[], string[]]>([
  [
    'a paragraph, short words in it too',
    [
      [0, 20, 'Le conseil vote'],
      [0, 46, 'en'],
      [0, 72, 'mai'],
    ],
    ['Le conseil vote/en/mai'],
  ],
  [
    'lines with room between them',
    [
      [0, 20, 'Madame'],
      [0, 56, 'Monsieur'],
    ],
    ['Madame', 'Monsieur'],
  ],
  [
    'a heading and its text',
    [
      [0, 20, 'Budget', 26],
      [0, 46, 'Le conseil vote'],
    ],
    ['Budget', 'Le conseil vote'],
  ],
  [
    'centred lines',
    [
      [0, 20, 'Mairie de Saint-Martin'],
      [70, 46, 'Finances'],
    ],
    ['Mairie de Saint-Martin/Finances'],
  ],
  [
    'two columns',
    [
      [0, 20, 'Le conseil    Les travaux'],
      [0, 46, 'vote mardi    commencent'],
    ],
    ['Le conseil/vote mardi', 'Les travaux/commencent'],
  ],
  [
    'a name that leaves little room to the next column',
    [
      [0, 20, 'Roy        Hugo'],
      [0, 56, 'Delacroix  Inès'],
    ],
    ['Roy', 'Hugo', 'Delacroix', 'Inès'],
  ],
  [
    'a line below two columns, which would take one of them along',
    [
      [0, 20, 'Le conseil    Les travaux'],
      [0, 46, 'vote mardi    commencent'],
      [60, 72, 'Mairie de Saint-Martin'],
    ],
    ['Le conseil/vote mardi', 'Les travaux/commencent', 'Mairie de Saint-Martin'],
  ],
  [
    'doubtful words: those within a block would be lost with its picture',
    [
      [0, 20, 'Le conseil municipal _vote'],
      [0, 46, 'le _budqet _| de la commune entière'],
      [0, 72, '_~~'],
    ],
    ['Le conseil municipal vote/le budqet de la commune entière'],
  ],
  [
    'a doubtful year at the end of its line, which a new date would be written over',
    [
      [0, 20, 'Fait le 11 janvier _2027'],
      [0, 46, '_l'],
    ],
    ['Fait le 11 janvier 2027'],
  ],
  [
    'signs without letters',
    [
      [0, 20, '***'],
      [0, 46, 'Mairie'],
      [0, 72, '---'],
      [0, 98, 'Finances'],
      [0, 124, '=='],
    ],
    ['Mairie/---/Finances'],
  ],
])('%s', (_, lines, expected) => {
  const blocks = groupLines(lines.map(lineOf), { cellAt: () => undefined, groundAt: () => 255, bars: [] });
  const texts = blocks.map(block => block.map(({ words }) => words.map(({ text }) => text).join(' ')).join('/'));
  expect(texts).toEqual(expected);
});

test('a bar over a word parts its line, and no block lies around it', () => {
  const found = (first: string, bars: readonly PixelBox[]) =>
    groupLines(
      [lineOf([0, 20, first]), lineOf([0, 46, 'et la secrétaire de mairie']), lineOf([0, 72, 'a reçu la lettre.'])],
      { cellAt: () => undefined, groundAt: () => 255, bars },
    ).map(block => block.map(({ words }) => words.map(({ text }) => text).join(' ')).join('/'));
  const rest = 'et la secrétaire de mairie/a reçu la lettre.';
  const bar = { x0: 82, x1: 98, y0: 2, y1: 26 };
  expect(found('Le maire  a signé mardi', [])).toEqual([`Le maire a signé mardi/${rest}`]);
  expect(found('Le maire  a signé mardi', [bar])).toEqual(['Le maire', 'a signé mardi', rest]);
  // At the end of its line.
  expect(found('Le maire', [bar])).toEqual(['Le maire', rest]);
});

test('cells and coloured grounds keep lines apart', () => {
  const lines: Line[] = [
    [0, 20, 'Chapitre Budget'],
    [0, 46, 'Voirie 780'],
    [0, 72, 'Total 900'],
  ];
  const [left, right] = [0, 90].map(x0 => ({ x0, y0: 30, x1: x0 + 90, y1: 100 }));
  const blocks = groupLines(lines.map(lineOf), {
    cellAt: ({ x0, y0 }) => (y0 < 30 ? undefined : x0 < 60 ? left : right),
    groundAt: ({ y0 }) => (y0 < 50 ? 90 : 255),
    bars: [],
  });
  expect(blocks.map(block => block.map(({ words }) => words.map(({ text }) => text).join(' ')).join('/'))).toEqual([
    'Chapitre Budget',
    'Voirie',
    '780',
    'Total',
    '900',
  ]);
});
