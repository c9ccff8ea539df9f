import { expect, test } from 'vitest';
import { bookletBinding, layoutFrom } from './layoutFrom';
import { LAYOUT_MODELS } from './layoutModels';
import { BOUNDS, DEFAULTS, type PrintLayoutSettings, readLayoutSettings } from './layoutSettings';
import { cleanFormats, formatName } from './namedFormats';
import { parseFormats, parsePresets, presetOf, readPresets, settingsFile } from './presets';

const withSettings = (changes: Partial<PrintLayoutSettings>) => ({ ...DEFAULTS, ...changes });
const layoutOf = (changes: Partial<PrintLayoutSettings>) => layoutFrom(withSettings(changes), { title: 'rapport' });

/** Together they show each control of the dialog that is about the layout. */
const CHOICES: Partial<PrintLayoutSettings>[] = [
  { scaling: 'fit' },
  { scaling: 'poster' },
  { layout: 'nup' },
  { layout: 'nup', perSheet: 0, cropMarks: 'simple', registrationMarks: true, marginEdges: true },
  { layout: 'booklet', binding: 'perfect' },
  { layout: 'booklet', poses: 8 },
  { layout: 'repeat' },
];

test('each setting reaches the layout, but for those of the pages and for a name', () => {
  const another = (key: string, value: unknown) => {
    if (typeof value === 'boolean') return !value;
    if (typeof value === 'number') return key === 'poses' ? 4 : value + 1;
    return `not ${value}`;
  };
  const keys = Object.keys(DEFAULTS) as (keyof PrintLayoutSettings)[];
  const reaches = (key: keyof PrintLayoutSettings) =>
    CHOICES.some(choice => {
      const changed = { ...choice, [key]: another(key, withSettings(choice)[key]) };
      return JSON.stringify(layoutOf(choice)) !== JSON.stringify(layoutOf(changed));
    });
  expect(keys.filter(key => !reaches(key))).toEqual(['dpi', 'comments', 'fieldsOnly', 'customName']);
});

test.each<[Partial<PrintLayoutSettings>, object]>([
  [{}, { scaling: 'actual', sheet: 'A4', customSize: [210, 297], reverse: false }],
  [
    { scaling: 'poster', posterScale: 300 },
    { scaling: 'actual', poster: { scale: 300, overlap: 10, marks: true } },
  ],
  [
    { scaling: 'shrink', noMargins: true },
    { scaling: 'shrink', noMargins: true, orientation: 'auto' },
  ],
  [{ layout: 'nup', perSheet: 6 }, { imposition: { kind: 'nup', perSheet: 6, gutter: [3, 3], title: 'rapport' } }],
  [{ layout: 'nup', perSheet: 0, rows: 5 }, { imposition: { columns: 2, rows: 5 } }],
  [{ layout: 'booklet', gutterX: 9 }, { imposition: { binding: 'saddle', gutter: [0, 0], creep: 0 } }],
  [{ layout: 'booklet', creep: 2 }, { imposition: { creep: 2 } }],
  [{ layout: 'booklet', poses: 4, creep: 2 }, { imposition: { binding: 'perfect', sheetsPerSignature: 1, creep: 0 } }],
  [{ layout: 'repeat', marginEdges: true, marginLeft: 1 }, { imposition: { margins: { left: 1, top: 6 } } }],
  [LAYOUT_MODELS[0]?.settings ?? {}, { imposition: { poses: 8, binding: 'saddle', bookletPrint: 'duplexTumble' } }],
])('%j is laid out as %j', (changes, layout) => expect(layoutOf(changes)).toMatchObject(layout));

test('what a layout does not read stays out of it, and the visible part or a traced zone is told', () => {
  expect(layoutOf({ layout: 'nup', scaling: 'fit', noMargins: true })).not.toHaveProperty('noMargins');
  const { imposition } = layoutOf({
    layout: 'booklet',
    repeatMode: 'turn',
    innerMarks: true,
    registrationStyle: 'star',
  });
  for (const key of ['repeatMode', 'innerMarks', 'registrationStyle', 'bookletPrint', 'sheetGutter', 'scaleRatio'])
    expect(imposition).not.toHaveProperty(key);
  expect(layoutFrom(DEFAULTS, { title: '', view: [0, 0, 1, 0.5] }).area).toEqual({
    kind: 'view',
    rect: [0, 0, 1, 0.5],
  });
  expect(layoutFrom(DEFAULTS, { title: '', zone: [9, 9, 99, 99] }).area).toEqual({
    kind: 'rect',
    rect: [9, 9, 99, 99],
  });
});

