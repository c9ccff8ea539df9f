import { expect, test } from 'vitest';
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
  ['x', 'Figure0'],
])('%s are the elements %s', (notation, expected) => {
  const all = items(notation);
  const { body, headings } = textSizes(all);
  const blocks = groupBlocks(all, body, headings);
  expect(blocks.map(({ type, items }) => type + items.map(item => item.mcid).join('')).join(' ')).toBe(expected);
});
