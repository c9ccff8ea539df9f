import { expect, test } from 'vitest';
import { handmade } from '../fixtures/handmade';
import { serveViewer } from '../viewerPage/driveViewer';

const open = serveViewer();

/** A red logo and a blue one side by side, and a drawing below; on the second page, which is turned, a red one. */
const picture = (color: string) =>
  `<</Type/XObject/Subtype/Image/Width 1/Height 1/ColorSpace/DeviceRGB/BitsPerComponent 8/Filter/ASCIIHexDecode>> stream ${color}>`;
const LOGOS = handmade('P1 P2', {
  P1: '/MediaBox[0 0 600 800]',
  P2: '/MediaBox[0 0 600 800]/Rotate 90',
  red: picture('FF0000'),
  blue: picture('0000FF'),
  frame: '<</Type/XObject/Subtype/Form/BBox[0 0 600 800]>> stream 0 0.5 0 rg 100 300 200 50 re f',
  resources: '<</Font<</F @font>>/XObject<</Red @red/Blue @blue/Frame @frame>>>>',
  font: '<</Type/Font/Subtype/Type1/BaseFont/Helvetica>>',
  P1text: '<<>> stream q 100 0 0 50 100 600 cm /Red Do Q q 100 0 0 50 300 600 cm /Blue Do Q /Frame Do',
  P2text: '<<>> stream q 100 0 0 50 100 600 cm /Red Do Q',
});

async function openLogos() {
  const viewer = await open(LOGOS, { query: '?frame' });
  const { page } = viewer;
  await viewer.zoomTo(1);
  await page.evaluate(() => window.probe.chooseTool('editObject'));
  await page.locator('.page-object').first().waitFor();
  return viewer;
}

test('x', async () => {
  const { page, drag } = await openLogos();
  const box = await page.locator('.page-object').nth(0).boundingBox();
  console.log(box, await page.locator('.page-object').count());
  await page.screenshot({ path: '/tmp/objlayer/1.png' });
  await page.mouse.click(box!.x + 20, box!.y + 20);
  await page.screenshot({ path: '/tmp/objlayer/2.png' });
  await page.mouse.move(box!.x + 20, box!.y + 20);
  await page.mouse.down();
  await page.mouse.move(box!.x + 60, box!.y + 120, { steps: 5 });
  await page.screenshot({ path: '/tmp/objlayer/3.png' });
  await page.mouse.up();
  await page.screenshot({ path: '/tmp/objlayer/4.png' });
  console.log(
    JSON.stringify(
      await page.evaluate(() => window.probe.app.get(window.probe.slices.documentState).pages[0]!.objectEdits),
    ),
  );
});
