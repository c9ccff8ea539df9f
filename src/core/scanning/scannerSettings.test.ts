import { expect, test } from 'vitest';
import { DEFAULT_SCANNER_SETTINGS, normalizeScannerSettings } from './scannerSettings';

test.each([
  [
    { dpi: 1250, brightness: 2.5, contrast: -2.5 },
    { dpi: 1200, brightness: 3, contrast: -2 },
  ],
  [
    { dpi: 49.6, paper: 'letter', source: 'duplex' },
    { dpi: 50, paper: 'letter', source: 'duplex' },
  ],
  [{ dpi: '300', brightness: Number.NaN, color: 'grey', source: 1 }, {}],
  [null, {}],
  [['bw'], {}],
])('%j becomes complete settings', (raw, changed) =>
  expect(normalizeScannerSettings(raw)).toEqual({ ...DEFAULT_SCANNER_SETTINGS, ...changed }),
);
