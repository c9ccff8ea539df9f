import { expect, test } from 'vitest';
import { DOWNSAMPLE_PRESETS } from './images/presets';
import { DEFAULT_TYPE, type OptimizeModel, parseOptimizeChoice, reductionOf, saveModel } from './optimizeChoice';

const USUAL = parseOptimizeChoice(undefined);

test.each<[stored: unknown, read: object]>([
  [null, { level: 'balanced', custom: { color: DEFAULT_TYPE, gray: DEFAULT_TYPE }, web: false, bilevel: 'keep' }],
  [{ level: 'constructor', bilevel: 'fax', web: 1, fonts: { embed: 'some', always: 5 } }, USUAL],
  [
    { level: 'print', bilevel: 'jbig2', web: true },
    { level: 'print', bilevel: 'jbig2', web: true },
  ],
  [{ clean: { tags: true, scripts: 'yes', pages: true } }, { clean: { ...USUAL.clean, tags: true } }],
  [
    { fonts: { embed: 'list', always: 'a'.repeat(501) } },
    { fonts: { embed: 'list', always: 'a'.repeat(500), never: '' } },
  ],
  // Once both kinds had the same settings.
  [
    { custom: { dpi: 200, quality: 0.6 } },
    {
      custom: {
        color: { ...DEFAULT_TYPE, dpi: 200, above: 250, quality: 0.6 },
        gray: { ...DEFAULT_TYPE, dpi: 200, above: 250, quality: 0.6 },
      },
    },
  ],
  [
    {
      custom: {
        color: { dpi: 150, above: 120, quality: 0 },
        gray: { on: false, dpi: 1000, method: 'best', quality: 7 },
      },
    },
    {
      custom: {
        color: { ...DEFAULT_TYPE, above: 150 },
        gray: { ...DEFAULT_TYPE, on: false, dpi: 600, above: 750, quality: 1 },
      },
    },
  ],
])('%j is read with care', (stored, read) => {
  expect(parseOptimizeChoice(stored)).toEqual({ ...USUAL, ...read });
});

const gray = { ...DEFAULT_TYPE, dpi: 100, above: 130 };
const off = { ...DEFAULT_TYPE, on: false };
const { on: _, ...graySettings } = gray;

test.each([
  [{ level: 'screen' }, { downsample: DOWNSAMPLE_PRESETS.screen, images: null }],
  [{ level: 'lossless' }, { downsample: null, images: null }],
  [{ level: 'noimages' }, { downsample: null, images: 'remove' }],
  [{ level: 'custom', custom: { color: off, gray: off } }, { downsample: null }],
  [{ level: 'custom', custom: { color: off, gray } }, { downsample: { color: false, gray: graySettings } }],
  [
    { level: 'custom', custom: { color: gray, gray: off } },
    { downsample: { ...graySettings, color: true, gray: null } },
  ],
  [
    { fonts: { embed: 'list', always: 'Arial', never: 'Calibri' } },
    { embed: { list: 'Arial' }, clean: { neverEmbed: 'Calibri' } },
  ],
])('%j asks the build for %j', (choice, reduction) => {
  expect(reductionOf(parseOptimizeChoice(choice))).toMatchObject(reduction);
});

test('a model takes the place of one whose name differs in capitals and spaces only', () => {
  const list = ['Zone', 'été'].map((name): OptimizeModel => ({ name, choice: USUAL }));
  const names = (typed: string) => saveModel(list, typed, USUAL).map(({ name }) => name);
  expect([names('  Envoi   par  mail '), names('ZONE'), names('   ')]).toEqual([
    ['Envoi par mail', 'été', 'Zone'],
    ['été', 'ZONE'],
    ['Zone', 'été'],
  ]);
});
