import { expect, test } from 'vitest';
import { exportSource } from '../../../../test/exportSource';
import { handmade } from '../../../../test/fixtures/handmade';
import { latin1 } from '../../../core/pdf/strings';
import { writeAreaRtf, writeRichText } from './writeRichText';

const show = (x: number, y: number, text: string) => `BT /F 10 Tf 1 0 0 1 ${x} ${y} Tm (${text}) Tj ET `;

/** The page is 300 points wide and 200 high. */
const sourceOf = (content: string) => exportSource(handmade('A', { Atext: `<<>> stream ${content}` }));

test('an area gives its own text, with the cells of its rows apart', async () => {
  const source = await sourceOf(show(20, 100, 'Loyer') + show(120, 100, '650') + show(20, 20, 'Bas de page'));
  const made = await writeAreaRtf(source, [10, 80, 200, 120], 'Zone');
  expect(latin1(made?.bytes ?? new Uint8Array())).toMatch(/ Loyer {4}650\\par\r\n\}$/);
  expect(await writeAreaRtf(source, [10, 140, 200, 180], 'Zone')).toBeNull();
});

test.each([
  [true, 'rtf', '{\\rtf1'],
  [false, 'rtf', '{\\rtf1'],
  [true, 'wpd', '\xffWPC'],
  [false, 'wpd', '\xffWPC'],
] as const)('rich: %s, a %s file holds the text, and says when there is none', async (rich, format, start) => {
  const options = { title: 'A', format, rich, images: false };
  const { bytes, isEmpty } = await writeRichText(await sourceOf(show(20, 100, 'Loyer')), options);
  expect(latin1(bytes).startsWith(start)).toBe(true);
  expect(latin1(bytes)).toContain('Loyer');
  expect(isEmpty).toBe(false);
  expect((await writeRichText(await sourceOf(''), options)).isEmpty).toBe(true);
});
