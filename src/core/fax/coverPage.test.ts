import { expect, onTestFinished, test } from 'vitest';
import { dejaVuSans } from '../../../test/fixtures/fonts';
import { pdfReaders } from '../../../test/pdfReaders';
import { setFontSource } from '../systemFonts/systemFonts';
import { type CoverPageInfo, coverPage } from './coverPage';

const info: CoverPageInfo = {
  to: [
    { name: 'Mairie de Łódź', number: '03 20 12' },
    { name: '', number: '+33 4' },
  ],
  from: 'Zoë',
  fromNumber: '',
  subject: '',
  message: 'Bonjour,\r\n\r\nmerci.',
  pages: 3,
  date: new Date(2026, 1, 3),
};
const linesOf = async (changed: Partial<CoverPageInfo>) => {
  const { bytes, missingLetters } = await coverPage({ ...info, ...changed });
  const pages = pdfReaders(bytes)
    .pages()
    .map(page =>
      page
        .split('\n')
        .map(line => line.trim().replace(/\s+/g, ' '))
        .filter(Boolean),
    );
  return { pages: pages.filter(lines => lines.length), missingLetters };
};

test('a cover names who writes to whom, with installed fonts where they are needed', async () => {
  setFontSource(null, async () => [{ bytes: dejaVuSans(), subset: true }]);
  onTestFinished(() => setFontSource(null));
  const { pages, missingLetters } = await linesOf({});
  expect(pages.flat().join('|')).toBe(
    'TÉLÉCOPIE|Date|03/02/2026|À|Mairie de Łódź, +33 4|Fax|03 20 12, +33 4|De|Zoë|Pages|3 + page de garde|Bonjour,|merci.',
  );
  expect(missingLetters).toEqual([]);
});

test('what is too long for a page goes on, to the last line', async () => {
  const message = Array.from({ length: 80 }, (_, index) => `Ligne ${index + 1}.`);
  const to = Array.from({ length: 300 }, (_, index) => ({ name: `Service ${index + 1}`, number: `${index + 1}` }));
  const few = await linesOf({ message: message.join('\n') });
  expect(few.pages).toHaveLength(3);
  expect(few.pages.flat().slice(-80)).toEqual(message);
  const many = (await linesOf({ to, message: 'Fin' })).pages.flat();
  expect(many.join(' ')).toContain('Service 300');
  expect(many.at(-1)).toBe('Fin');
});
