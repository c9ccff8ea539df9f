import { expect, test } from 'vitest';
import { type ColumnItem, intoNextColumns } from './nextColumn';
import type { Extents } from './pushes';

type Text = ColumnItem & Required<Pick<ColumnItem, 'block'>>;

const WIDTH = 150;

/** From the top of a column on, each paragraph so high. */
const column = (at: number, ...heights: number[]) =>
  heights.map((height, rank) => {
    const top = 700 - heights.slice(0, rank).reduce((sum, other) => sum + other + 10, 0);
    const printed = {
      along: [50 + at * (WIDTH + 20), 50 + at * (WIDTH + 20) + WIDTH],
      perp: [top - height, top],
    };
    return {
      key: `${at}.${rank}`,
      ...printed,
      printed,
      isText: true,
      spacing: 12,
      block: { bold: false, fontSize: 10, flowText: 'Le conseil.', lines: [{}], lineSpacing: 12 },
    } as unknown as Text;
  });

test.each([
  ['the second', [column(0, 100, 100), column(1, 200, 300, 100), column(2, 100)], ['1.2']],
  [
    'the first, from which another one goes on',
    [column(0, 300, 300), column(1, 200, 230), column(2, 100)],
    ['0.1', '1.1'],
  ],
])('of three columns, what has no room in %s goes to the next one', (_, columns, moving) => {
  const moved = intoNextColumns(
    columns.flat(),
    () => 100,
    () => true,
  );
  expect([...(moved?.moves.keys() ?? [])]).toEqual(moving);
  for (const [aside] of moved?.moves.values() ?? []) expect(aside).toBe(WIDTH + 20);
});

test('a heading goes to the next column with its text', () => {
  const columns = [column(0, 500, 12, 100), column(1, 200)];
  const [, heading, first] = columns[0] as [Text, Text, Text];
  Object.assign(heading.block, { bold: true, flowText: 'Article 2', lines: [{}] });
  const moved = intoNextColumns(
    columns.flat(),
    () => 100,
    () => true,
  );
  expect([...(moved?.moves.keys() ?? [])]).toEqual([heading.key, first.key]);
});

test('a paragraph that was parted between two columns is one again', () => {
  const columns = [column(0, 560, 22), column(1, 34, 100)];
  const [begun, goesOn] = [columns[0]?.[1], columns[1]?.[0]] as [Text, Text];
  Object.assign(begun.block, { flowText: 'Le conseil se réunit', lines: [{}, {}], lineSpacing: 12 });
  Object.assign(goesOn.block, { flowText: 'chaque mois, en mairie.', lines: [{}, {}, {}], lineSpacing: 12 });
  const moved = intoNextColumns(
    columns.flat(),
    () => 120,
    () => true,
  );
  expect(moved?.pushes.get(goesOn.key)).toBe(24);
});

test.each([
  ['whole texts stay side by side', 'Fait à Cazals.', []],
  ['the parts of one go on', 'Le conseil se réunit', ['0.0']],
])('where two columns have one paragraph each, %s', (_, flowText, moving) => {
  const columns = [column(0, 48), column(1, 60)];
  Object.assign(columns[0]?.[0]?.block ?? {}, { flowText, lines: [{ width: WIDTH }] });
  const moved = intoNextColumns(
    columns.flat(),
    () => 660,
    () => true,
  );
  expect([...(moved?.moves.keys() ?? [])]).toEqual(moving);
});

test('a heading below both columns stays with the text that is as wide as they are', () => {
  const columns = [column(0, 300, 290), column(1, 500)];
  const [heading, wide] = column(0, 12, 60) as [Text, Text];
  const standing = (item: ColumnItem, place: Partial<Extents>) =>
    Object.assign(item, place, { printed: { ...item.printed, ...place } });
  Object.assign(standing(heading, { perp: [68, 80] }), { key: 'heading', isText: false });
  Object.assign(standing(wide, { along: [50, 370], perp: [4, 64] }), { key: 'wide' });
  const moved = intoNextColumns(
    [...columns.flat(), heading, wide],
    () => 105,
    () => true,
  );
  expect([...(moved?.moves.keys() ?? [])]).toEqual(['0.1']);
});

test('what stands below the columns goes down by as much as the last one becomes longer', () => {
  const [left, right] = [column(0, 100, 100), column(1, 210)];
  const [, below] = column(0, 210, 100) as [Text, Text];
  const wide = { along: [50, 390], perp: below.perp } as const;
  const text = { ...below, key: 'below', ...wide, printed: wide } as Text;
  const moved = intoNextColumns(
    [...left, ...right, text],
    () => 520,
    () => true,
  );
  expect([...(moved?.moves.keys() ?? [])]).toEqual(['0.1']);
  expect([moved?.pushes.get('1.0'), moved?.pushes.get('below')]).toEqual([110, 110]);
});
