import { expect, onTestFinished, test } from 'vitest';
import { dejaVuSans } from '../../../test/fixtures/fonts';
import { pdfReaders } from '../../../test/pdfReaders';
import { setFontSource } from '../systemFonts/systemFonts';
import { textToPdf } from './textToPdf';

const read = async (text: string) => pdfReaders(await textToPdf(text, 'Presse-papiers'));
const numbers = (count: number) => Array.from({ length: count }, (_, index) => `${index + 1}`);

test.each([
  [0, [0]],
  [50, [50]],
  [51, [50, 1]],
  [120, [50, 50, 20]],
])('%i lines are on pages of 50', async (count, expected) => {
  const { pages, everything } = await read(numbers(count).join('\r\n'));
  expect(pages().map(page => page.split(/\s+/).filter(Boolean).length)).toEqual(expected);
  expect(everything()).toContain('/Title (Presse-papiers)');
});

test('lines break between words, and a word that is wider than the page within', async () => {
  const words = `    Début ${'mot '.repeat(60)}`;
  const address = `https://exemple.fr/${'a'.repeat(200)}/fin`;
  const { pages, rightEdge, everything } = await read(`${words}\n${address}`);
  const lines = pages()[0]?.split('\n') ?? [];
  expect(lines.join(' ')).toContain(words.trim());
  expect(lines.join('')).toContain(address);
  expect(rightEdge()).toBeLessThan(595.28 - 56 + 0.01);
  expect(everything()).toMatch(/BT 56 774\.89 Td/);
});

test('what Helvetica lacks is written with an installed font', async () => {
  setFontSource(null, async () => [{ bytes: dejaVuSans(), subset: true }]);
  onTestFinished(() => setFontSource(null));
  const lines = ['« Œuvre » à 12 €', 'Zażółć gęślą jaźń', 'Ελλάδα → Россия'];
  const { pages, fonts } = await read(lines.join('\n'));
  expect(pages()[0]?.split('\n')).toEqual(lines);
  expect(fonts().map(font => font.split(/\s/)[0])).toEqual(expect.arrayContaining(['Helvetica']));
});

test('Arabic and Hebrew lines begin at the right', async () => {
  setFontSource(null, async () => [{ bytes: dejaVuSans(), subset: true }]);
  onTestFinished(() => setFontSource(null));
  const { pages, rightEdge } = await read('שלום עולם English 2026\nمرحبا بالعالم');
  const plain = pages()[0]
    ?.replace(/[\u202a-\u202e]/g, '')
    .split('\n');
  expect(plain?.map(line => line.replace(/\s+/g, ' '))).toEqual(['שלום עולם English 2026', 'مرحبا بالعالم']);
  expect(rightEdge()).toBeCloseTo(595.28 - 56, 0);
});
