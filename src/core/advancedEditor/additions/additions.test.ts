import { describe, expect, test } from 'vitest';
import type { PdfWord } from '../../exports/pages/exportPage';
import { type AdvancedExtras, emptyExtras, type TableBox, withoutPage } from './advancedExtras';
import { paperBox } from './paper';
import { printedTable, ruledTable } from './printedTable';
import { pageBands, setSectionBands } from './sections';
import { changeTable, type TableOperation } from './tables';

describe('sections', () => {
  const order = ['p1', 'p2', 'p3', 's2', 'p5', 's3', 'p7'];
  const divided: AdvancedExtras = {
    ...emptyExtras(),
    bands: { header: 'A', footer: '', size: 9 },
    pages: [{ id: 's2', section: true }, { id: 's3', section: true }, { id: 'p5' }],
  };
  const shown = (extras: AdvancedExtras) =>
    pageBands(extras, order)
      .map(({ bands, page, pages }) => `${bands?.header ?? '-'}${page}/${pages}`)
      .join(' ');

  test('follow the one before until they have headers or numbers of their own', () => {
    expect(shown(divided)).toBe('A1/7 A2/7 A3/7 A4/7 A5/7 A6/7 A7/7');
    const renumbered = setSectionBands(divided, order, 1, undefined, true);
    expect(shown(renumbered)).toBe('A1/3 A2/3 A3/3 A1/4 A2/4 A3/4 A4/4');

    // It has a copy by now, and the third one goes on to follow it.
    const changed = setSectionBands(renumbered, order, 0, { header: 'B', footer: '', size: 9 });
    expect(shown(changed)).toBe('B1/3 B2/3 B3/3 A1/4 A2/4 A3/4 A4/4');
    const without = setSectionBands(changed, order, 2, null);
    expect(shown(without)).toBe('B1/3 B2/3 B3/3 A1/4 A2/4 -3/4 -4/4');

    expect(shown(setSectionBands(without, order, 1, undefined))).toBe('B1/7 B2/7 B3/7 B4/7 B5/7 -6/7 -7/7');
    expect(shown(setSectionBands(without, order, null, null))).toBe('-1/7 -2/7 -3/7 -4/7 -5/7 -6/7 -7/7');
  });

  test('join the one before when their first page goes', () => {
    const { pages, sectionBands } = withoutPage(setSectionBands(divided, order, 1, undefined, true), 's2');
    expect([pages.map(({ id }) => id), sectionBands]).toEqual([['s3', 'p5'], undefined]);
  });
});

const table: TableBox = {
  id: 't',
  page: 'p1',
  kind: 'table',
  x: 0,
  y: 0,
  width: 100,
  height: 54,
  size: 10,
  cells: [
    ['a', 'b', 'c'],
    ['d', 'e', 'f'],
    ['g', 'h', 'i'],
  ],
  colWidths: [0.5, 0.25, 0.25],
};

test.each<[TableOperation, at: number, cells: string, Partial<TableBox>]>([
  ['addRow', 2, 'abc def ··· ghi', { height: 72 }],
  ['removeRow', 9, 'abc def', { height: 36 }],
  ['addCol', 1, 'a·bc d·ef g·hi', { height: 54, colWidths: [0.375, 0.25, 0.1875, 0.1875] }],
  ['removeCol', 0, 'bc ef hi', { height: 54, colWidths: [0.5, 0.5] }],
])(
  '%s at %i: the other cells keep their texts, rows their heights, columns their shares',
  (operation, at, cells, rest) => {
    const changed = changeTable(table, operation, at);
    expect(changed.cells.map(row => row.map(cell => cell || '·').join('')).join(' ')).toBe(cells);
    expect(changed).toMatchObject(rest);
  },
);

test('the last row and the last column stay', () => {
  const least = { ...table, cells: [['a']], colWidths: [1] };
  for (const operation of ['removeRow', 'removeCol'] as const) expect(changeTable(least, operation, 0)).toEqual(least);
});

test.each([
  [0, [10, -380, 852, 810]],
  [90, [10, 20, 1200, 862]],
  [180, [-232, 20, 610, 1210]],
  [270, [-580, -32, 610, 810]],
])('a page turned by %i grows to the right and downwards as one sees it', (rotation, box) => {
  expect(paperBox([10, 20, 610, 810], rotation, { width: 842, height: 1190 })).toEqual(box);
});

