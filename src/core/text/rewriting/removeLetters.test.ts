import { describe, expect, test } from 'vitest';
import {
  type Entries,
  evenFont,
  form,
  japaneseFont,
  pageWith,
  readWithEngineCMaps,
} from '../../../../test/fixtures/textPages';
import { pageContentBytes } from '../../content/pageContent';
import { type PDFPage, PDFString } from '../../pdf/pdflib';
import { latin1 } from '../../pdf/strings';
import { readPageText } from '../readPageText';
import { shownItems } from '../shownItems';
import { rewriteWithout } from './removeLetters';
import { setPageContent } from './rewriteContent';

readWithEngineCMaps();

const GONE = /[xぃ]/;

/** Takes the letters "x" out of a page, and gives its new content on one line. */
async function withoutX(page: PDFPage, after?: string) {
  const text = readPageText(page);
  const goes = Array.from(shownItems(text), ([item]) => item).filter(item => GONE.test(item.glyph.text));
  await setPageContent(page, rewriteWithout(page, text, new Set(goes)), text.depth, after);
  return latin1(pageContentBytes(page)).replace(/\s+/g, ' ').trim();
}

/** Each letter with its place and its size. */
const letters = (page: PDFPage) =>
  Array.from(shownItems(readPageText(page)), ([{ glyph }, { fs, u }]) =>
    [
      glyph.text,
      ...[...glyph.place, glyph.width, fs, ...u].map(value => value.toFixed(3).replace('-0.000', '0.000')),
    ].join(' '),
  );

const Properties = { P: { MCID: 3, Lang: PDFString.of('fr'), ActualText: PDFString.of('axe') } };

test.each<[what: string, content: string, left: string, resources?: Entries]>([
  [
    'of a word one gap is left, whatever had placed its letters',
    '(a) Tj 7 0 Td (x) Tj 8 0 Td [(x) -30 (x)] TJ 9 0 Td [(b) 20 (c) 5 (x) 6 (d) 7] TJ (e) Tj ET',
    '(a) Tj 1 0 0 1 24 0 Tm [<62> 20 <63>] TJ 1 0 0 1 38.69 0 Tm <64> Tj 1 0 0 1 43.62 0 Tm <65> Tj ET',
  ],
  [
    'lines further down stay as they are, without the moves that led to them',
    '(a) Tj 7 0 Td (x) Tj 8 0 Td 1 -14 Td (b) Tj 9 0 Td [5 (c) -3 (d)] TJ 6 0 Td [2 (x)] TJ 7 0 Td [-90 (e)] TJ ET',
    '(a) Tj 1 0 0 1 16 -14 Tm (b) Tj 9 0 Td [5 (c) -3 (d)] TJ 1 0 0 1 38.9 -14 Tm <65> Tj ET',
  ],
  [
    'also when each has a matrix, a clip and a text object of its own',
    '(a) Tj ET q 1 0 0 1 20 0 cm 0 0 5 9 re W n BT 80 Tz (x) Tj ET Q q 1 0 0 1 27 0 cm BT (x) Tj ET Q q 1 0 0 1 36 0 cm BT (b) Tj ET Q',
    '(a) Tj ET q 1 0 0 1 36 0 cm BT (b) Tj ET Q',
  ],
  [
    'also when one matrix builds on the other',
    '(a) Tj ET 1 0 0 1 20 0 cm BT 80 Tz 1 0 0 rg (x) Tj ET 2 0 0 2 7 0 cm BT 70 Tz 0 g (x) Tj ET 1 0 0 1 9 0 cm BT 90 Tz (b) Tj ET',
    '(a) Tj ET 0 g 2 0 0 2 45 0 cm BT 90 Tz (b) Tj ET',
  ],
  [
    'what moves set besides stays',
    '0 -12 TD (a) Tj 0 -14 TD (x) Tj 1 2 (x) " T* (b) Tj ET BT 1 0 0 1 0 90 Tm (c) \' ET',
    "0 -12 TD (a) Tj 14 TL 1 Tw 2 Tc 1 0 0 1 0 -54 Tm (b) Tj ET BT 1 0 0 1 0 90 Tm (c) ' ET",
  ],
  [
    'spacings, scale and rise count',
    "1 Tc 2 Tw 50 Tz 3 Ts (a x b) Tj (c) ' ET",
    '1 Tc 2 Tw 50 Tz 3 Ts 1 0 0 1 0 0 Tm <6120> Tj 1 0 0 1 10 0 Tm <2062> Tj 1 0 0 1 0 0 Tm <63> Tj ET',
  ],
  [
    'a tiny matrix keeps its digits',
    '(a) Tj /F -1000000 Tf 0.0000123456789 0 0 -0.0000123456789 7 9 Tm (xb) Tj ET',
    '(a) Tj /F -1000000 Tf 0.0000123456789 0 0 -0.0000123456789 0.82716055 9 Tm <62> Tj ET',
  ],
  [
    'text in a font that is missing stays with what follows it',
    '(xa) Tj 0 20 Td /G 10 Tf (x) Tj /F 10 Tf (b) Tj ET',
    '1 0 0 1 5 0 Tm <61> Tj /G 10 Tf 1 0 0 1 0 20 Tm <78> Tj /F 10 Tf <62> Tj ET',
  ],
  [
    'vertical writing',
    '/V 10 Tf [<034b> 50 <034c> 50 <034d>] TJ ET',
    '/V 10 Tf 1 0 0 1 0 0 Tm <034b> Tj 1 0 0 1 0 -21 Tm <034d> Tj ET',
    { Font: { F: evenFont(), V: japaneseFont('Identity-V') } },
  ],
  [
    'letters that only clip leave a clip',
    '(a) Tj 7 Tr (x) Tj ET 0 0 9 9 re f BT 0 Tr (a) Tj ET',
    '(a) Tj 7 Tr ET 0 0 0 0 re W n 0 0 9 9 re f BT 0 Tr (a) Tj ET',
  ],
  [
    'texts for those who copy or listen go with a letter, and empty marks too',
    '/Span <</ActualText (axe) /MCID 2>> BDC (a) Tj /P /P BDC (x) Tj (e) Tj EMC EMC /A <</MCID 4>> BDC (x) Tj EMC /P /P BDC (b) Tj EMC ET',
    '/Span <</MCID 2>> BDC (a) Tj /P <</MCID 3 /Lang (fr)>> BDC 1 0 0 1 10 0 Tm <65> Tj EMC EMC /P /P BDC 1 0 0 1 20 0 Tm <62> Tj EMC ET',
    { Properties },
  ],
])('%s', async (_, content, left, resources) => {
  const page = pageWith(`BT /F 10 Tf ${content}`, resources);
  const before = letters(page);
  expect(await withoutX(page)).toBe(`q BT /F 10 Tf ${left} Q`);
  expect(letters(page)).toEqual(before.filter(letter => !GONE.test(letter)));
});

