import { expect, test } from 'vitest';
import { opened } from '../../../../test/built';
import { handmade } from '../../../../test/fixtures/handmade';
import { markedPlaces } from './markedPlaces';

const picture = '<</Subtype/Image/Width 1/Height 1/BitsPerComponent 8/ColorSpace/DeviceGray>> stream x';

test.each([
  [
    'a text, without what is decoration',
    '/P<</MCID 3>>BDC BT /F 10 Tf 20 50 Td(mot)Tj ET EMC /Artifact BMC 0 0 9 9 re f EMC',
    ['3 mot 20,'],
  ],
  ['an image', '/Figure<</MCID 1>>BDC q 40 0 0 30 10 20 cm /Im Do Q EMC', ['1 - 10,20,50,50']],
  [
    'what is seen of a cropped one',
    '/Figure<</MCID 1>>BDC q 20 25 9 9 re W n 40 0 0 30 10 20 cm /Im Do Q EMC',
    ['1 - 20,25,29,34'],
  ],
  [
    'a drawing, where there is nothing else',
    '/Figure<</MCID 2>>BDC 2 0 0 2 0 0 cm 5 5 m 15 25 l S 1 1 2 2 re W n EMC',
    ['2 - 10,10,30,50'],
  ],
  ['what a form shows there', '/P<</MCID 4>>BDC /Fm Do EMC', ['4  20,', '4 - 0,0,5,5']],
])('a number leads to %s', async (_, content, expected) => {
  const { doc } = await opened(
    handmade('A', {
      A: '/Resources<</Font<</F @face>>/XObject<</Im @im/Fm @fm>>>>',
      Atext: `<<>> stream ${content}`,
      face: '<</Type/Font/Subtype/Type1/BaseFont/Helvetica>>',
      im: picture,
      fm: '<</Subtype/Form/BBox[0 0 99 99]/Resources<</Font<</F @face>>/XObject<</Im @im>>>>>> stream BT /F 10 Tf 20 50 Td(mot)Tj ET 5 0 0 5 0 0 cm /Im Do',
    }),
  );
  const found = markedPlaces(doc.getPage(0)).map(
    ({ mcid, text = '-', rect }) => `${mcid} ${text} ${rect.map(Math.round)}`,
  );
  expect(found.map((place, at) => place.slice(0, expected[at]?.length))).toEqual(expected);
});
