import { expect, test } from 'vitest';
import { batesFileName } from '../bates/batesFileName';
import { batesNumber, continueBates, hasBates, withBates, withoutBates } from './bates';
import { DEFAULT_HEADER_FOOTER, EMPTY_BAND, type HeaderFooterSettings } from './headerFooter';

test.each([
  [{}, 12, 'VEXA-000012'],
  [{ start: 999_999 }, 2, 'VEXA-1000000'],
  [{ prefix: '', start: 0, digits: 2, suffix: '/B' }, 1, '00/B'],
])('the counter %j on page %i gives %s', (changes, page, expected) => {
  expect(batesNumber({ ...DEFAULT_HEADER_FOOTER.bates, ...changes }, page)).toBe(expected);
});

/** Settings with that template in each kind of place. */
function everywhere(template: string): HeaderFooterSettings {
  const band = { left: template, center: template, right: template };
  const bands = { header: band, footer: band };
  const sections = [{ ...bands, start: 4, linked: true, firstPage: null, evenPages: bands }];
  return { ...DEFAULT_HEADER_FOOTER, ...bands, firstPage: bands, sections };
}

test.each([
  ['Pièce {bates} / {bates2}', 'Pièce /'],
  ['{bates12} {page}', '{page}'],
  ['{bates} {Bates} {batesx}', '{Bates} {batesx}'],
])('without its Bates numbers, %j is %j', (template, left) => {
  expect(hasBates(everywhere(template))).toBe(true);
  expect(hasBates(everywhere(left))).toBe(false);
  expect(withoutBates(everywhere(template))).toStrictEqual(everywhere(left));
});

test('a Bates number is proposed beside the footer’s text, where there is none yet', () => {
  const { footer } = DEFAULT_HEADER_FOOTER;
  expect(withBates(null)).toMatchObject({ header: EMPTY_BAND, footer: { ...EMPTY_BAND, right: '{bates}' } });
  const dated = { ...DEFAULT_HEADER_FOOTER, footer: { ...footer, right: '{date}' } };
  expect(withBates(dated).footer).toEqual({ ...footer, right: '{date} {bates}' });
  expect(withBates(everywhere('{bates}'))).toEqual(everywhere('{bates}'));
});

test('the numbers of a file go on after those before it, and name it', () => {
  const bates = { prefix: 'A/', start: 5, digits: 3 };
  const settings = { ...DEFAULT_HEADER_FOOTER, bates, batesMore: [{ ...bates, start: 1 }] };
  const { bates: main, batesMore } = continueBates(settings, 12);
  expect([main.start, batesMore?.[0]?.start]).toEqual([17, 13]);
  expect([1, 12].map(pages => batesFileName(settings, 12, pages))).toEqual(['A017.pdf', 'A017 - A028.pdf']);
});
