import { describe, expect, test } from 'vitest';
import { handmade } from '../fixtures/handmade';
import { serveViewer } from '../viewerPage/driveViewer';

const open = serveViewer();

/** A picture of four colours, 100 points wide and 50 high, with a comment and a word over it. */
const withPicture = (page: string) =>
  handmade('P1', {
    P1: `/MediaBox[0 0 600 800]/Annots[@note]${page}`,
    P1text: '<<>> stream q 100 0 0 50 200 300 cm /Im Do Q BT /F 9 Tf 20 20 Td (A) Tj ET',
    resources: '<</Font<</F @font>>/XObject<</Im @picture>>>>',
    picture:
      '<</Subtype/Image/Width 2/Height 2/BitsPerComponent 8/ColorSpace/DeviceRGB/Filter/ASCIIHexDecode>> stream FF0000 00FF00 0000FF FFFF00>',
    note: '<</Type/Annot/Subtype/Square/Rect[200 300 250 325]/IC[0 0 0]/C[0 0 0]/AP<</N @look>>>>',
    look: '<</Subtype/Form/BBox[0 0 50 25]>> stream 0 0 50 25 re f',
  });

describe('trial', () => {
  test.each([
    ['', 0],
    ['/Rotate 90', 0],
    ['/Rotate 90', 90],
    ['/CropBox[150 250 400 400]', 0],
    ['/CropBox[220 250 400 400]', 0],
    ['/UserUnit 2', 0],
  ])('%s turned by %i', async (entries, turn) => {
    const { page } = await open(withPicture(entries));
    const found = await page.evaluate(async turn => {
      const { app, slices, pageObjectImage } = window.probe;
      app.doc.update(([first]) => [{ ...first!, rotation: turn }]);
      const [first] = app.get(slices.documentState).pages;
      const done = await pageObjectImage(first!, [200, 300, 300, 350], 'copy');
      const [item] = await navigator.clipboard.read();
      const image = await createImageBitmap(await item!.getType('image/png'));
      const pen = new OffscreenCanvas(image.width, image.height).getContext('2d')!;
      pen.drawImage(image, 0, 0);
      const at = (x: number, y: number) =>
        pen
          .getImageData(Math.floor(x * image.width), Math.floor(y * image.height), 1, 1)
          .data.slice(0, 3)
          .join();
      return {
        done,
        types: item!.types,
        size: [image.width, image.height],
        colors: [at(0.1, 0.1), at(0.9, 0.1), at(0.1, 0.9), at(0.9, 0.9)],
      };
    }, turn);
    console.log(entries, turn, JSON.stringify(found));
  });
});