describe('a printed table', () => {
  const word = (text: string, x: number, y: number, height = 10): PdfWord => ({
    text,
    x,
    y,
    width: text.length * 5,
    height,
    startsCell: true,
  });
  const words = [word('Poste', 10, 80), word('Prix', 110, 80), word('Papier', 10, 50), word('4,80', 110, 50)];

  test('has its rules in the middle between its words', () => {
    const found = printedTable({ words }, [0, 40, 200, 100]);
    expect(found).toMatchObject({
      size: 10,
      cells: [
        ['Poste', 'Prix'],
        ['Papier', '4,80'],
      ],
    });
    expect(found?.colWidths?.[0]).toBeCloseTo(75 / 200);
    expect(found?.rowHeights?.reduce((sum, share) => sum + share)).toBeCloseTo(1);
  });

  test('keeps the number of a note small and raised behind its amount', () => {
    const parts = [word('4,80', 110, 50), { ...word('2', 130, 54), height: 6 }];
    const apart = { ...word('3', 134, 54), height: 6 };
    const noted = { ...word('4,802', 110, 50), parts };
    const found = printedTable({ words: [...words.slice(0, 3), noted, apart] }, [0, 40, 200, 100]);
    expect(found?.cells[1]).toEqual(['Papier', '4,802 3']);
    expect(found?.looks?.[1]?.[1]?.spans).toMatchObject([
      { start: 4, end: 5, style: { script: 'super' } },
      { start: 6, end: 7, style: { script: 'super' } },
    ]);
  });

  test('has letters that leave each cell in one line', () => {
    const wide = word('MMMMMMMMM', 10, 65);
    const found = printedTable({ words: [...words, wide, word('2,10', 110, 65)] }, [9, 40, 132, 100]);
    expect(found?.looks?.map(([look]) => (look?.style?.hScale ?? 100) < 100)).toEqual([false, true, false]);
  });

  test('keeps its letters, alignments, rules and fills', () => {
    const look = { fontName: 'Arial', family: 'helvetica', bold: true, italic: false, color: [0, 0, 1] } as const;
    const heading = [word('Poste', 10, 80), word('Prix', 110, 80)].map(word => ({ ...word, look }));
    const body = [word('Papier', 10, 50), word('4,80', 110, 50), word('Encre', 10, 20), word('112,50', 100, 20)];
    const grey = { rect: [0, 70, 140, 100], color: [0.9, 0.9, 0.9], opacity: 1 } as const;
    const box = { rect: [50, 50, 58, 58], color: [0, 0, 0], opacity: 1 } as const;
    const line = { rect: [0, 69, 140, 71], color: [1, 0, 0], opacity: 1 } as const;
    const found = printedTable({ words: [...heading, ...body], shapes: [grey, line, box] }, [0, 0, 140, 100]);
    expect(found?.looks).toMatchObject([
      [
        { style: { bold: true, color: [0, 0, 1] }, fill: grey.color },
        { style: { align: 'right' }, fill: grey.color },
      ],
      [{ indent: 10 }, { indent: 10, style: { align: 'right' } }],
      [{ indent: 10 }, { indent: 10, style: { align: 'right' } }],
    ]);
    expect(found?.looks?.[1]?.[0]?.fill).toBeUndefined();
    expect(found?.looks?.flat().flatMap(({ marks = [] }) => marks)).toEqual([
      { rect: [50, 12, 58, 20], color: [0, 0, 0] },
    ]);
    const red = { width: 2, color: [1, 0, 0] };
    expect(found?.rules?.level).toEqual([
      [null, null],
      [red, red],
      [null, null],
      [null, null],
    ]);
  });

  test.each(['with stripes', 'without'])('has one row for an item in two lines, %s', stripes => {
    const rows = [
      'Poste Prix',
      'Timbres 4,80',
      'Assurance des 12,00',
      'exposants',
      'Bois 7,10',
      'Gaz 3,05',
      'Eau 1,20',
    ];
    const ys = [100, 84, 68, 57, 41, 25, 9];
    const words = rows.flatMap((row, at) => {
      const [, name = row, price] = /^(.+) (\S*\d|Prix)$/.exec(row) ?? [];
      const y = ys[at] ?? 0;
      return [word(name, 10, y), ...(price ? [word(price, 110, y)] : [])];
    });
    const fill = { color: [0.9, 0.9, 1], opacity: 1 } as const;
    const bands = [
      [80, 96],
      [37, 53],
      [5, 21],
    ] as const;
    const shapes = bands.map(([from, to]) => ({ ...fill, rect: [5, from, 140, to] as const }));
    const found = printedTable({ words, shapes: stripes === 'without' ? [] : shapes }, [5, 5, 140, 112]);
    expect(found?.cells).toEqual([
      ['Poste', 'Prix'],
      ['Timbres', '4,80'],
      ['Assurance des exposants', '12,00'],
      ['Bois', '7,10'],
      ['Gaz', '3,05'],
      ['Eau', '1,20'],
    ]);
  });

  test('keeps the lines of its cells together where it has rules', () => {
    const [xs, ys] = [
      [0, 60, 120],
      [100, 70, 40],
    ];
    const cells = [0, 1, 2, 3].map(at => ({
      row: at >> 1,
      column: at % 2,
      span: 1,
      down: 1,
      header: false,
      columns: 2,
      table: 't',
    }));
    const words = [
      word('Suspension', 5, 88),
      word('à', 5, 76),
      word('LED', 15, 76),
      word('12', 70, 88),
      word('Bureau', 5, 55),
    ];
    expect(ruledTable({ words }, { table: 't', xs, ys, cells })).toMatchObject({
      cells: [
        ['Suspension à LED', '12'],
        ['Bureau', ''],
      ],
      colWidths: [0.5, 0.5],
      rowHeights: [0.5, 0.5],
    });
  });

  test('is no single word', () => expect(printedTable({ words: [word('seul', 10, 10)] }, [0, 0, 99, 99])).toBeNull());
});
