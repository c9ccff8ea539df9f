import { beforeEach, expect, test } from 'vitest';
import { opened } from '../../../test/built';
import { cantarell } from '../../../test/fixtures/fonts';
import { handmade, widget } from '../../../test/fixtures/handmade';
import { liberationSans } from '../../../test/fixtures/liberationSans';
import { strayInk } from '../../../test/pdfReaders';
import { bigEndian16, withTables } from '../pdfFonts/sfnt';
import { systemFaceOf } from './systemFaceOf';
import { loadFontFace, type SystemFontFace, setFontSource } from './systemFonts';
import { subsetTag } from './writeFont';

/** For one-byte codes alone, as fonts of signs have it. */
const signTable = bigEndian16([0, 1, 1, 0, 0, 12, 0, 262, 0, ...Array(128).fill(0x2425)]);
const installed = {
  'Liberation Sans': liberationSans(),
  Cantarell: cantarell(),
  Webdings: withTables(liberationSans(), { cmap: signTable }),
};
const install = (subset = true) =>
  setFontSource(async family => {
    const bytes = Reflect.get(installed, family);
    return bytes ? { bytes, subset } : null;
  });

beforeEach(() => {
  install();
  return () => setFontSource(null);
});

/** A page that shows the text with a font of these entries. */
const written = (font: string, text: string, objects: Record<string, string> = {}) =>
  handmade('A', {
    font: `<</Type/Font/Subtype/Type1${font}>>`,
    Atext: `<<>> stream BT /F 20 Tf 20 150 Td (${text}) Tj ET`,
    ...objects,
  });

async function embedded(file: Uint8Array) {
  const { save } = await opened(file);
  return { before: await save(), after: await save(undefined, { embedFonts: true }) };
}

/** In thousandths of the size, as a document that was written with the face has them. */
async function widthsOf(family: string, change = 0) {
  const { font } = (await loadFontFace(family, false, false)) as SystemFontFace;
  const widths = Array.from({ length: 95 }, (_, at) => font.glyphForCodePoint(32 + at).advanceWidth);
  return `/FirstChar 32/Widths[${widths.map(width => Math.round((width * 1000) / font.unitsPerEm) + change).join(' ')}]`;
}

const WIN_ANSI = '/Encoding/WinAnsiEncoding';
const LIGATURE = '/Encoding<</BaseEncoding/WinAnsiEncoding/Differences[1/fi 200/Lslash/Euro]>>';

test.each([
  ['a subset', '/BaseFont/Helvetica', true, /^[A-Z]{6}\+LiberationSans +TrueType +\w+ +yes yes yes/],
  ['a whole face', '/BaseFont/ArialMT', false, /^LiberationSans +TrueType +\w+ +yes no +yes/],
])('%s shows the same letters in the same places', async (_, name, subset, listed) => {
  install(subset);
  const file = written(name + LIGATURE, 'A\x01n\xa0: \xc9t\xe9, \xc8\xf3d\x9f, 5 \x80 \xb1 \xc9 \x95 \x93a\x94');
  const { before, after } = await embedded(file);
  expect(after.fonts()).toEqual([expect.stringMatching(listed)]);
  expect(after.pages()).toEqual(before.pages());
  expect(after.words().map(({ x1, x2 }) => [x1, x2])).toEqual(before.words().map(({ x1, x2 }) => [x1, x2]));
  const [named, drawn] = [before.picture(1), after.picture(1)];
  expect(strayInk(named, drawn) + strayInk(drawn, named)).toBeLessThan(20);
});

test('a face with PostScript outlines takes its place in their own format', async () => {
  const { after } = await embedded(written(`/BaseFont/Cantarell${WIN_ANSI}${await widthsOf('Cantarell')}`, 'Affiche'));
  expect(after.fonts()).toEqual([expect.stringMatching(/^Cantarell-Regular +Type 1C +Custom +yes no +yes/)]);
  expect(after.pages()).toEqual(['Affiche']);
  const inks = after.picture(1).greys.filter(grey => grey === 0).length;
  expect(inks).toBeGreaterThan(300);
});

test.each([
  ['codes without a name', '\x02\x02\x02', `${WIN_ANSI}/FirstChar 2/Widths[900]/FontDescriptor<</MissingWidth 500>>`],
  ['letters that are a little wider', 'aaa', `${WIN_ANSI}/FirstChar 97/Widths[571]`],
])('%s keep the room that they have', async (_, text, entries) => {
  const { before, after } = await embedded(written(`/BaseFont/Arial${entries}`, `(${text}) Tj (end`.slice(1)));
  expect(after.fonts()[0]).toContain('LiberationSans');
  expect(after.rightEdge()).toBeCloseTo(before.rightEdge(), 3);
});

test.each<[string, string | Promise<string>]>([
  ['is not installed', `/BaseFont/Verdana${WIN_ANSI}`],
  ['has other widths', `/BaseFont/Arial${WIN_ANSI}/FirstChar 97/Widths[572]`],
  ['is bold, when only the regular one is installed', `/BaseFont/Arial-BoldMT${WIN_ANSI}`],
  ['has signs', '/BaseFont/Symbol'],
  ['has signs in the places of letters', `/BaseFont/Webdings${WIN_ANSI}`],
  ['has codes of its own', '/BaseFont/Arial/FontDescriptor<</Flags 4>>'],
  ['has a letter that the face lacks', '/BaseFont/Arial/Encoding<</Differences[97/uni65E5]>>/FirstChar 97/Widths[556]'],
])('a font that %s stays as it is', async (_, entries) => {
  const { before, after } = await embedded(written(await entries, 'a'));
  expect(after.fonts()).toEqual(before.fonts());
});

test('a font of the form is embedded with all its letters, and new answers are written with it', async () => {
  const form = '/AcroForm<</Fields[@field]/DA(/F 10 Tf 0 g)/DR<</Font<</F @font>>>>>>';
  const file = written(`/BaseFont/Helvetica${WIN_ANSI}`, 'Nom', {
    catalog: form,
    A: '/Annots[@field]',
    field: widget('/FT/Tx/T(x)').replace('0 0 9 9', '100 100 200 120'),
  });
  const { after } = await embedded(file);
  const answered = await (await opened(after.bytes)).save(undefined, { formValues: { x: 'Été zélé' } });
  expect(answered.pages().join(' ')).toContain('Été zélé');
  expect(answered.fonts()).toEqual([expect.stringMatching(/^LiberationSans +TrueType +WinAnsi +yes no/)]);
});

test.each([
  ['Arial,BoldItalic', 'Arial', true, true],
  ['TimesNewRomanPS-BoldMT', 'Times New Roman', true, false],
  ['Helvetica-Oblique', 'Arial', false, true],
  ['Times-Roman', 'Times New Roman', false, false],
  ['SegoeUI-Semibold', 'Segoe UI', true, false],
  ['ABCDEF+Calibri-Light', 'Calibri', false, false],
  ['MSGothic', 'MS Gothic', false, false],
  ['Arial-Black', 'Arial', true, false],
])('%s is the face %s, bold %s, italic %s', (name, family, bold, italic) => {
  expect(systemFaceOf(name)).toEqual({ family, bold, italic });
});

test('equal subsets have equal tags in every file', () => {
  expect(subsetTag('abc')).toBe('HACTSU');
});
