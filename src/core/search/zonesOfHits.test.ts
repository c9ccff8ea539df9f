import { expect, test } from 'vitest';
import { pageWith, stream } from '../../../test/fixtures/textPages';
import type { Matrix, Rect } from '../geometry/geometry';
import { ocrTextItems } from '../ocr/words/ocrTextItems';
import type { OcrWord } from '../text/ocrWord';
import type { PageText } from '../text/pageText';
import { readPageText } from '../text/readPageText';
import { glyphsUnder } from '../text/rewriting/glyphsUnder';
import { findInPage } from './findInPage';
import { type MatchPart, partOfMatch } from './partOfMatch';
import { zonesOfHits as placeHits } from './zonesOfHits';

const zonesOfHits = (...asked: Parameters<typeof placeHits>) =>
  placeHits(...asked).map(({ zones, onPicture }) => [...zones, ...onPicture]);

const under = (text: PageText, zones: readonly Rect[]) =>
  Array.from(glyphsUnder(text, zones), ({ glyph }) => glyph.text)
    .join('')
    .trim();

/** All letters are as wide as each other, which Helvetica's are not. */
const WORDS = 'illimite Mammouth illicite';
const item = (str: string, transform: Matrix = [10, 0, 0, 10, 100, 100]) => ({
  str,
  transform,
  width: str.length * 5,
  height: 10,
});

test.each<[string, string, Matrix | undefined, MatchPart, string]>([
  ['a word', '/F 10 Tf 100 100 Td', undefined, { which: 'all' }, 'Mammouth'],
  ['its first letters', '/F 10 Tf 100 100 Td', undefined, { which: 'first', count: 3 }, 'Mam'],
  ['its last letters', '/F 10 Tf 100 100 Td', undefined, { which: 'last', count: 3 }, 'uth'],
  ['letters within', '/F 10 Tf 100 100 Td', undefined, { which: 'range', from: 2, to: 3 }, 'am'],
  ['no letters', '/F 10 Tf 100 100 Td', undefined, { which: 'range', from: 3, to: 2 }, ''],
  ['a turned word', '/F 10 Tf 0 1 -1 0 100 100 Tm', [0, 10, -10, 0, 100, 100], { which: 'all' }, 'Mammouth'],
  [
    'a slanting word, close to the next one',
    '/F 10 Tf -2.5 Tw .8 .6 -.6 .8 100 100 Tm',
    [8, 6, -6, 8, 100, 100],
    { which: 'all' },
    'Mammouth',
  ],
  [
    'a part of a scanned word goes whole',
    '/F 10 Tf 3 Tr 100 100 Td',
    undefined,
    { which: 'last', count: 3 },
    'Mammouth',
  ],
])('%s', (_, place, transform, part, letters) => {
  const text = readPageText(pageWith(`BT ${place} (${WORDS}) Tj ET`));
  const [match] = findInPage([item(WORDS, transform)], 'mammouth');
  const [zones = []] = zonesOfHits(text, [partOfMatch(match ?? {}, part)]);
  expect(under(text, zones)).toBe(letters);
});

test('recognised words are covered to their end, though each is stretched together with a space', () => {
  const words = 'BT /F 10 Tf 3 Tr 80 Tz 100 100 Td (FR76 ) Tj 24 0 Td (3000 ) Tj ET';
  const text = readPageText(pageWith(words));
  const items = ['FR76 ', '3000'].map((str, index) => item(str, [10, 0, 0, 10, 100 + 24 * index, 100]));
  const [match] = findInPage(items, 'FR76 3000');
  const [zones = []] = zonesOfHits(text, [match?.places ?? []]);
  expect(zones.map(zone => zone.map(Math.round))).toEqual([[99, 97, 146, 109]]);
});

