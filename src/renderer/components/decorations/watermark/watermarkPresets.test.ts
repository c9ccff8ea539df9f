import { expect, onTestFinished, test, vi } from 'vitest';

test('in German, a ready watermark says what it writes', async () => {
  vi.resetModules();
  localStorage.setItem('ostrel.langue', 'de');
  onTestFinished(() => localStorage.clear());
  const { WATERMARK_PRESETS } = await import('./watermarkPresets');
  expect(WATERMARK_PRESETS.map(({ label }) => label)).toEqual([
    'Kopieren verboten (COPIE INTERDITE)',
    'Entwurf',
    'Auszug (EXTRAIT)',
    'Vertraulich (CONFIDENTIEL)',
  ]);
});
