import { expect, test } from 'vitest';
import { DEFAULT_HEADER_FOOTER, EMPTY_BAND, type HeaderFooterSettings } from './headerFooter';
import { bandsFor } from './sections';

const bands = (left: string) => ({ header: { ...EMPTY_BAND, left }, footer: EMPTY_BAND });
/** Its usual bands show the letter, those of its first page the capital. */
const texts = (letter: string) => ({ ...bands(letter), firstPage: bands(letter.toUpperCase()) });
const section = (start: number, letter: string, linked = false) => ({ ...texts(letter), start, linked });

test.each<[string, Partial<HeaderFooterSettings>, string]>([
  ['no variant', { firstPage: null }, 'aaaaaaaa'],
  ['even pages', { evenPages: bands('e') }, 'Aeaeaeae'],
  ['a first page that is even', { evenPages: bands('e'), range: { from: 4, to: 0 } }, 'aeaAaeae'],
  ['sections stored in any order', { sections: [section(6, 'c'), section(3, 'b')] }, 'AaBbbCcc'],
  ['a section without variants', { evenPages: bands('e'), sections: [{ ...bands('b'), start: 5 }] }, 'Aeaebbbb'],
  ['linked sections', { sections: [section(3, 'b'), section(5, 'c', true), section(7, 'd', true)] }, 'AaBbBbBb'],
  ['a first section that is linked', { sections: [section(3, 'b', true), section(6, 'c')] }, 'AaAaaCcc'],
  ['a range that starts in a section', { sections: [section(3, 'b')], range: { from: 5, to: 0 } }, 'aabbBbbb'],
  ['a range of even pages', { sections: [section(5, 'b')], range: { from: 1, to: 0, parity: 'even' } }, 'aAaabBbb'],
  [
    'a range that begins again in a section',
    { sections: [section(3, 'b')], range: { from: 1, to: 2, more: [{ from: 5, to: 0 }] } },
    'AabbBbbb',
  ],
])('the bands of eight pages with %s', (_case, changes, expected) => {
  const settings = { ...DEFAULT_HEADER_FOOTER, ...texts('a'), ...changes };
  const shown = Array.from({ length: 8 }, (_, index) => bandsFor(settings, index + 1, 8).header.left);
  expect(shown.join('')).toBe(expected);
});
