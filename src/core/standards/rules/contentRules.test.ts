import { expect, test } from 'vitest';
import { handmade } from '../../../../test/fixtures/handmade';
import { pdfReaders } from '../../../../test/pdfReaders';
import type { Standard } from '../../metadata/standard';
import { openPdf } from '../../pdf/openPdf';
import { savePdf } from '../../pdf/savePdf';
import { inspect } from '../inspection/inspection';
import { annotationRules } from './annotationRules';
import { colorRules } from './colorRules';
import { fileRules } from './fileRules';
import { graphicsRules } from './graphicsRules';
import type { RuleSet } from './rule';
import { transparencyRules } from './transparencyRules';

const RULES = [...graphicsRules, ...fileRules];
const latin1 = (text: string) => Uint8Array.from(Buffer.from(text, 'latin1'));

/** The clauses that a stored file breaks. */
async function brokenIn(file: Uint8Array, standard: Standard, rules: readonly RuleSet[] = RULES) {
  const seen = inspect(await openPdf(file), { file });
  return rules.flatMap(rule => rule.check(seen, standard)).map(({ clause }) => clause);
}

async function mended(file: Uint8Array, standard: Standard, version: string) {
  const doc = await openPdf(file);
  const seen = inspect(doc);
  for (const rule of RULES) await rule.mend(seen, standard, {});
  if (standard === 'A-4') doc.context.trailerInfo.Info = undefined;
  return savePdf(doc, { version });
}

const PICTURE = '<</Subtype/Image/Width 1/Height 1/BitsPerComponent 8/ColorSpace/DeviceGray';
const withState = (state: string) =>
  handmade('A', {
    resources: `<</Font<</F @font>>/ExtGState<</S<<${state}>>>>/XObject<</I @image/D @form>>>>`,
    image: `${PICTURE}/Interpolate true/Alternates[]/Intent/Vivid/Filter[/ASCIIHexDecode/LZWDecode]>> stream 800040 40>`,
    form: '<</Subtype/Form/BBox[0 0 300 200]/OPI<<>>>> stream BT /F 20 Tf 20 50 Td <42434> Tj ET',
    Atext: `<<>> stream /Vivid ri /S gs 7 unheard BT /F 20 Tf 20 150 Td (A) Tj ET 40000.5 0 m - . l /OC/Lost BDC EMC
      q 9 0 0 9 0 0 cm BI /W 1 /H 1 /BPC 8 /CS /G /I true ID x EI Q /I Do /D Do`,
  });

test.each([
  ['A-1b', '1.4'],
  ['A-2b', '1.7'],
  ['A-4', '2.0'],
] as const)('%s: a copy has what is drawn, written as the standard asks', async (standard, version) => {
  const file = withState('/TR/Identity/RI/Vivid');
  expect(new Set(await brokenIn(file, standard)).size).toBeGreaterThan(6);
  const copy = await mended(file, standard, version);
  expect(await brokenIn(copy, standard)).toEqual([]);
  expect(
    pdfReaders(copy)
      .words()
      .map(({ text }) => text),
  ).toEqual(['A', 'BC@']);
});

/** Sizes, one channel, eight bits. */
const BARE = `${'\xff\x4f\xff\x51\0\x29\0\0\0\0\0\x09\0\0\0\x09'.padEnd(41, '\0')}\x01\x07\x01\x01`;

test('JPEG 2000 data without boxes get some that tell their colours', async () => {
  const file = handmade('A', {
    resources: '<</XObject<</I @image>>>>',
    image: `<</Subtype/Image/Width 9/Height 9/Filter/JPXDecode>> stream ${BARE}`,
    Atext: '<<>> stream /I Do',
  });
  expect(await brokenIn(file, 'A-2b', graphicsRules)).toContain('6.2.8.3');
  const copy = await mended(file, 'A-2b', '1.7');
  expect(await brokenIn(copy, 'A-2b')).toEqual([]);
  expect(Buffer.from(copy).toString('latin1')).toContain(BARE);
});

test('what turns colours round stays, and is named', async () => {
  const negative = '/TR<</FunctionType 2/Domain[0 1]/C0[1]/C1[0]/N 1>>';
  const copy = await mended(withState(negative), 'A-2b', '1.7');
  expect(await brokenIn(copy, 'A-2b')).toEqual(['6.2.5']);
  expect(Buffer.from(await savePdf(await openPdf(copy), { version: '1.4' })).includes('/TR')).toBe(true);
});

test.each([
  ['another version', '%PDF-1.4', '%PDF-2.0', '6.1.2'],
  ['no mark of binary data', '\n%âãÏÓ', '\n%abcd', '6.1.2'],
  ['no identifier', '/ID', '/Id', '6.1.3'],
  ['something after the end', /$/, 'more', '6.1.3'],
  ['an offset that leads nowhere', /0000000015/, '0000000018', '6.1.4'],
  ['a header in two lines', '1 0 obj\n', '1 0 obj ', '6.1.9'],
  ['a stream that is said to be shorter', /\/Length 3/, '/Length 2', '6.1.7.1'],
  ['half a byte', '(odd)', '<abc>', '6.1.6'],
])('%s is found in a file', async (_, before, after, clause) => {
  const sound = Buffer.from(await savePdf(await openPdf(handmade('A', { info: '/Title(odd)' })), { version: '1.4' }));
  expect(await brokenIn(sound, 'A-2b', fileRules)).toEqual([]);
  expect(await brokenIn(latin1(sound.toString('latin1').replace(before, after)), 'A-2b', fileRules)).toEqual([clause]);
});

test.each([
  ['', []],
  ['/SMask/None/ca 1/BM/Normal', []],
  ['/ca .5', ['6.4']],
  ['/BM/Multiply', ['6.4']],
])('with %s, PDF/A-1 breaks %j', async (state, expected) => {
  expect(await brokenIn(withState(state), 'A-1b', transparencyRules)).toEqual(expected);
});

test('a page is named by its number as the user counts', async () => {
  const file = handmade('A B', {
    Atext: '<<>> stream n',
    B: '/Annots[<</Subtype/Movie/Rect[0 0 9 9]>>]',
    Btext: '<<>> stream 1 0 0 rg 0 0 9 9 re f',
  });
  const seen = inspect(await openPdf(file));
  const texts = [...annotationRules, ...colorRules].flatMap(rule => rule.check(seen, 'A-2b')).map(({ text }) => text);
  const numbers = texts.flatMap(text => /page\(s\) (.*?)[).]/.exec(text)?.[1] ?? []);
  expect(new Set(numbers)).toEqual(new Set(['2']));
  expect(numbers.length).toBeGreaterThan(1);
});
