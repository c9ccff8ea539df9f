import { expect, test } from 'vitest';
import { rowsInOrder } from './rowsInOrder';

const item = (str: string, x: number, row: number, hasEOL = false) => ({
  str,
  transform: [1, 0, 0, 1, x, 700 - 12 * row],
  width: 5 * str.length,
  height: 10,
  hasEOL,
});
type Item = ReturnType<typeof item>;

const textOf = (items: readonly (Item | { type: string })[]) =>
  items.map(part => ('type' in part ? `${part.type.charAt(0)}|` : part.str + (part.hasEOL ? '\n' : ''))).join('');

const LABELS = ['Eau', 'Gaz', 'Loyer'];

test('figures that a file writes after all labels follow in their rows, within their own marked content', () => {
  const labels = LABELS.flatMap((label, row) => [
    { type: 'begin' },
    item(label, 50, row, true),
    { type: 'endMarkedContent' },
  ]);
  const figures = LABELS.flatMap((_, row) => [
    item(`${row}1,50`, 200, row),
    item(' ', 220, row),
    item('-2,00', 300, row, true),
  ]);
  const around = [item('Budget', 50, -2, true), item('Page 1', 50, 9, true)] as const;
  const found = rowsInOrder<Item>([around[0], ...labels, ...figures, around[1]]);
  expect(textOf(found)).toBe('Budget\nb|Eaue| 01,50 -2,00\nb|Gaze| 11,50 -2,00\nb|Loyere| 21,50 -2,00\nPage 1\n');
});

test('an amount that a statement writes before the name of its row follows behind that', () => {
  const rows = LABELS.flatMap((label, row) => [
    item('01/12', 20, row),
    item(' ', 45, row),
    item('29,60', 300, row),
    item(label, 80, row, true),
  ]);
  expect(textOf(rowsInOrder(rows))).toBe('01/12 Eau 29,60\n01/12 Gaz 29,60\n01/12 Loyer 29,60\n');
});

test('columns of an article follow one after the other, and a table that is in order stays as it is', () => {
  const article = [50, 300].flatMap(x =>
    ['Le maire', 'en 2026', 'décide', 'ceci'].map((str, row) => item(str, x, row)),
  );
  const table = LABELS.flatMap((label, row) => [
    item(label, 50, row),
    item(' ', 80, row),
    item('1,50', 200, row, true),
  ]);
  for (const items of [article, table]) expect(rowsInOrder(items)).toBe(items);
});

const NAMES = [
  'Eaux du Val',
  'Société du Pays de/Bray et Caux',
  'Garage',
  'Syndicat des eaux/de la vallée/de Bray',
  'Loyer',
];
const COLUMNS = [20, 60, 250, 320];
const table = [
  ['N°', 'Nom', 'Compte', 'Montant/en euros'],
  ...NAMES.map((name, row) => [`F-${row}`, name, `${6000 + row}`, `${row}1,50`]),
  ['F-9', 'Total de/l’année', '', ''],
];

/** The cells of the table, each with its lines from the top. `place` is the share of the free height above a cell. */
function cellsOf(place: number) {
  let top = 0;
  return table.map(row => {
    const lines = row.map(text => text.split('/'));
    const most = Math.max(...lines.map(({ length }) => length));
    const start = top;
    top += most + 0.3;
    return lines.map((cell, column) =>
      cell.flatMap((text, line) =>
        text ? [item(text, COLUMNS[column] ?? 0, start + line + place * (most - cell.length), true)] : [],
      ),
    );
  });
}
const wholeRows = `${table.map(row => row.filter(Boolean).join(' ').replaceAll('/', ' ')).join('\n')}\n`;

test.each([
  ['top', 0],
  ['middle', 0.5],
  ['foot', 1],
])('cells of several lines that a spreadsheet writes last follow in their rows: amounts at the %s', (_, place) => {
  const cells = cellsOf(place).flat();
  const around = [item('Factures de 2026', 20, -2, true), item('Page 1', 250, 16, true)] as const;
  const [first, last] = [cells.filter(({ length }) => length === 1), cells.filter(({ length }) => length > 1)];
  const found = rowsInOrder([around[0], ...first.flat(), around[1], ...last.flat()]);
  expect(textOf(found)).toBe(`Factures de 2026\n${wholeRows}Page 1\n`);
});

test('names of several lines that are written in their rows stay there, also beside level amounts', () => {
  for (const place of [0, 0.5, 1]) expect(textOf(rowsInOrder(cellsOf(place).flat(2)))).toBe(wholeRows);
});

test('names of several lines stay whole beside a cell that reaches over their rows', () => {
  const group = (top: number, service: number) => [
    ...['Service', 'des eaux', 'de Bray'].map((text, line) => item(text, 20, top + line, true)),
    ...[0, 1.5, 5].flatMap((start, row) => [
      ...['Poste', ...(row === 1 ? ['qui prend', 'trois lignes'] : [])].map((text, line) =>
        item(text, 100, top + start + line, true),
      ),
      item(`${service}${row}1,50`, 250, top + start, true),
    ]),
  ];
  const shown = textOf(rowsInOrder([0, 1, 2, 3].flatMap(service => group(7 * service, service))));
  for (const service of [0, 1, 2, 3])
    expect(shown.replaceAll('\n', ' ')).toContain(`Poste qui prend trois lignes ${service}11,50 Poste ${service}21,50`);
});

test('the upper part of a table comes first, and names are whole that go on after their amounts', () => {
  const [upper, lower] = [cellsOf(0).slice(0, -1), cellsOf(0).slice(0, -1)];
  for (const text of lower.flat(2)) text.transform[5] = (text.transform[5] ?? 0) - 200;
  const byLine = upper.flatMap(row => [...row.map(([line]) => line as Item), ...row.flatMap(([, ...rest]) => rest)]);
  const rows = textOf(rowsInOrder([...lower.flat(2), ...byLine])).split('\n');
  expect(rows.slice(1, 6)).toEqual(wholeRows.split('\n').slice(1, 6));
});

test('lists beside each other stay apart', () => {
  const list = (x: number) =>
    NAMES.flatMap((name, row) => [item(name.slice(0, 9), x, 2 * row), item('Mairie', x + 100, 2 * row, true)]);
  const items = [...list(20), ...list(300)];
  expect(rowsInOrder(items)).toBe(items);
});

test('no text is lost or doubled, wherever it stands', () => {
  let seed = 1;
  const random = (below: number) => {
    seed = (seed * 48271) % 0x7fffffff;
    return seed % below;
  };
  for (let page = 0; page < 300; page++) {
    const items = Array.from({ length: 40 }, (_, at) =>
      item(random(2) ? `${at},50` : `Nom ${at}`, 60 * random(8), random(24) / 2),
    );
    const shown = rowsInOrder<Item>(items).flatMap(part => ('str' in part && part.str.trim() ? [part.str] : []));
    expect(shown.sort()).toEqual(items.map(({ str }) => str).sort());
  }
});
