import { afterEach, assert, beforeEach, describe, expect, test } from 'vitest';
import { liberationSans } from '../../../test/fixtures/liberationSans';
import { loadFontFace, setFontSource } from '../systemFonts/systemFonts';
import { DEFAULT_TEXT_STYLE, type TextStyle } from '../textStyle/textStyle';
import { textWidth } from './textRuns';

const widthAt10 = (text: string, style: Partial<TextStyle> = {}) =>
  textWidth(text, { ...DEFAULT_TEXT_STYLE, size: 10, ...style });

// Each letter of Courier is 6 points wide at this size.
test.each<[string, string, Partial<TextStyle>, number]>([
  ['pairs are not kerned, since they are not drawn so', 'AVATAR Ty', {}, 53.9],
  ['the member of the family', 'AVATAR Ty', { family: 'times', bold: true, italic: true }, 52.51],
  ['Ÿ is as wide as Y', 'Ÿ', {}, 6.67],
  ['a script is smaller', 'abcd', { family: 'courier', script: 'super' }, 15.6],
  ['the spacing is scaled too', 'abcd', { family: 'courier', charSpacing: 1, hScale: 50 }, 14],
  ['a line feed takes neither room nor spacing', 'ab\ncd', { family: 'courier', charSpacing: 1 }, 28],
  ['an emoji is as wide as its size', '😀', { charSpacing: 1 }, 11],
  ['a tab is a space', '\t', {}, 2.78],
])('%s', (_case, text, style, width) => {
  expect(widthAt10(text, style)).toBeCloseTo(width);
});

describe('an installed family', () => {
  const family = 'Liberation Sans';
  beforeEach(() => setFontSource(async () => ({ bytes: liberationSans(), subset: true })));
  afterEach(() => setFontSource(null));

  test('measures as Helvetica until that very face is loaded', async () => {
    expect(widthAt10('Ж', { family })).toBe(widthAt10('Ж'));
    await loadFontFace(family, false, false);
    expect(widthAt10('Ж', { family })).toBeCloseTo(9.23);
    expect(widthAt10('Ж', { family, bold: true })).toBe(widthAt10('Ж', { bold: true }));
  });

  test('spaces a ligature once', async () => {
    const face = await loadFontFace(family, false, false);
    assert(face);
    // This face has the ligature, but not the rule that forms it.
    const layout = face.font.layout.bind(face.font);
    face.font.layout = text => layout(String(text).replace('fi', 'ﬁ'));
    expect(widthAt10('fin', { family, charSpacing: 1 }) - widthAt10('fin', { family })).toBeCloseTo(2);
  });
});
