import { expect, test } from 'vitest';
import { form, pageWith, stream } from '../../../../test/fixtures/textPages';
import { readPageText } from '../../text/readPageText';
import { showsPictureUnder } from './imagesUnder';

const IMAGE = { Subtype: 'Image', BitsPerComponent: 8, ColorSpace: 'DeviceGray' };
const PHOTO = 'q 400 0 0 400 100 200 cm /I Do Q';

test.each([
  ['a picture', PHOTO, true],
  ['two large pixels', 'q 60 0 0 60 220 420 cm /Two Do Q', true],
  ['a cropped picture', `q 200 400 200 100 re W n ${PHOTO} Q`, true],
  ['what was cropped off a picture', `q 100 200 300 100 re W n ${PHOTO} Q`, false],
  ['what the frame of a drawing crops off', '/Fm Do', false],
])('a signature over %s', async (_, content, isInk) => {
  const I = stream('\0\xff\0'.repeat(675), { ...IMAGE, Width: 45, Height: 45 });
  const Two = stream('\0\xff', { ...IMAGE, Width: 2, Height: 1 });
  const Fm = form(PHOTO, { BBox: [0, 0, 600, 300], Resources: { XObject: { I } } });
  const text = readPageText(pageWith(content, { XObject: { I, Two, Fm } }));
  expect(await showsPictureUnder(text, [[200, 400, 300, 500]])).toBe(isInk);
});
