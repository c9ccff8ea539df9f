import { expect, test } from 'vitest';
import { validWatermark } from './validWatermark';
import { DEFAULT_WATERMARK } from './watermark';

const image = { format: 'png', base64: 'iVBO Rw==', width: 2, height: 1 };
const pdf = { name: 'a.pdf', page: 2.4, base64: 'JVBERg==', box: [0, 0, 9, 9] };
const usual = { ...DEFAULT_WATERMARK, text: '' };

test.each<[string, object, object | undefined]>([
  ['nothing but its kind', {}, {}],
  [
    'numbers out of bounds',
    { angle: 400, size: 2, scale: 0, opacity: 1.5 },
    { angle: 360, size: 4, scale: 0.01, opacity: 1 },
  ],
  ['numbers that are none', { angle: '90', size: Number.NaN, dx: null }, {}],
  ['a colour out of bounds', { color: [2, -1, 0.5] }, { color: [1, 0, 0.5] }],
  ['a colour of four parts', { color: [0, 0, 0, 1] }, {}],
  ['an odd range', { range: { from: 2.6, to: -3, parity: 'third' } }, { range: { from: 3, to: 0 } }],
  [
    'a range of several spans',
    { range: { from: 1, to: 3, more: [{ from: 8.2, to: -1 }, null, 'a'] } },
    { range: { from: 1, to: 3, more: [{ from: 8, to: 0 }] } },
  ],
  ['unknown words', { position: 'xx', show: 'never', font: 'x'.repeat(101), other: 1 }, {}],
  ['ticks', { bold: false, behind: 'yes', cover: 1, jitter: true }, { bold: false, jitter: true }],
  ['an image of no use', { image: { ...image, base64: '<svg>' } }, {}],
  ['an image that needs one', { kind: 'image' }, undefined],
  ['an image that has another format', { kind: 'image', image: { ...image, format: 'gif' } }, undefined],
  [
    'an image without size',
    { kind: 'image', image: { ...image, width: 0 } },
    { kind: 'image', image: { ...image, width: 1 } },
  ],
  ['a page of a PDF', { pdf: { ...pdf, marked: 1 } }, { pdf: { ...pdf, page: 2 } }],
  ['a page without its box', { pdf: { ...pdf, box: [0, 0, 9] } }, {}],
  [
    'further ones, with their own',
    { extra: [{ kind: 'text', extra: [usual] }, { kind: 'image' }] },
    { extra: [usual] },
  ],
  ['further ones of no use', { extra: [{ kind: 'image' }, null] }, {}],
])('a watermark with %s', (_case, given, expected) => {
  expect(validWatermark({ kind: 'text', ...given })).toStrictEqual(expected && { ...usual, ...expected });
});
