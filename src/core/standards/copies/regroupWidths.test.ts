import { expect, test } from 'vitest';
import { handmade } from '../../../../test/fixtures/handmade';
import { asDict, listAt, refOfId } from '../../pdf/objects';
import { openPdf } from '../../pdf/openPdf';
import type { PDFRef } from '../../pdf/pdflib';
import { readCidMetrics } from '../../pdfFonts/cidMetrics';
import { regroupWidths } from './regroupWidths';

test('a long list of widths becomes a few, and every letter keeps its own', async () => {
  const single = Array.from({ length: 3000 }, (_, cid) => `${3 * cid} ${3 * cid + 1} ${300 + (cid % 7)}`);
  const font = `<</Type/Font/Subtype/CIDFontType2/DW 400/W[${single.join(' ')} 9500[123 456]]>>`;
  const doc = await openPdf(handmade('A', { font }));
  const ref = refOfId('1R') as PDFRef;
  const cids = Array.from({ length: 9600 }, (_, cid) => cid);
  const widths = () => {
    const metrics = readCidMetrics(asDict(doc.context.lookup(ref)), false);
    return cids.map(cid => metrics(cid).width);
  };
  const before = widths();
  expect(regroupWidths(doc, ref)).toBe(true);
  expect(widths()).toEqual(before);
  expect(listAt(asDict(doc.context.lookup(ref)), 'W')).toHaveLength(6);
});
