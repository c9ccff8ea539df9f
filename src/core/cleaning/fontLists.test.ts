import { expect, test } from 'vitest';
import { fontListMatcher, fontListNames } from './fontLists';
import { isCommonFont } from './removeCommonFonts';

test('fonts are listed as users type them, and found in all their styles', () => {
  expect(fontListNames(' Arial;;Times  New Roman,\n arial\n- ; Segoe_UI')).toEqual([
    'Arial',
    'Times New Roman',
    'Segoe_UI',
  ]);
  const isListed = fontListMatcher('Arial; Times New Roman');
  const names = ['ABCDEF+Arial-BoldMT', 'Arial,Bold', 'TimesNewRomanPSMT', 'ArialNarrow', 'Times'];
  expect(names.filter(name => isListed?.(name))).toEqual(names.slice(0, 3));
  expect(fontListMatcher(' , ;\n')).toBeUndefined();
});

test.each([
  [true, 'Arial ArialMT arial-boldmt ArialItalic Helvetica-Oblique TimesNewRomanPS-BoldMT TimesNewRoman,Bold'],
  [true, 'Times-Roman CourierNewPSMT Courier Calibri,Light Verdana-Bold Tahoma,-Bold SegoeUI-Semibold'],
  [false, 'Arial,Bold ArialNarrow Times Helvetica-Light Tahoma-Italic Calibri-Semibold Symbol'],
])('%s: every Windows has %s', (isCommon, names) => {
  expect(names.split(' ').filter(name => isCommonFont(name) !== isCommon)).toEqual([]);
});
