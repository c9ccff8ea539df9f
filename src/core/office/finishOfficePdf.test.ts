import { expect, test } from 'vitest';
import { handmade, outline } from '../../../test/fixtures/handmade';
import { pdfReaders } from '../../../test/pdfReaders';
import { finishOfficePdf } from './finishOfficePdf';

/** Pages of lines. One that begins with "#" is large. */
function written(pages: readonly string[], objects: Record<string, string> = {}) {
  const texts = pages.map((page, index) => {
    const lines = page.split('/').map((line, row) => {
      const [size, text] = line.startsWith('#') ? [14, line.slice(1)] : [9, line];
      return `BT /F ${size} Tf 20 ${180 - 20 * row} Td (${text}) Tj ET`;
    });
    return [`P${index + 1}text`, `<<>> stream ${lines.join('\n')}`] as const;
  });
  return handmade(pages.map((_, index) => `P${index + 1}`).join(' '), {
    font: '<</Type/Font/Subtype/Type1/BaseFont/Helvetica/Encoding/WinAnsiEncoding>>',
    ...Object.fromEntries(texts),
    ...objects,
  });
}

const bookmarksOf = (pdf: Uint8Array) => pdfReaders(pdf).carries().bookmarks;

test.each<[title: string, pages: string[], headings: string, found: string]>([
  ['a table of contents', ['Sommaire/Vue .... 2/Bilan .... 3', '#Vue/texte', '#Bilan/texte'], 'Vue Bilan', '2 3'],
  ['an agenda in the look of the headings', ['Vue/Bilan', 'Vue/texte', 'Bilan/texte'], 'Vue Bilan', '2 3'],
  ['running headers', ['Bilan/#Vue/texte', 'Bilan/texte', 'Bilan/#Bilan/texte', 'Bilan/texte'], 'Vue Bilan', '1 3'],
  ['an index at the end', ['#Vue/texte', '#Bilan/texte', 'Bilan 2/Vue 1'], 'Vue Bilan', '1 2'],
  ['numbers before headings', ['Vue ... 2/Bilan ... 2', '#1.Vue/texte/#Annexe B - Bilan'], 'Vue Bilan', '2 2'],
  ['the same heading twice', ['#Vue/#Bilan', '#Suite/texte', '#Bilan/texte'], 'Vue Bilan Suite Bilan', '1 1 2 3'],
  ['years', ['Vue 2023 .... 2', '#Vue/En 2023', '#2023/texte'], 'Vue 2023', '2 3'],
  ['a heading on two lines', ['Organisation ... 2', '#ORGANI-/#SATION/texte'], 'Organisation', '2'],
  ['a heading before its text', ['#Vue/texte', 'Bilan. Le texte suit', '#Fin'], 'Vue Bilan Fin', '1 2 3'],
  ['a heading that is nowhere', ['#Vue/texte', '#Fin'], 'Vue Bilan Fin', '1 2'],
])('%s: bookmarks lead to the headings', async (_, pages, headings, found) => {
  const paragraphs = headings.split(' ').map(text => ({ text, level: 1 }));
  const finished = await finishOfficePdf({ name: 'a.pdf', bytes: written(pages), paragraphs }, '');
  expect(
    bookmarksOf(finished)
      .map(bookmark => /\[p(\d+) \/Fit\]/.exec(bookmark)?.[1])
      .join(' '),
  ).toBe(found);
});

test('bookmarks lie under each other by their levels, in place of those of the office suite', async () => {
  const bytes = written(['#Un/#Deux/#Trois/#Quatre'], {
    catalog: '/Outlines @outlines',
    ...outline(['/Title(Ancien)/Dest[@P1/Fit]']),
  });
  const finish = (...texts: string[]) => {
    const paragraphs = texts.map((text, index) => ({ text, level: [1, 3, 2, 1][index] ?? 1 }));
    return finishOfficePdf({ name: 'a.pdf', bytes, paragraphs }, '');
  };
  const to = '→ [p1 /Fit]';
  expect(bookmarksOf(await finish('Un', 'Deux', 'Trois', 'Quatre'))).toEqual(
    ['Un', ' Deux', ' Trois', 'Quatre'].map(title => `${title} ${to}`),
  );
  expect(await finish('Absent')).toBe(bytes);
});

test('properties become fields of the document, but for entries that hold no free text', async () => {
  const info = '/Company(Ancienne)/Title(Rapport)/Trapped/False';
  const properties = { Company: 'Mairie (Élier)', Validé: 'Oui', Trapped: 'non', Vide: '' };
  const finished = await finishOfficePdf({ name: 'a.pdf', bytes: written(['a'], { info }), properties }, '');
  expect(pdfReaders(finished).carries().metadata).toEqual([
    '/Company u:Mairie (Élier)',
    '/Title u:Rapport',
    '/Trapped /False',
    '/Validé u:Oui',
  ]);
});

test('only the chosen pages stay, in the order typed', async () => {
  const bytes = written(['#Un', '#Deux', '#Trois']);
  const paragraphs = ['Un', 'Deux', 'Trois'].map(text => ({ text, level: 1 }));
  const keep = (pages: string) => finishOfficePdf({ name: 'Été.pdf', bytes, paragraphs }, pages);
  const kept = pdfReaders(await keep('3, 1'));
  expect(kept.pages()).toEqual(['Trois', 'Un']);
  expect(kept.carries().bookmarks).toEqual(['Un → [p2 /Fit]', 'Trois → [p1 /Fit]']);
  await expect(keep('1-3, 8')).rejects.toThrow('« Été.pdf » : pages choisies hors du document (3 page(s))');
  expect(await finishOfficePdf({ name: 'a.pdf', bytes }, '1-3')).toBe(bytes);
});
