import { expect, test } from 'vitest';
import { bytesOf, dict, type Entries } from '../../../test/fixtures/textPages';
import { type Paint, paintInForm, paintingsOf } from './paints';
import { parseContent } from './parseContent';

const ExtGState = {
  Masked: { SMask: { S: 'Luminosity' }, ca: 0.5, BM: ['Multiply', 'Normal'], D: [[3], 0] },
  Plain: { SMask: 'None', ca: 1, BM: 'Normal', D: [[], 0] },
};

/** How the last thing is painted of some content. */
function lastPaint(content: string, around?: Paint) {
  const paintings = paintingsOf(parseContent(bytesOf(content)), dict({ ExtGState }), around);
  return [...paintings].at(-1)?.paint as Paint;
}

const BOX = '10 10 80 40 re W n';

test.each<[what: string, content: string, clip: Paint['clip'], isShaped: boolean]>([
  ['nothing', '/X Do', undefined, false],
  ['a box', `${BOX} /X Do`, [10, 10, 90, 50], false],
  ['a box that is painted too, from then on', '1 1 8 8 re 10 10 80 40 re W f /X Do', [1, 1, 90, 50], true],
  ['a box made of lines', '2 0 0 2 0 0 cm 5 5 m 45 5 l 45 25 l 5 25 l h W* n /X Do', [10, 10, 90, 50], false],
  ['a box turned by a quarter', `0 1 -1 0 0 0 cm ${BOX} /X Do`, [-50, 10, -10, 90], false],
  ['a box turned by less', '.6 .8 -.8 .6 0 0 cm 0 0 10 10 re W n /X Do', [-8, 0, 6, 14], true],
  ['a shape', '0 0 m 10 20 20 20 30 0 c h W n /X Do', [0, 0, 30, 20], true],
  ['a box after too many numbers', '9 9 0 0 10 10 80 40 re W n /X Do', [10, 10, 90, 50], false],
  ['nothing that is known, when numbers are missing', '10 10 re W n /X Do', undefined, true],
  ['nothing that is known, when its space changes', '0 0 1 1 re 600 0 0 800 0 0 cm W n /X Do', undefined, true],
  ['letters, after their text', `${BOX} BT 7 Tr (a) Tj 0 Tr ET /X Do`, [10, 10, 90, 50], true],
  ['letters that only would have clipped', 'BT 7 Tr 0 Tr (a) Tj ET /X Do', undefined, false],
  ['two boxes', `${BOX} 50 0 90 30 re W n /X Do`, [50, 10, 90, 30], false],
  ['two boxes apart: nothing is seen', `${BOX} 95 0 9 30 re W n /X Do`, [90, 10, 90, 30], false],
  ['a box of an outer state', `q ${BOX} q 20 0 9 99 re W n Q /X Do`, [10, 10, 90, 50], false],
  ['a box of a state that has ended, before a Q too many', `q ${BOX} Q Q /X Do`, undefined, false],
])('what is painted is clipped by %s', (_, content, clip, isShaped) => {
  const paint = lastPaint(content);
  expect([paint.clip?.map(side => Math.round(side) + 0), paint.isShaped]).toEqual([clip, isShaped]);
});

test.each<[what: string, form: Entries, clip: Paint['clip'], isShaped: boolean]>([
  ['its box', { BBox: [0, 0, 20, 10], Matrix: [2, 0, 0, 2, 20, 0] }, [20, 10, 60, 20], false],
  ['its turned box', { BBox: [0, 0, 20, 10], Matrix: [1, 1, -1, 1, 40, 0] }, [30, 10, 60, 30], true],
  ['the clip around it, without a box', {}, [10, 10, 90, 50], false],
])('a form shows no more than %s', (_, form, clip, isShaped) => {
  const paint = paintInForm(dict(form), lastPaint(`${BOX} /X Do`));
  expect([paint.clip, paint.isShaped]).toEqual([clip, isShaped]);
});

test('of operands that are too many, the last ones count', () => {
  expect(lastPaint('0.1 30 w 0 3 Tr /X Do')).toMatchObject({ lineWidth: 30, letterMode: 3 });
});

const veilOf = ({ isMasked, isBlended, dashes, fillOpacity }: Paint) => [
  isMasked,
  isBlended,
  dashes.length > 0,
  fillOpacity,
];

test('a soft mask, an opacity, a blending and dashes hold until they are taken back', () => {
  expect(veilOf(lastPaint('/Masked gs /X Do'))).toEqual([true, true, true, 0.5]);
  expect(veilOf(lastPaint('/Masked gs /Unknown gs /X Do'))).toEqual([true, true, true, 0.5]);
  expect(veilOf(lastPaint('/Masked gs /Plain gs /X Do'))).toEqual([false, false, false, 1]);
  expect(veilOf(lastPaint('q /Masked gs Q /X Do'))).toEqual([false, false, false, 1]);
});

test('a form can take back what holds around it, but a group is veiled as a whole', () => {
  const around = lastPaint('/Masked gs /X Do');
  const inside = (form: Entries, content: string) => veilOf(lastPaint(content, paintInForm(dict(form), around)));
  expect(inside({}, '/Plain gs /X Do')).toEqual([false, false, false, 1]);
  const Group = { S: 'Transparency' };
  expect(inside({ Group }, '/Plain gs /X Do')).toEqual([true, true, false, 0.5]);
  expect(inside({ Group }, '/Masked gs /X Do')).toEqual([true, true, true, 0.25]);
});
