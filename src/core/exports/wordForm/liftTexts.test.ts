import { expect, test } from 'vitest';
import { handmade } from '../../../../test/fixtures/handmade';
import { openPdf } from '../../pdf/openPdf';
import type { PDFPage } from '../../pdf/pdflib';
import { plainLines } from '../../text/plainText';
import { liftTexts } from './liftTexts';

test('no frame is given to a text that is hidden under a box, nor to one with a sign that its font alone knows', async () => {
  const show = (text: string, y: number) => `BT /F 10 Tf 20 ${y} Td (${text}) Tj ET `;
  const marker = 'q /Marker gs 1 1 0 rg 15 145 60 15 re f Q ';
  const content = `${show('Marked', 150)}${marker}${show('Hidden', 100)}0 g 15 95 60 15 re f ${show('Signs $', 50)}`;
  const font = '<</Type/Font/Subtype/Type1/BaseFont/Helvetica/Encoding<</Differences[36/sign.alt7]>>>>';
  const resources = '<</Font<</F @font>>/ExtGState<</Marker<</BM/Multiply>>>>>>';
  const doc = await openPdf(handmade('one', { onetext: `<<>> stream ${content}`, font, resources }));
  const page = doc.getPage(0) as PDFPage;
  const { texts } = await liftTexts(page, []);
  expect(texts.map(({ lines }) => lines.flat().map(({ text }) => text))).toEqual([['Marked']]);
  expect(plainLines(page)).toEqual(['Hidden', 'Signs \ufffd']);
});
