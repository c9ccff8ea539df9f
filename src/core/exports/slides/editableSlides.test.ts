import { expect, test } from 'vitest';
import { handmade } from '../../../../test/fixtures/handmade';
import { openPdf } from '../../pdf/openPdf';
import { plainLines } from '../../text/plainText';
import { editableSlides } from './editableSlides';

const show = (text: string, place: string, mode = 0) => `BT /F 10 Tf ${mode} Tr ${place} Tm (${text}) Tj ET `;

test('what becomes a text box is gone from the picture, and all else stays there alone', async () => {
  const content = [
    show('Title', '1 0 0 1 20 150'),
    show('Slanting', '.7 .7 -.7 .7 100 20'),
    show('Hidden', '1 0 0 1 20 100'),
    '0 g 15 95 60 15 re f ',
    show('Under a form', '1 0 0 1 120 100'),
    '/Box Do ',
    show('Beside the page', '1 0 0 1 270 50'),
    show('Recognised', '1 0 0 1 20 60', 3),
  ].join('');
  const file = handmade('one turned', {
    resources: '<</Font<</F @font>>/XObject<</Box @box>>>>',
    box: '<</Subtype/Form/BBox[0 0 300 200]>> stream 0 g 115 95 80 15 re f',
    onetext: `<<>> stream ${content}`,
    turned: '/Rotate 90',
  });

  const { textless, texts } = await editableSlides(await openPdf(file));
  const textOf = (boxes: typeof texts) =>
    boxes.map(page => page.map(({ lines }) => lines.map(({ runs }) => runs.map(run => run.text).join('')).join('\n')));
  expect(textOf(texts)).toEqual([['Title'], []]);
  expect(texts[0]?.[0]?.x).toBe(20);
  // The baseline is 50 points from the top.
  expect(texts[0]?.[0]?.y).toBeCloseTo(50 - 9.5);
  const left = (await openPdf(textless)).getPages().map(plainLines);
  expect(left).toEqual([['Slanting', 'Hidden', 'Under a form', 'Beside the page', 'Recognised'], ['turned']]);

  const withScans = await editableSlides(await openPdf(file), true);
  expect(textOf(withScans.texts)[0]).toEqual(['Title', 'Recognised']);
});

test('a text becomes a box though a picture lies over it, where that was cropped', async () => {
  const picture = 'q 50 90 200 60 re W n 400 0 0 400 0 0 cm /I Do Q';
  const file = handmade('one', {
    resources: '<</Font<</F @font>>/XObject<</I @image>>>>',
    image: '<</Subtype/Image/Width 1/Height 1/ColorSpace/DeviceGray/BitsPerComponent 8>> stream x',
    onetext: `<<>> stream ${show('Above', '1 0 0 1 60 170')}${show('Under', '1 0 0 1 60 120')}${picture}`,
  });
  const { textless } = await editableSlides(await openPdf(file));
  expect((await openPdf(textless)).getPages().map(plainLines)).toEqual([['Under']]);
});