test('what comes after the content begins as the page does, whatever the content leaves open or closes too often', async () => {
  const page = pageWith('Q 2 0 0 2 0 0 cm Q q q BT /F 10 Tf /OC /Hidden BDC (xa) Tj');
  const before = letters(page);
  expect(await withoutX(page, 'BT /F 10 Tf (b) Tj ET')).toBe(
    'q 2 0 0 2 0 0 cm q q BT /F 10 Tf /OC /Hidden BDC 1 0 0 1 5 0 Tm <61> Tj ET EMC Q Q Q q BT /F 10 Tf (b) Tj ET Q',
  );
  expect(letters(page)).toEqual([before[1], 'b 0.000 0.000 5.000 10.000 1.000 0.000']);
});

describe('forms', () => {
  const Inner = form('BT /F 10 Tf (xi)Tj ET');
  const Outer = form('/Inner Do BT /F 10 Tf 0 20 Td (o) Tj ET', {
    Resources: { XObject: { Inner }, Font: { F: evenFont() } },
  });

  test('lose letters in one drawing only, and stay as they are on other pages', async () => {
    const XObject = { Outer, Inner };
    const content = '/Outer Do 1 0 0 1 0 50 cm/Outer Do/Inner Do';
    const [page, other] = [pageWith(content, { XObject }), pageWith(content, { XObject })];
    const before = letters(other);
    const text = readPageText(page);
    const goes = new Set(Array.from(shownItems(text), ([item]) => item).filter((_, rank) => rank === 3));
    await setPageContent(page, rewriteWithout(page, text, goes), text.depth);
    expect(letters(page)).toEqual(before.toSpliced(3, 1));
    expect(letters(other)).toEqual(before);
  });

  test('a form that is left with nothing goes, with the place where it was drawn', async () => {
    const Letter = form('BT /F 10 Tf (x) Tj ET');
    const page = pageWith('q 1 0 0 1 3 0 cm /L Do Q q 1 0 0 1 9 0 cm /L Do Q', { XObject: { L: Letter } });
    expect(await withoutX(page)).toBe('q Q');
  });

  test('the text around a form that loses a letter goes too', async () => {
    const page = pageWith('/Span /P BDC /Inner Do EMC', { XObject: { Inner }, Properties });
    expect(await withoutX(page)).toMatch(/^q \/Span <<\/MCID 3 \/Lang \(fr\)>> BDC \/OPdf\d Do EMC Q$/);
  });
});
