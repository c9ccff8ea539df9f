import { expect, test } from 'vitest';
import { evenFont, pageWith } from '../../../../test/fixtures/textPages';
import type { Rect } from '../../geometry/geometry';
import type { PageText } from '../pageText';
import { readPageText } from '../readPageText';
import { glyphsUnder } from './glyphsUnder';
import { zonesOnText } from './zonesOnText';

/** Widths of half the font size. */
const page = (content: string) => pageWith(`BT /F 10 Tf ${content} ET`, { Font: { F: evenFont({}) } });
const under = (text: PageText, zones: readonly Rect[]) =>
  Array.from(glyphsUnder(text, zones), item => item.glyph.text).join('');

test('a selection of slanting text means its letters, and not all that lies in the box around them', () => {
  const text = readPageText(page('0 60 Td (abc) Tj /F 40 Tf 0.7 0.7 -0.7 0.7 20 0 Tm (MMM) Tj'));
  const zones = zonesOnText(text, [[0, 0, 70, 70]]);
  expect([zones.length, under(text, zones)]).toEqual([6, 'MMM']);
});

test.each<[selected: string, quads: Rect[], letters: string]>([
  ['a word, half a letter too early', [[17.5, -2, 37.5, 8]], 'cinq'],
  ['a word, half a letter too late', [[22.5, -2, 42.5, 8]], 'cinq'],
  ['a part of a word', [[44, -2, 54, 8]], 'mo'],
  ['one letter beside its place', [[2, -2, 7, 8]], 'à'],
  [
    'the end of one line and the start of the next',
    [
      [46, -2, 66, 8],
      [0, -13, 9, -3],
    ],
    'motsde',
  ],
  ['a word, without the comma that begins under its T', [[0, -24, 20, -14]], 'PONT'],
])('a selection means %s', (_, quads, letters) => {
  const content = '(\\340   cinq mots) Tj 0 -11 Td (de plus) Tj 0 -11 Td [(PONT) 200 (,)] TJ';
  const text = readPageText(page(content));
  expect(under(text, zonesOnText(text, quads))).toBe(letters);
});
