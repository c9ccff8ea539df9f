/*
 * Has a two-page PDF recognised anew inside the viewer's page, once to the end and once broken off
 * by its own progress callback. The bytes that come back are then read outside the browser, for
 * the text that each page yields and for its picture.
 */
import { expect, test } from 'vitest';
import { handmade } from '../fixtures/handmade';
import { pdfReaders, strayInk } from '../pdfReaders';
import { openViewer as open } from '../viewerPage/driveViewer';

/**
 * The text goes into a PDF string as it is, so it can't hold an unpaired bracket or a backslash.
 */
const say = (font: string, x: number, y: number, text: string) => `BT /${font} 20 Tf ${x} ${y} Td (${text}) Tj ET`;

/** One page claims to say something else than it shows. Of the other, which lies on its side, not all text can be found. */
const LYING = handmade('Lying Doubtful', {
  resources: '<</Font<</F @font/L @lying>>>>',
  lying: '<</Type/Font/Subtype/Type1/BaseFont/Helvetica/ToUnicode @map>>',
  map: '<<>> stream 1 begincodespacerange <00> <FF> endcodespacerange 1 beginbfrange <20> <7E> <0041> endbfrange',
  Lyingtext: `<<>> stream 1 0 0 rg 20 20 60 60 re f 0 g ${say('L', 20, 150, 'Facture du notaire')}`,
  Doubtful: '/Rotate 90',
  Doubtfultext: `<<>> stream q 0 1 -1 0 300 0 cm ${say('F', 10, 150, 'Bonjour Paris')} Q ${say('Lost', 400, 400, 'x')}`,
});

test('pages say what they show once they are recognised, and look as before', async () => {
  const { page } = await open(LYING);
  const { made, pages, progress, stopped } = await page.evaluate(async pdf => {
    const { forcedOcrPdf } = await window.probe.exporting();
    const progress: string[] = [];
    const onProgress = (done: number, total: number) => progress.push(`${done}/${total}`);
    const { bytes, pages } = await forcedOcrPdf(pdf.slice(), 'Acte', 'fra', { onProgress });
    const stop = (done: number) => {
      if (done === 1) throw new Error('stopped');
    };
    const stopped = await forcedOcrPdf(pdf.slice(), 'Acte', 'fra', { onProgress: stop }).catch(String);
    return { made: [...bytes], pages, progress: [...new Set(progress)], stopped };
  }, new Uint8Array(LYING));
  expect({ pages, progress, stopped }).toEqual({
    pages: 2,
    progress: ['0/2', '1/2', '2/2'],
    stopped: 'Error: stopped',
  });

  // By its map the first page reads wrongly: code 20 hex stands for 41 hex, so the F of 'Facture'
  // (46) would come out as g (67). The right words have to come from what is drawn.
  const copy = pdfReaders(Uint8Array.from(made));
  expect(copy.pages().map(text => text.trim())).toEqual(['Facture du notaire', 'Bonjour Paris']);
  const [drawing, turned] = [copy.picture(1), copy.picture(2)];
  // 60 units at 150 pixels to the inch make 60 / 72 * 150 = 125 pixels a side.
  expect(drawing.greys.filter(grey => grey < 128).length).toBe(125 ** 2);
  expect(strayInk(pdfReaders(LYING).picture(2), turned)).toBe(0);
});
