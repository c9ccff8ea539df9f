import { expect, test } from 'vitest';
import { handmade } from '../../../test/fixtures/handmade';
import { openPdf } from '../pdf/openPdf';
import { largestPicture } from './largestPicture';

const image = (width: number, height: number) =>
  `<</Subtype/Image/Width ${width}/Height ${height}/ColorSpace/DeviceGray/BitsPerComponent 8>> stream x`;

test('the largest picture of a file is found without unfolding any', async () => {
  const pictures = { small: image(900, 10), giant: image(40_000, 30_000), other: image(10, 900) };
  expect(largestPicture(await openPdf(handmade('A', pictures)))).toEqual({ width: 40_000, height: 30_000 });
  expect(largestPicture(await openPdf(handmade('A')))).toBeUndefined();
});
