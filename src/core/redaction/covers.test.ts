import { expect, test } from 'vitest';
import { opened } from '../../../test/built';
import { handmade } from '../../../test/fixtures/handmade';
import { pdfReaders } from '../../../test/pdfReaders';
import { isolateResources } from '../content/resources';
import { ensureDict } from '../pdf/objects';
import { savePdf } from '../pdf/savePdf';
import { fontsIn } from '../systemFonts/drawPiece';
import { createFontsFor } from '../systemFonts/fontsFor';
import { setPageContent } from '../text/rewriting/rewriteContent';
import { DEFAULT_REDACTION_STYLE } from './coverStyle';
import { coverFillOperators, coverLayout, coverOperators, coverTexts } from './covers';
import type { RedactionStyle } from './zones';

/** Each letter is 0.6 times as wide as its size. */
const COURIER: RedactionStyle = { ...DEFAULT_REDACTION_STYLE, font: { family: 'courier' } };

test.each<[string, number, number, string, Partial<RedactionStyle>, string]>([
  ['fitted to the height', 103, 19, 'ab', {}, '12: ab at 44.3,6.2'],
  ['fitted to the width', 39, 23, ' a\n b\u00a0cd ', {}, '10: a b cd at 1.5,8.75'],
  ['whole when its size is a rounded number', 33, 23, 'Secret', {}, '8.33: Secret at 1.5,9.21'],
  [
    'on several lines where it would be too small',
    33,
    23,
    'L311-6 1° vie privée',
    {},
    '4: L311-6 1° at 5.7,12.7 vie privée at 4.5,8.1',
  ],
  ['cut between words', 33, 9, 'L311-6 1° vie privée', {}, '4: L311-6 1° at 5.7,3.4'],
  ['left out where not even a word fits', 15, 23, 'L311-6', {}, '0'],
  ['no higher than the zone', 103, 23, 'a', { size: 30, align: 'left' }, '20: a at 1.5,6'],
  ['on the right', 103, 23, 'a', { size: 10, align: 'right' }, '10: a at 95.5,8.75'],
  ['not in a flat zone', 103, 7, 'a', { size: 5 }, '0'],
  ['not when there is none', 103, 23, ' \u200b', {}, '0'],
  ['repeated', 45, 30, 'ab', { size: 10, repeat: true, align: 'right' }, '10: ab   ab at 1.5,18 ab   ab at 1.5,6.5'],
])('a text is %s', (_case, width, height, text, changes, expected) => {
  const { size, lines } = coverLayout([0, 0, width, height], text, { ...COURIER, ...changes });
  const round = (value: number) => Math.round(value * 100) / 100;
  const shown = lines.map(({ text, x, y }) => ` ${text} at ${round(x)},${round(y)}`).join('');
  expect(`${round(size)}${shown && `:${shown}`}`).toBe(expected);
});

test('a page shows its covers and reads their texts, upright when it is turned', async () => {
  const { doc, page } = await opened(handmade('A', { A: '/Rotate 90' }));
  const sheet = doc.getPage(0);
  isolateResources(sheet);
  const fonts = fontsIn(ensureDict(sheet.node, 'Resources'), await createFontsFor(doc));
  const record = page(0, {
    redactions: [
      [0, 0, 50, 200],
      [100, 0, 150, 200],
      [200, 0, 220, 200],
    ],
    redactionTexts: ['', 'Własny tekst'],
    redactionLooks: [null, { fill: [1, 1, 1], textColor: [0, 0, 0] }],
  });
  const drawn = coverOperators(record, { ...DEFAULT_REDACTION_STYLE, text: ' L311-5 ' }, fonts, 90);
  await setPageContent(sheet, new Uint8Array(), 0, drawn);
  const { pages, picture } = pdfReaders(await savePdf(doc));
  expect(pages()).toEqual(['L311-5\n\nWlasny tekst\n\nL311-5']);
  const { width, greys } = picture(1);
  const points = [25, 75, 105, 210].map(y => greys[Math.round((y * 150) / 72) * width + 2]);
  expect(points).toEqual([0, 255, 255, 0]);
});

test('a text runs up a high zone that would cut it, and is there once where zones lie on each other', async () => {
  const { doc, page } = await opened(handmade('A'));
  const sheet = doc.getPage(0);
  isolateResources(sheet);
  const fonts = fontsIn(ensureDict(sheet.node, 'Resources'), await createFontsFor(doc));
  const record = page(0, {
    redactions: [
      [10, 10, 22, 190],
      [100, 10, 150, 22],
      [100, 10, 200, 22],
      [180, 10, 200, 22],
      [100, 100, 200, 112],
      [100, 100, 200, 112],
      [210, 10, 270, 90],
    ],
  });
  const drawn = coverOperators(record, { ...DEFAULT_REDACTION_STYLE, text: 'L311-6 1° vie privée' }, fonts, 0);
  await setPageContent(sheet, new Uint8Array(), 0, drawn);
  const turned = drawn.match(/^q 0 1 -1 0 /gm) ?? [];
  const whole =
    pdfReaders(await savePdf(doc))
      .pages()
      .join()
      .match(/L311-6 1° vie privée/g) ?? [];
  expect([turned.length, whole.length]).toEqual([1, 4]);
});

test('on a page that is wholly covered, no text tells where a name was', async () => {
  const { page } = await opened(handmade('A'));
  const redactions = [
    [10, 10, 60, 22],
    [0, 0, 300, 200],
  ] as const;
  const record = page(0, { redactions, redactionTexts: ['vie privée', 'Secret médical'] });
  expect(coverTexts([record], DEFAULT_REDACTION_STYLE).map(({ text }) => text)).toEqual(['', 'Secret médical']);
});

test('zones of one colour are filled together', () => {
  const [black, red] = [DEFAULT_REDACTION_STYLE, { ...DEFAULT_REDACTION_STYLE, fill: [1, 0, 0] }] as const;
  const zone = [0, 0, 1, 1] as const;
  const drawn = coverFillOperators([zone, zone, zone, zone], [red, red, black, red]);
  expect(drawn.match(/rg|re|f/g)?.join(' ')).toBe('rg re re f rg re f rg re f');
});
