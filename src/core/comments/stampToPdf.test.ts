import { expect, onTestFinished, test } from 'vitest';
import { dejaVuSans } from '../../../test/fixtures/fonts';
import { photograph } from '../../../test/fixtures/photograph';
import { pdfReaders } from '../../../test/pdfReaders';
import { latin1 } from '../pdf/strings';
import { setFontSource } from '../systemFonts/systemFonts';
import type { CustomStamp } from './customStamp';
import { stampFileName } from './stampFileName';
import { stampToPdf } from './stampToPdf';

test('a text stamp is a page of its size that says its label alone, in any script', async () => {
  setFontSource(null, async () => [{ bytes: dejaVuSans(), subset: true }]);
  onTestFinished(() => setFontSource(null));
  const stamp: CustomStamp = { id: 'a', label: 'Reçu à Łódź', color: [0, 0, 1], dynamic: true };
  const read = pdfReaders(await stampToPdf(stamp));
  expect(read.pages()).toEqual(['Reçu à Łódź']);
  const { width, greys } = read.picture(1);
  expect([Math.round((72 * greys.length) / width / 150), greys.some(grey => grey < 100)]).toEqual([32, true]);
  expect(read.carries().metadata).toEqual(expect.arrayContaining(['/Title u:Reçu à Łódź', '/Creator u:Ostrel PDF']));
});

test('a picture fills a page as large as the stamp', async () => {
  const image = { format: 'jpg', base64: btoa(latin1(photograph(1))), width: 96, height: 48 } as const;
  const { qpdf, picture } = pdfReaders(await stampToPdf({ id: 'a', label: 'Logo', image }));
  expect(qpdf('--qdf', '--object-streams=disable', '-')).toMatch(/MediaBox \[\s*0\s+0\s+96\s+48\s*\]/);
  const { width, greys } = picture(1);
  expect([greys[width + 1], greys.at(-1)].map(grey => (grey as number) < 128)).toEqual([true, false]);
});

test.each([
  ['a/b:c?', 'a-b-c-.pdf'],
  [' Visé. ', 'Visé.pdf'],
  ['. .', 'Tampon.pdf'],
  ['é'.repeat(200), `${'é'.repeat(120)}.pdf`],
])('the file of « %s » is %s', (label, name) => {
  expect(stampFileName(label, 'pdf')).toBe(name);
});
