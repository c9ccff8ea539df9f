/*
 * Builds small PDFs from the content streams of their pages, opens each with the rendering engine
 * and with `openPdf`, as `looksScanned` needs both, and compares its answer. The cases lie on
 * either side of its limits for characters and pages.
 */
import '../../../../test/engineInNode';
import { expect, onTestFinished, test } from 'vitest';
import { handmade } from '../../../../test/fixtures/handmade';
import { openPdf } from '../../../core/pdf/openPdf';
import { loadPdf } from '../opening/engine';
import type { DocumentSource } from '../opening/source';
import { looksScanned } from './looksScanned';

const IMAGE = '<</Subtype/Image/Width 1/Height 1/BitsPerComponent 8/ColorSpace/DeviceGray>> stream x';
/** As large as its page. */
const SCAN = 'q 300 0 0 200 0 0 cm /Scan Do Q';

// "12" is just within the limit of two characters, "123" beyond it. The first strip fills the
// lower 100 points; the second `cm` counts in its units, so 1 up is another 100. "Annexe" is on a
// fourth page, which isn't looked at.
test.each([
  ['scans', true, [SCAN, SCAN]],
  ['a scan with two characters', true, [`${SCAN} BT /F 9 Tf (12) Tj ET`]],
  ['a scan, then a page with three', false, [SCAN, `${SCAN} BT /F 9 Tf (123) Tj ET`]],
  ['a blank page', false, ['']],
  ['a letter and a small picture', false, ['BT /F 9 Tf (A) Tj ET q 90 0 0 90 20 20 cm /Scan Do Q']],
  ['a scan in two strips, then its blank back', true, ['300 0 0 100 0 0 cm /Scan Do 1 0 0 1 0 1 cm /Other Do', '']],
  ['text after three scans', true, [SCAN, SCAN, SCAN, 'BT /F 9 Tf (Annexe) Tj ET']],
])('a document of %s looks scanned: %s', async (_, expected, contents) => {
  // Page A has its content in the object `Atext`; the letters suffice for four pages.
  const names = contents.map((_, index) => 'ABCD'.charAt(index));
  const bytes = handmade(names.join(' '), {
    ...Object.fromEntries(names.map((name, index) => [`${name}text`, `<<>> stream ${contents[index]}`])),
    font: '<</Type/Font/Subtype/Type1/BaseFont/Helvetica>>',
    resources: '<</Font<</F @font>>/XObject<</Scan @scan/Other @other>>>>',
    scan: IMAGE,
    other: IMAGE,
  });
  const { pdf, destroy } = await loadPdf(bytes);
  onTestFinished(destroy);
  expect(await looksScanned({ pdf, editable: openPdf(bytes) } as DocumentSource)).toBe(expected);
});
