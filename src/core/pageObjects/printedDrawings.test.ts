import { expect, test } from 'vitest';
import { pageWith } from '../../../test/fixtures/textPages';
import { printedDrawings } from './printedDrawings';

const drawn = (content: string) => printedDrawings(pageWith(content, { ExtGState: { M: { BM: 'Multiply' } } }));

test('a table is told as the boxes that it consists of', () => {
  // Two cells on a fill, a rule as a line in the scale of its page, and one as a path of four corners.
  const [table] = drawn(`0 0 1 rg 100 100 50 20 re f 150 100 50 20 re f
    q .5 0 0 .5 0 0 cm 1 0 0 RG 2 w 200 200 m 400 200 l S Q
    0 g 100 119 m 200 119 l 200 120 l 100 120 l h f`);
  expect(table?.shapes).toEqual([
    { rect: [100, 100, 200, 120], color: [0, 0, 1], opacity: 1 },
    { rect: [100, 99.5, 200, 100.5], color: [1, 0, 0], opacity: 1 },
    { rect: [100, 119, 200, 120], color: [0, 0, 0], opacity: 1 },
  ]);
});

test('cropped pictures and fills are as large as what is seen of them, and a ground stays one under its clip', () => {
  const content = `q 100 100 50 20 re W n q 400 0 0 400 50 50 cm BI /W 1 /H 1 /BPC 8 /CS /G ID @ EI Q 0 0 600 840 re f Q
    q 100 300 50 20 re W n 90 300 100 90 re f Q q 1 0 0 1 300 300 cm 0 0 50 20 re W n 60 0 9 9 re f Q`;
  expect(drawn(content).map(({ rect, images }) => [...rect, ...images.map(({ key }) => key)])).toEqual([
    [100, 100, 150, 120, 'inline#0'],
    [100, 300, 150, 320],
  ]);
});

test('the mark of a list item is told as a disc', () => {
  const arcs = '2 1.1 1.1 2 0 2 c -1.1 2 -2 1.1 -2 0 c -2 -1.1 -1.1 -2 0 -2 c 1.1 -2 2 -1.1 2 0 c';
  const [mark] = drawn(`1 0 0 rg 1 0 0 1 102 102 cm 2 0 m ${arcs} f`);
  expect(mark?.disc).toEqual({ rect: [100, 100, 104, 104], color: [1, 0, 0], opacity: 1, isRound: true });
  expect(drawn(`2 0 m ${arcs.slice(0, 17)} h f`)[0]).not.toHaveProperty('disc');
});

test.each([
  ['a curve', '100 100 m 100 150 150 150 150 100 c f'],
  ['a slanted line', '100 100 m 150 130 l S'],
  ['what mixes with the page', '/M gs 100 100 50 20 re f'],
  ['what is cut to another form', '100 100 m 200 100 l 150 200 l W n 100 100 50 20 re f'],
])('boxes can not stand for %s', (_, content) => {
  expect(drawn(content)).toMatchObject([{ images: [] }]);
  expect(drawn(content)[0]?.shapes).toBeUndefined();
});
