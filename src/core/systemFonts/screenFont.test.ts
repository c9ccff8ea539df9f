import { expect, test } from 'vitest';
import { type EngineFont, sameFont, screenFont } from './screenFont';

const replaced = (css: string, src: string): EngineFont => ({ missingFile: true, systemFontInfo: { css, src } });

test.each<[EngineFont, object]>([
  [replaced('"Installed",g_d0_f1,serif', 'local(None)'), { kind: 'system', name: 'Installed' }],
  [replaced('"Other",g_d0_f1', 'local(None),local(Local (Bold))'), { kind: 'system', name: 'Local (Bold)' }],
  [
    replaced('"Other"', 'url(http://a/b/LiberationSans-Regular.ttf),local(Local (Bold))'),
    { kind: 'bundled', name: 'Liberation Sans' },
  ],
  [replaced('"Other",g_d0_f1,monospace', 'local(None)'), { kind: 'generic', generic: 'monospace' }],
  [{ name: 'ZapfDingbats' }, { kind: 'bundled', name: 'Foxit Dingbats' }],
  [
    { missingFile: true, fallbackName: 'serif' },
    { kind: 'generic', generic: 'serif' },
  ],
  [{ missingFile: true }, { kind: 'generic', generic: 'sans-serif' }],
])('%j is shown with %j', (font, shown) => {
  expect(
    screenFont(
      font,
      family => family === 'Installed',
      name => name === 'Local (Bold)',
    ),
  ).toEqual(shown);
});

test('names are compared without their subset and signs', () => {
  expect([
    sameFont('ABCDEF+Arial,Bold', 'Arial-BoldMT'),
    sameFont('Arial', 'Times'),
    sameFont('明朝', 'Arial'),
  ]).toEqual([true, false, false]);
});
