import '../../../../test/engineInNode';
import { expect, onTestFinished, test } from 'vitest';
import { handmade } from '../../../../test/fixtures/handmade';
import { openPdf } from '../../../core/pdf/openPdf';
import { loadPdf } from '../engine';
import type { DocumentSource } from '../source';
import { looksScanned } from './looksScanned';

test.each([
  ['scans', true, ['/Scan Do', '/Scan Do']],
  ['a scan with two characters', true, ['/Scan Do BT /F 9 Tf (12) Tj ET']],
  ['a scan, then a page with three', false, ['/Scan Do', '/Scan Do BT /F 9 Tf (123) Tj ET']],
  ['a blank page', false, ['']],
  ['text after three scans', true, ['/Scan Do', '/Scan Do', '/Scan Do', 'BT /F 9 Tf (Annexe) Tj ET']],
])('a document of %s looks scanned: %s', async (_, expected, contents) => {
  const names = contents.map((_, index) => 'ABCD'.charAt(index));
  const bytes = handmade(names.join(' '), {
    ...Object.fromEntries(names.map((name, index) => [`${name}text`, `<<>> stream ${contents[index]}`])),
    font: '<</Type/Font/Subtype/Type1/BaseFont/Helvetica>>',
    resources: '<</Font<</F @font>>/XObject<</Scan @scan>>>>',
    scan: '<</Subtype/Image/Width 1/Height 1/BitsPerComponent 8/ColorSpace/DeviceGray>> stream x',
  });
  const { pdf, destroy } = await loadPdf(bytes);
  onTestFinished(destroy);
  expect(await looksScanned({ pdf, editable: openPdf(bytes) } as DocumentSource)).toBe(expected);
});
