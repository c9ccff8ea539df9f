import { expect, test } from 'vitest';
import { handmade } from '../../../../test/fixtures/handmade';
import { photograph } from '../../../../test/fixtures/photograph';
import { openPdf } from '../../pdf/openPdf';
import { latin1 } from '../../pdf/strings';
import { scanOnPage } from './scanOnPage';

/** Twice as wide as it is high. */
const data = latin1(photograph(1));

const whole = 'q 300 0 0 150 0 0 cm /Scan Do Q';

test.each<[string, boolean, string, string, string?]>([
  ['that fills the page', true, whole, ''],
  ['in the size of an earlier one', false, 'q 9 0 0 9 0 0 cm Q /Scan Do', ''],
  ['in a corner', false, 'q 100 0 0 50 0 0 cm /Scan Do Q', ''],
  ['under a stamp', false, 'q 300 0 0 150 0 0 cm /Scan Do Q BT /F 9 Tf (Vu) Tj ET', ''],
  ['drawn in a mirror', false, 'q -300 0 0 150 300 0 cm /Scan Do Q', ''],
  ['stored as a negative', false, whole, '/Decode[1 0 1 0 1 0]'],
  ['on a layer', false, whole, '/OC<</Type/OCG/Name(L)>>'],
  ['whose file was cut off', false, whole, '', data.slice(0, -2)],
])('a picture %s is all of its page: %s', async (_, expected, content, entries, file = data) => {
  const doc = await openPdf(
    handmade('A', {
      A: '/MediaBox[0 0 300 150]/Resources<</XObject<</Scan @scan>>>>',
      Atext: `<<>> stream ${content}`,
      scan: `<</Subtype/Image/Width 16/Height 8/BitsPerComponent 8/ColorSpace/DeviceRGB/Filter/DCTDecode${entries}>> stream ${file}`,
    }),
  );
  expect(!!scanOnPage(doc.getPage(0))).toBe(expected);
});
