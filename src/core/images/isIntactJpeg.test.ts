import { expect, test } from 'vitest';
import { noisyJpeg } from '../../../test/fixtures/noisyJpeg';
import { isIntactJpeg } from './isIntactJpeg';

test.each<[string, (jpeg: Uint8Array) => Uint8Array, boolean]>([
  ['as it was written', jpeg => jpeg, true],
  ['without its end mark', jpeg => jpeg.subarray(0, -2), true],
  ['that was cut off', jpeg => jpeg.subarray(0, 1500), false],
  ['of which a part became zeros', jpeg => jpeg.fill(0, 900, 1000), false],
  ['with a part in the place of another', jpeg => jpeg.copyWithin(900, 1300, 1500), false],
  ['that lacks a row', jpeg => withoutRow(jpeg), false],
])('a JPEG %s', (_, wear, expected) => expect(isIntactJpeg(wear(noisyJpeg()))).toBe(expected));

/** From the second restart mark to the third. */
function withoutRow(jpeg: Uint8Array): Uint8Array {
  const markAt = (mark: number) => jpeg.findIndex((byte, at) => byte === 0xff && jpeg[at + 1] === mark);
  return jpeg.filter((_, at) => at < markAt(0xd1) || at >= markAt(0xd2));
}