test('text that a scan lies upon is taken by its words, with a margin; recognised words by their boxes', () => {
  const scan = stream('', { Subtype: 'Image', Width: 1, Height: 1, ColorSpace: 'DeviceGray', BitsPerComponent: 8 });
  const content = `BT /F 10 Tf 100 100 Td (${WORDS}) Tj ET 600 0 0 800 0 0 cm /Scan Do`;
  const text = readPageText(pageWith(content, { XObject: { Scan: scan } }));
  const [match] = findInPage([item(WORDS)], 'mouth');
  const [[zone] = []] = zonesOfHits(text, [match?.places ?? []]);
  expect(zone?.map(Math.round)).toEqual([144, 97, 187, 109]);
  const cropped = content.replace(' 600', ' 0 0 600 90 re W n 600');
  const beside = readPageText(pageWith(cropped, { XObject: { Scan: scan } }));
  expect(under(beside, zonesOfHits(beside, [match?.places ?? []])[0] ?? [])).toBe('mouth');

  const words: OcrWord[] = [320, 300].map(y => ({ text: 'Mammouth', rect: [300, y, 350, y + 12] }));
  const [, seen] = findInPage(ocrTextItems(words), 'mouth');
  const [[box] = []] = zonesOfHits(text, [seen?.places ?? []], words);
  expect(box?.map(Math.round)).toEqual([297, 299, 353, 313]);
});

test('the same letters elsewhere on the page, written twice or in forms of their own, are no trap', () => {
  const lines = '(Mammouth) Tj 0 -20 Td (Mammouth) Tj .2 0 Td (Mammouth) Tj 0 -20 Td (\\222\\302ge) Tj';
  const text = readPageText(pageWith(`BT /F 10 Tf 100 100 Td ${lines} ET`));
  const second = item('Mammouth', [10, 0, 0, 10, 100, 80]);
  const [zones = []] = zonesOfHits(text, [[{ item: second, start: 0, end: 3 }]]);
  expect([under(text, zones), zones.length]).toEqual(['MamMam', 1]);
  const accented = item('’A\u0302ge', [10, 0, 0, 10, 100.2, 60]);
  const [age = []] = zonesOfHits(text, [[{ item: accented, start: 1, end: 4 }]]);
  expect(under(text, age)).toBe('Âge');
});

test.each([
  ['a letter beside the hit', 'Jean Dupont, 3~ Paris', 'Dupont', 'Dupont'],
  ['a letter of the hit', 'Jean Dup~nt, 3 Paris', 'Dupont', 'Dup~nt'],
  ['each letter', '~~~~ ~~~~~~, ~~ ~~~~~', 'Dupont', '~~~~~~'],
  ['a ligature within', 'Jean Du~nt, 3 Paris', 'Dupont', 'Du~nt'],
  ['its end', 'Jean Dupont, 3~ Paris', 'Paris', 'Paris'],
])('where the page’s fonts don’t tell %s, the others do', (_, shown, wanted, taken) => {
  const text = readPageText(pageWith(`BT /F 10 Tf 100 100 Td (${shown}) Tj ET`));
  const line = { ...item('Jean Dupont, 3€ Paris'), width: 110 };
  const [match] = findInPage([line], wanted);
  const [zones = []] = zonesOfHits(text, [match?.places ?? []]);
  expect(under(text, zones)).toBe(taken);
});

test('where the page has no letters for it, the whole item is covered, also a column', () => {
  const text = readPageText(pageWith('BT /F 10 Tf 300 100 Td (xyz) Tj ET'));
  const boxes = [item('原則一'), { ...item('原則一'), width: 10, height: 30 }].map(unknown =>
    zonesOfHits(text, [[{ item: unknown, start: 1, end: 2 }]])[0]?.map(zone => zone.map(Math.round)),
  );
  expect(boxes).toEqual([[[99, 97, 117, 110]], [[91, 69, 110, 101]]]);
});

test('a word goes whole of which the end is drawn before the beginning', () => {
  const Font = { F: { Type: 'Font', Subtype: 'Type1', BaseFont: 'Courier' } };
  const page = readPageText(pageWith('BT /F 10 Tf 148 100 Td (adec vu) Tj -48 0 Td (Mme Kerv) Tj ET', { Font }));
  const [match] = findInPage([{ ...item('Mme Kervadec vu'), width: 90 }], 'kervadec');
  expect(under(page, zonesOfHits(page, [match?.places ?? []]).flat())).toBe('adecKerv');
});
