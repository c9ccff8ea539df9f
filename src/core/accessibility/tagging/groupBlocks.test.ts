import { expect, test } from 'vitest';
import type { Rect } from '../../geometry/geometry';
import { groupBlocks, textSizes } from './groupBlocks';
import type { MarkedItem } from './markedItem';

/** "18b1 10@88 *11@70 x": texts in 18 points of block 1, in 10 points at that height, in bold ones of 11; a figure. */
const items = (notation: string) =>
  notation.split(' ').map((word, mcid): MarkedItem => {
    const [, bold, size = '0', y = '0', block] = /^(\*)?([\d.]+)(?:@(-?\d+))?(?:b(\d+))?$/.exec(word) ?? [];
    return {
      kind: word === 'x' ? 'figure' : 'text',
      mcid,
      x: 0,
      y: Number(y),
      size: Number(size),
      chars: word === '30b9' ? 1 : 100,
      ...(bold && { bold: true }),
      ...(block && { block: Number(block) }),
    };
  });

test.each([
  ['10b1 18b2 14b3 12b4 11.9b5 10b6', 'P0 H11 H22 H33 P4 P5'],
  ['10b1 20.5b2 20b3', 'P0 H11 H12'],
  ['11b1 13.2b2', 'P0 H11'],
  ['9.963b1 9.963b1 9.963b1 9.963b1 9.963b1 11.956b2 11.956b3 11.956b3 11.956b3', 'P01234 H15 P678'],
  // A paragraph that begins with a large letter, and goes on beside a picture.
  ['30b9 10b9 x 10b9 10b1', 'P013 Figure2 P4'],
  ['10b1 10@100 10@88 10@67 10@71 10@77 0@70 18@60', 'P0 P12 P34 P56 H17'],
  // Bold titles are a little larger than the text, and not the names of what stands beside them.
  ['12@99b1 *13@80b2 12@60b3 *12@50b4 13@40b5 *13@30b6 12@30b7 *16@10b8', 'P0 H21 P2 P3 P4 P5 P6 H17'],
  // In the next column, a paragraph goes on beside the title.
  ['10@70b1 *11@50b2 10@40b3 10@60b4 10@50b4 10@40b4', 'P0 H11 P2 P345'],
  ['x', 'Figure0'],
])('%s are the elements %s', (notation, expected) => {
  const all = items(notation);
  const { body, headings } = textSizes(all);
  const blocks = groupBlocks(all, body, headings);
  expect(blocks.map(({ type, items }) => type + items.map(item => item.mcid).join('')).join(' ')).toBe(expected);
});

test('pictures that are drawn before the text are read after the paragraph above them', () => {
  const picture = (mcid: number, bbox: Rect): MarkedItem => ({
    kind: 'figure',
    mcid,
    x: 0,
    y: 0,
    size: 0,
    chars: 0,
    bbox,
  });
  const text = (mcid: number, x: number, y: number): MarkedItem => ({
    ...{ kind: 'text', mcid, x, y, size: 10, chars: 100, block: mcid },
  });
  const page = [
    picture(0, [50, 400, 200, 500]),
    picture(1, [50, 750, 100, 800]),
    text(2, 50, 700),
    text(3, 60, 520),
    text(4, 50, 380),
    text(5, 300, 510),
  ];
  expect(groupBlocks(page, 10, []).flatMap(({ items }) => items.map(({ mcid }) => mcid))).toEqual([1, 2, 3, 0, 4, 5]);
});
