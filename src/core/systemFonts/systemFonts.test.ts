import { afterAll, expect, test, vi } from 'vitest';
import { dejaVuSans, face, fontFile } from '../../../test/fixtures/fonts';
import {
  type FontSource,
  fontHasGlyph,
  fontTextWidth,
  loadedFontFace,
  loadFontFace,
  type SystemFontFace,
  setFontSource,
} from './systemFonts';

afterAll(() => setFontSource(null));

const giving = (bytes: Uint8Array) => async () => ({ bytes, subset: true });

test('each face is asked for once, and is at hand when it has come', async () => {
  const source = vi.fn<FontSource>(giving(dejaVuSans()));
  setFontSource(source);
  const loads = [loadFontFace('A', true, false), loadFontFace('A', true, false), loadFontFace('A', true, true)];
  expect(loadedFontFace('A', true, false)).toBeUndefined();

  const [bold] = await Promise.all(loads);
  expect(bold?.font.familyName).toBe('DejaVu Sans');
  expect(loadedFontFace('A', true, false)).toBe(bold);
  expect(source.mock.calls).toEqual([
    ['A', true, false],
    ['A', true, true],
  ]);
});

test.each<[string, FontSource | null]>([
  ['no source', null],
  ['no such family', async () => null],
  ['a source that fails', () => Promise.reject(new Error('gone'))],
  ['a file that is no font', giving(new Uint8Array(100))],
  ['a font without metrics', giving(fontFile(face('A')))],
  ['a font that is cut off', giving(dejaVuSans().subarray(0, 300_000))],
])('%s: the face is unavailable until the source is set anew', async (_, source) => {
  setFontSource(source);
  expect(await loadFontFace('A', false, false)).toBeNull();
  expect(loadedFontFace('A', false, false)).toBeNull();

  setFontSource(giving(dejaVuSans()));
  expect(await loadFontFace('A', false, false)).not.toBeNull();
});

test('what a former source gives late is not kept', async () => {
  setFontSource(giving(dejaVuSans()));
  const late = loadFontFace('A', false, false);
  setFontSource(null);
  await late;
  expect(loadedFontFace('A', false, false)).toBeUndefined();
});

test('a face tells what it draws, and how wide', async () => {
  setFontSource(giving(dejaVuSans()));
  const face = (await loadFontFace('A', false, false)) as SystemFontFace;
  expect([...'é😀日'].map(character => fontHasGlyph(face, character))).toEqual([true, true, false]);

  const units = (text: string) => fontTextWidth(face, text, 2048);
  // Without kerning, and a soft hyphen takes no room.
  expect(['A', 'AV', 'A\u00adV', ''].map(units)).toEqual([1401, 2802, 2802, 0]);
  expect(units('ffi')).toBeLessThan(2 * units('f') + units('i'));
});
