import { expect, test } from 'vitest';
import { fromHex } from '../../pdf/strings';
import { decodeFax, type FaxKind } from './decodeFax';
import { g4Encode } from './encodeFax';

const [WIDTH, HEIGHT] = [40, 8];
const PICTURE = `
########################################
##....###.#####.###....##........#######
#.####.###.###.###.####################.
#.####.####.#.####.####################.
#.####.#####.######....##.#.#.#.#.#.###.
.......................................#
........................................
########################################`;

const draw = (rows: Uint8Array, width: number) =>
  Array.from({ length: (8 * rows.length) / width }, (_, row) => {
    const bits = Array.from({ length: width }, (_, x) => (rows[(row * width + x) >> 3] as number) & (128 >> (x & 7)));
    return `\n${bits.map(bit => (bit ? '#' : '.')).join('')}`;
  }).join('');

const GROUP4 = '26a0d93d9872639acf3d11d826479223868fd824bfed33791d11d11d11d11d11e888888888883b26a0d8002002';

/** As other programs write them. */
test.each<[FaxKind, boolean, string]>([
  ['rows', false, '3506c035ee1cc7af98c03543b1e1e1e1c340e03543b1d8e87638681c3543b1cc72bc743a1d0e8743c3802840293506c0'],
  [
    'group3',
    false,
    '0013506c00135ee1cc7af98c004d50ec78787870d038009aa1d8ec743b1c340e0026a876398e578e8743a1d0e8787001284002520026a0d8',
  ],
  [
    'group3',
    true,
    '0019a836000a7b30e4c7359e70019aa1d8f0f0f0e1a070017d824bc0066a876398e578e8743a1d0e8787001088888888883800ca40044d41b0',
  ],
  ['group4', false, GROUP4],
])('reads "%s", told by the row above: %s', (kind, hasTwoWays, data) =>
  expect(draw(decodeFax(fromHex(data), kind, hasTwoWays, WIDTH, HEIGHT), WIDTH)).toBe(PICTURE),
);

test('writes Group 4 data to the last bit like other programs', () => {
  const rows = decodeFax(fromHex(GROUP4), 'group4', false, WIDTH, HEIGHT);
  expect(g4Encode(rows, WIDTH)).toEqual(fromHex(GROUP4));
  expect(g4Encode(rows, WIDTH, 40)).toBeUndefined();
});

test('any rows come back, also those with long runs', () => {
  let seed = 1;
  const random = (below: number) => {
    seed = (seed * 48271) % 0x7fffffff;
    return seed % below;
  };
  const [width, height] = [8000, 200];
  const rows = new Uint8Array((width / 8) * height);
  for (let at = 0; at < rows.length; at += 1 + random(900)) rows.fill(random(256), at, at + random(at % 7 ? 3 : 1200));
  const data = g4Encode(rows, width);
  expect(Buffer.compare(decodeFax(data, 'group4', false, width, height), rows)).toBe(0);
});

test('a damaged line of a fax costs only itself', () => {
  const data = fromHex(
    '0013506c00135ee1cc7af98c004d50ec78787870d038009aa1d8ec743b1c340e0026a876398e578e8743a1d0e8787001284002520026a0d8',
  );
  data.fill(0x55, 6, 9);
  const [, ...rows] = draw(decodeFax(data, 'group3', false, WIDTH, HEIGHT), WIDTH).split('\n');
  const [, ...whole] = PICTURE.split('\n');
  expect(rows.map((row, index) => row === whole[index])).toEqual([true, false, true, true, true, true, true, true]);
});
