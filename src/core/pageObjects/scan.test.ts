import { expect, test } from 'vitest';
import { opened } from '../../../test/built';
import { handmade } from '../../../test/fixtures/handmade';
import { readPageObjects } from './scan';

const IMAGE = '<</Subtype/Image/Width 1/Height 1/BitsPerComponent 8/ColorSpace/DeviceGray>> stream @';
const form = (content: string) => `<</Subtype/Form/BBox[0 0 300 200]/Resources @resources>> stream ${content}`;

test.each([
  ['small ones count', 'q 50 0 0 3 0 0 cm/Im Do Q q 0 50 -50 0 100 99 cm/Im Do Q', 'Im#1 50,99,100,149'],
  [
    'what is missing doesn’t',
    '/No Do 9 0 0 9 1 1 cm/Im Do BI/W 1/H 1/BPC 8/CS/G ID @ EI',
    'Im#0 1,1,10,10 inline#0 1,1,10,10',
  ],
  ['a Q too many is passed over', 'Q 9 0 0 9 1 1 cm/Im Do', 'Im#0 1,1,10,10'],
  ['a drawing is as large as its ink', '/Logo Do', 'Logo#0 20,30,60,50'],
  ['or as what is seen of that', '/Cut Do', 'Cut#0 20,30,50,40'],
  ['also in another drawing, or in itself', '1 0 0 1 5 0 cm/Outer Do', 'Outer#0 25,30,65,50'],
  ['a shading fills its clip', '/Shaded Do', 'Shaded#0 20,30,60,50'],
  ['a background is none', '/Sheet Do', ''],
  ['a frame that shows all of it', 'q 9 0 0 9 1 1 cm 0 0 m 0 1 l 1 1 l 1 0 l h W n/Im Do Q', 'Im#0 1,1,10,10 framed'],
  ['one that cuts it', 'q 1 1 5 9 re W n 9 0 0 9 1 1 cm/Im Do Q', 'Im#0 1,1,10,10 clipped'],
  ['any other shape', 'q 0 0 m 0 99 l 99 0 l W n 9 0 0 9 1 1 cm/Im Do Q', 'Im#0 1,1,10,10 clipped'],
])('%s', async (_, content, expected) => {
  const file = handmade('A1', {
    A1text: `<<>> stream ${content}`,
    resources: '<</XObject<</Im @image/Logo @logo/Cut @cut/Outer @outer/Shaded @shaded/Sheet @sheet>>>>',
    image: IMAGE,
    logo: form('0 0 300 200 re W n 20 30 40 20 re f BT ET'),
    cut: form('20 30 30 10 re W n 0 0 200 100 re f 100 100 m 200 100 l S'),
    shaded: form('q 20 30 40 20 re W n /S sh Q'),
    outer: form('/Outer Do/Logo Do'),
    sheet: form('0 0 290 190 re f'),
  });
  const { doc } = await opened(file);
  const found = readPageObjects(doc.getPage(0)).map(({ key, bbox, clipped, frame }) =>
    [key, bbox.map(Math.round), ...(clipped ? ['clipped'] : []), ...(frame ? ['framed'] : [])].join(' '),
  );
  expect(found.join(' ')).toBe(expected);
});
