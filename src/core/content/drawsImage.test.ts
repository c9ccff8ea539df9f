import { expect, test } from 'vitest';
import { form, pageWith, stream } from '../../../test/fixtures/textPages';
import { drawsImage, isCoveredByPictures } from './drawsImage';

const SCAN = '600 0 0 850 0 0 cm /I Do';
const TOP_AND_BOTTOM = ['0 0 600 400', '0 400 600 450'].map(box => `q ${box} re W n ${SCAN} Q`).join(' ');

test.each([
  ['a scan', SCAN, true, true],
  ['one that is drawn strip by strip', TOP_AND_BOTTOM, true, true],
  ['one that is drawn so in a drawing', TOP_AND_BOTTOM.replaceAll(SCAN, '/Whole Do'), true, true],
  ['one that is cropped to a logo', `20 20 90 40 re W n ${SCAN}`, true, false],
  ['one that a drawing crops', '/Corner Do', true, false],
  ['one that is cropped away', '700 20 90 40 re W n /Corner Do q 9 0 0 9 1 1 cm /I Do Q', false, false],
  ['none', '0 0 600 850 re f', false, false],
])('a page with %s', (_, content, hasImage, isCovered) => {
  const I = stream('', { Subtype: 'Image', Width: 1, Height: 1 });
  const drawing = (width: number, height: number) =>
    form(SCAN, { BBox: [0, 0, width, height], Resources: { XObject: { I } } });
  const page = pageWith(content, { XObject: { I, Corner: drawing(90, 40), Whole: drawing(600, 850) } });
  expect([drawsImage(page), isCoveredByPictures(page)]).toEqual([hasImage, isCovered]);
});
