import { expect, test } from 'vitest';
import { completeHeaderFooter } from './completeHeaderFooter';
import { DEFAULT_HEADER_FOOTER, EMPTY_BAND } from './headerFooter';

const whole = { ...DEFAULT_HEADER_FOOTER, header: { ...EMPTY_BAND, left: 'Mairie' } };
const SPANS = { from: 1, to: 3, more: [{ from: 8, to: 0 }] };

test.each<[string, unknown, unknown]>([
  ['whole', whole, whole],
  [
    'older, without the fields that came later',
    { header: { left: 'Mairie' }, bates: { prefix: 'A' } },
    { ...whole, bates: { ...whole.bates, prefix: 'A' } },
  ],
  ['on several spans of pages', { ...whole, range: SPANS }, { ...whole, range: SPANS }],
  ['damaged', { ...whole, sections: [{ start: 3 }] }, undefined],
  ['on spans that are none', { ...whole, range: { ...SPANS, more: [{ from: 8 }] } }, undefined],
  ['no settings at all', ['Mairie'], undefined],
])('saved settings that are %s', (_case, saved, expected) => {
  expect(completeHeaderFooter(saved)).toEqual(expected);
});
