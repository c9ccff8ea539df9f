import { expect, test } from 'vitest';
import { handmade } from '../../../test/fixtures/handmade';
import { openPdf } from '../pdf/openPdf';
import { spacedLines, withLettersTogether } from './lettersTogether';
import { type PageTextItem, prepare } from './prepare';

/** In letters of 10 points. */
const item = (str: string, x: number, y: number, width: number): PageTextItem => ({
  str,
  transform: [10, 0, 0, 10, x, y],
  width,
  height: 10,
  hasEOL: true,
});

test.each([
  ['words whose letters stand apart are whole', 'D E L AVA L', 'M. DELAVAL Vu'],
  ['what the engine reads otherwise stays as it is', 'D E L AVA', 'M. D E L AVA Vu'],
])('%s', async (_, read, expected) => {
  const name = '(D) -200 (E) -200 (L) -200 (A) -130 (V) -130 (A) -200 (L)';
  const bytes = handmade('A', { Atext: `<<>> stream BT /F 10 Tf 20 100 Td [${name}] TJ 0 -20 Td (Vu) Tj ET` });
  const lines = spacedLines((await openPdf(bytes)).getPage(0));
  const items = withLettersTogether([item('M.', 20, 120, 10), item(read, 20, 100, 55), item('Vu', 20, 80, 12)], lines);
  expect(prepare(items).display).toBe(expected);
});