test('each kind of booklet keeps its own binding', () => {
  const settings = withSettings({ foldBinding: 'saddle', foldSheets: 5, sheetsPerSignature: 3 });
  expect(bookletBinding({ ...settings, poses: 8 })).toEqual({ binding: 'saddle', sheetsPerSignature: 1 });
  expect(bookletBinding(settings)).toEqual({ binding: 'saddle', sheetsPerSignature: 3 });
});

test('stored settings keep what the dialog could have set; all else takes its default', () => {
  const stored = {
    layout: 'repeat',
    rows: 12,
    columns: 1e6,
    poses: 3,
    margin: '6',
    ratioX: 55.5,
    posterScale: 47,
    sheet: 'toString',
    x: 1,
  };
  expect(readLayoutSettings(stored)).toEqual(
    withSettings({ layout: 'repeat', rows: 12, ratioX: 55.5, posterScale: 47 }),
  );
  expect(readLayoutSettings({ rows: 2.5, perSheet: 3, dpi: 1e9, creep: -1 })).toEqual(DEFAULTS);
  expect([null, 7, [], 'x'].map(readLayoutSettings)).toEqual(Array(4).fill(DEFAULTS));
});

const CARDS = presetOf(withSettings({ layout: 'repeat', sheet: 'SRA3', columns: 3, bleed: true }));

test('saved settings and formats come back from their file, whatever they are called', () => {
  const presets = new Map(['Cartes', '__proto__', 'constructor', '7'].map(name => [name, CARDS]));
  const formats = new Map([
    ['__proto__', [85, 55] as const],
    ['Carte', [50, 2000] as const],
  ]);
  const file = settingsFile(presets, formats);
  expect(new Map(parsePresets(file))).toEqual(presets);
  expect(new Map(parseFormats(file))).toEqual(formats);
  expect(file).toMatch(/^\{\n "format": "ostrel-pdf\/reglages-imposition",\n "presets": \{/);
});

const fileWith = (preset: unknown) =>
  `{"format":"ostrel-pdf/reglages-imposition","presets":{" A ":${JSON.stringify(preset)}}}`;

test.each([
  ['{"format":', /JSON/],
  ['null', /n’est pas/],
  ['{"format":"ostrel-pdf/reglages-imposition","presets":[{}]}', /n’est pas/],
  ['{"format":"autre","presets":{}}', /n’est pas/],
  [fileWith(7), /« A » contient/],
  [fileWith({ columns: 1e6 }), /contient/],
  [fileWith({ columns: '2' }), /contient/],
  [fileWith({ margin: null }), /contient/],
  [fileWith({ columns: 1 }).replace(':1}', ':1e999}'), /contient/],
])('the file %s is refused', (text, sentence) => expect(() => parsePresets(text)).toThrow(sentence));

test('a preset from an earlier version, or with more than it should have, is completed by the defaults', () => {
  const file = fileWith({ layout: 'nup', rows: BOUNDS.rows.max, dpi: 9999, later: {} });
  expect([...parsePresets(file)]).toEqual([['A', presetOf(withSettings({ layout: 'nup', rows: 12 }))]]);
  expect([...readPresets({ A: { rows: 1e6 }, ' ': {}, B: null })]).toEqual([['A', presetOf(DEFAULTS)]]);
});

test('only sound formats are kept, under tidy names', () => {
  const raw = {
    a: [49.9, 297],
    b: [210, 2000.1],
    c: [50, 2000],
    ' c ': [60, 60],
    d: [60, '60'],
    e: [60],
    ' ': [60, 60],
  };
  expect([...cleanFormats(raw)]).toEqual([['c', [60, 60]]]);
  expect([...cleanFormats([[60, 60]])]).toEqual([]);
  expect(formatName(`  Carte \t de  ${'x'.repeat(99)}`)).toBe(`Carte de ${'x'.repeat(31)}`);
});
