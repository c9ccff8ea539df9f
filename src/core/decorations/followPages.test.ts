import { expect, test } from 'vitest';
import { EMPTY_EXTRAS } from '../document/extras';
import type { PageRef } from '../document/pageRef';
import { followPages } from './followPages';
import { DEFAULT_HEADER_FOOTER, EMPTY_BAND, type HeaderFooterSettings } from './headerFooter';
import { inRange } from './pageRange';
import { bandsFor } from './sections';

const bands = (left: string) => ({ header: { ...EMPTY_BAND, left }, footer: EMPTY_BAND });
const section = (start: number, letter: string, linked = false) => ({ ...bands(letter), start, linked });
const opening = { ...section(3, 'b'), firstPage: bands('B') };

/** Pages are letters. "X=cd" is a page that replaces those two. */
const pagesOf = (text: string) =>
  text.split(' ').map(name => {
    const [id, replaced = ''] = name.split('=');
    const replaces = [...replaced].map(former => ({ id: former, sourceId: '', pageIndex: 0 }));
    return { id, ...(replaced && { replaces }) } as PageRef;
  });

/** The header of each page; "-" where it has none. */
const shown = (settings: HeaderFooterSettings | null, count: number) =>
  Array.from({ length: count }, (_, index) =>
    settings && inRange(settings.range, index + 1) ? bandsFor(settings, index + 1, count).header.left : '-',
  ).join('');

const SECTIONS = { sections: [section(3, 'b'), section(5, 'c')] };

test.each<[string, Partial<HeaderFooterSettings>, string, string]>([
  ['a page before a first one with its own', { firstPage: bands('A') }, 'X p q r s t u', 'aAaaaaa'],
  ['pages in front of sections', SECTIONS, 'X Y p q r s t u', 'aaaabbcc'],
  ['a page at the end of a section', SECTIONS, 'p q r s X t u', 'aabbbcc'],
  ['a section that lost a page', SECTIONS, 'p q s t u', 'aabcc'],
  ['a section that lost all', SECTIONS, 'p q t u', 'aacc'],
  ['a section whose pages were replaced by fewer', SECTIONS, 'p q X=rs t u', 'aabcc'],
  ['sections that have changed places', SECTIONS, 'p t u q r s', 'accabb'],
  ['a page among those of another section', { sections: [opening, section(5, 'c')] }, 'p q r t s u', 'aaBcbc'],
  ['a linked section behind another', { sections: [section(3, 'b'), section(5, 'x', true)] }, 't p q r s u', 'baabbb'],
  ['a range, with a page on each side and within', { range: { from: 2, to: 4 } }, 'p X q Y r s Z t u', '--aaaa---'],
  ['a range up to the end', { range: { from: 5, to: 0 } }, 'p q r s X t u Y', '-----aaa'],
  ['a range whose pages have gone', { range: { from: 2, to: 2 } }, 'p r s t u', '-----'],
])('headers stay on their pages: %s', (_case, changes, after, expected) => {
  const headerFooter = { ...DEFAULT_HEADER_FOOTER, ...bands('a'), ...changes };
  const before = { pages: pagesOf('p q r s t u'), extras: { ...EMPTY_EXTRAS, headerFooter } };
  const pages = pagesOf(after);
  expect(shown(followPages({ pages, extras: before.extras }, before).headerFooter, pages.length)).toBe(expected);
  const chosen = { ...EMPTY_EXTRAS, headerFooter: { ...headerFooter } };
  expect(followPages({ pages, extras: chosen }, before)).toBe(chosen);
});
