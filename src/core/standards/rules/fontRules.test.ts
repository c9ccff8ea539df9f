import { expect, test } from 'vitest';
import { cantarell } from '../../../../test/fixtures/fonts';
import { handmade } from '../../../../test/fixtures/handmade';
import { liberationSans } from '../../../../test/fixtures/liberationSans';
import { type1 } from '../../../../test/fixtures/type1';
import { pdfReaders } from '../../../../test/pdfReaders';
import type { Standard } from '../../metadata/standard';
import { allDicts } from '../../pdf/cleanup';
import { asDict, asList, asNumber, dictAt, entryAt, inheritedAt, listAt, nameAt, setEntry } from '../../pdf/objects';
import { openPdf } from '../../pdf/openPdf';
import { PDFDocument, type PDFFont } from '../../pdf/pdflib';
import { savePdf } from '../../pdf/savePdf';
import { bytesToNumber, latin1 } from '../../pdf/strings';
import { readIndex, readParts } from '../../pdfFonts/cffEncoding';
import { bigEndian16, sfntTable, withTables } from '../../pdfFonts/sfnt';
import { parseFace } from '../../systemFonts/parseFace';
import { embedSystemFont, setFontSource } from '../../systemFonts/systemFonts';
import { embedShown } from '../fonts/mending/embedShown';
import { keepLetters } from '../fonts/mending/keepLetters';
import { usedFonts } from '../fonts/usedFonts';
import { inspect } from '../inspection/inspection';
import { fontRules } from './fontRules';

interface Written {
  font?: string;
  flags?: number;
  program?: string;
  content?: string;
}

const ENCODED = '/Encoding/WinAnsiEncoding';
const WIDTHS = '/FirstChar 65/LastChar 66/Widths[667 667]';

/** A page that shows "AB" in Liberation Sans. */
const page = ({
  font = `${ENCODED}${WIDTHS}`,
  flags = 32,
  program = '/FontFile2 @file',
  content = '(AB) Tj',
}: Written) =>
  handmade('A', {
    Atext: `<<>> stream BT /F 40 Tf 20 100 Td ${content} ET`,
    font: `<</Type/Font/Subtype/TrueType/BaseFont/Sans/FontDescriptor @about${font}>>`,
    about: `<</Type/FontDescriptor/FontName/Sans/Flags ${flags}/FontBBox[0 0 9 9]/ItalicAngle 0/Ascent 9/Descent 0/CapHeight 9/StemV 9${program}>>`,
    file: `<<>> stream ${latin1(liberationSans())}`,
    map: '<<>> stream 2 beginbfchar <41> <0041> <42> <FEFF> endbfchar',
    private: '<<>> stream 2 beginbfchar <41> <0041> <42> <F762> endbfchar',
  });

const brokenIn = async (file: Uint8Array, standard: Standard) => {
  const seen = inspect(await openPdf(file));
  return fontRules.flatMap(rules => rules.check(seen, standard)).map(({ clause }) => clause);
};

test.each<[what: string, Written, broken: string[], Standard?]>([
  ['a sound font', {}, []],
  ['no program', { program: '' }, ['6.2.11.4.1']],
  ['no program, but nothing to be seen', { program: '', content: '3 Tr (AB) Tj' }, []],
  ['no program, and no text', { program: '', content: '' }, []],
  ['a wrong width', { font: `${ENCODED}/FirstChar 65/LastChar 66/Widths[667 669]` }, ['6.2.11.5']],
  ['a program that is cut off', { program: '/FontFile2 @map' }, ['6.2.11.2']],
  ['a font of signs with an encoding', { flags: 4 }, ['6.2.11.6']],
  ['a letter that the program lacks', { content: '(AB\\001) Tj' }, ['6.2.11.4.1', '6.2.11.8']],
  ['letters of untold width', { font: ENCODED }, ['7.21.5'], 'UA-1'],
  ['a letter without text', { font: `${ENCODED}${WIDTHS}/ToUnicode @map` }, ['6.2.11.7.2'], 'A-2u'],
  ['the same where text needn’t be told', { font: `${ENCODED}${WIDTHS}/ToUnicode @map` }, []],
])('finds %s', async (_, written, broken, standard = 'A-2b') => {
  expect(await brokenIn(page(written), standard)).toEqual(broken);
});

const DIFFERENT = '/Encoding<</BaseEncoding/WinAnsiEncoding/Differences[66/Euro]>>';

const VARIANT = '/Encoding<</BaseEncoding/WinAnsiEncoding/Differences[65/A.alt]>>';

/** What a copy reads that keeps to the standard, and looks as the file did. */
async function readInCopy(file: Uint8Array, standard: Standard) {
  expect(await brokenIn(file, standard)).not.toEqual([]);
  const doc = await openPdf(file);
  const seen = inspect(doc);
  for (const rules of fontRules) await rules.mend(seen, standard, {});
  const copy = await savePdf(doc);
  expect(await brokenIn(copy, standard)).toEqual([]);
  const [before, after] = [pdfReaders(file), pdfReaders(copy)];
  expect(after.picture(1).greys.equals(before.picture(1).greys)).toBe(true);
  return after.pages();
}

test.each<[what: string, Written, Standard]>([
  ['wrong widths', { font: `${ENCODED}/FirstChar 65/LastChar 66/Widths[700 400]` }, 'A-2b'],
  ['a wrong flag', { flags: 4 }, 'A-2b'],
  ['names of letters that PDF/A-1 forbids', { font: `${DIFFERENT}/FirstChar 65/LastChar 66/Widths[667 556]` }, 'A-1b'],
  ['a letter without text', { font: `${ENCODED}${WIDTHS}/ToUnicode @map` }, 'A-2u'],
  ['missing widths', { font: ENCODED }, 'A-3b'],
  ['missing widths', { font: ENCODED }, 'UA-1'],
  ['a name that not every reader knows', { font: `${VARIANT}${WIDTHS}` }, 'A-2u'],
  ['a text that only the font knows', { font: `${ENCODED}${WIDTHS}/ToUnicode @private` }, 'A-2a'],
])('mends %s, and the page stays as it was', async (_, written, standard) => {
  const file = page(written);
  expect(await readInCopy(file, standard)).toEqual([
    written.font?.includes('Euro') ? 'A€' : written.font?.includes('private') ? 'Ab' : 'AB',
  ]);
});

const glyphsOfText = (program: Uint8Array) =>
  ['T', 'é'].map(letter => parseFace(program).glyphForCodePoint(letter.codePointAt(0) ?? 0).id);

/** "Té" in a program that knows its letters by their codes in WinAnsiEncoding. */
const coded = (font: string, flags = 4) => {
  const [first = 0, second = 0] = glyphsOfText(liberationSans());
  const glyphs = Array.from({ length: 256 }, (_, code) => (code === 84 ? first : code === 233 ? second : 0));
  const cmap = bigEndian16([0, 1, 1, 0, 0, 12, 6, 10 + 2 * glyphs.length, 0, 0, glyphs.length, ...glyphs]);
  return handmade('A', {
    Atext: '<<>> stream BT /F 40 Tf 20 100 Td (T\\351) Tj ET',
    font: `<</Type/Font/Subtype/TrueType/BaseFont/Sans/FontDescriptor @about/FirstChar 0/LastChar 255/Widths[${'600 '.repeat(256)}]${font}>>`,
    about: `<</Type/FontDescriptor/FontName/Sans/Flags ${flags}/FontBBox[0 0 9 9]/ItalicAngle 0/Ascent 9/Descent 0/CapHeight 9/StemV 9/FontFile2 @file>>`,
    file: `<<>> stream ${latin1(withTables(liberationSans(), { cmap }))}`,
    none: '<<>> stream 1 beginbfchar <01> <0041> endbfchar',
    texts:
      '<<>> stream 1 begincodespacerange <00> <FF> endcodespacerange 2 beginbfchar <54> <0054> <E9> <00E9> endbfchar',
  });
};

/** "Té" in OpenType outlines, to whose glyphs a table leads. */
const mapped = () =>
  handmade('A', {
    Atext: '<<>> stream BT /F 40 Tf 20 100 Td <00010002> Tj ET',
    font: '<</Type/Font/Subtype/Type0/BaseFont/Sans/Encoding/Identity-H/DescendantFonts[@letters]/ToUnicode @texts>>',
    letters:
      '<</Type/Font/Subtype/CIDFontType2/BaseFont/Sans/CIDSystemInfo<</Registry(Adobe)/Ordering(Identity)/Supplement 0>>/FontDescriptor @about/DW 600/CIDToGIDMap @map>>',
    about:
      '<</Type/FontDescriptor/FontName/Sans/Flags 4/FontBBox[0 0 9 9]/ItalicAngle 0/Ascent 9/Descent 0/CapHeight 9/StemV 9/FontFile3 @file>>',
    file: `<</Subtype/OpenType>> stream ${latin1(cantarell())}`,
    map: `<<>> stream ${latin1(bigEndian16([0, ...glyphsOfText(cantarell())]))}`,
    texts:
      '<<>> stream 1 begincodespacerange <0000> <FFFF> endcodespacerange 2 beginbfchar <0001> <0054> <0002> <00E9> endbfchar',
  });

test.each<[what: string, file: () => Uint8Array, Standard]>([
  ['outlines that a table leads to', mapped, 'A-1b'],
  ['codes that two encodings read otherwise', () => coded('/Encoding/WinAnsiEncoding'), 'A-2b'],
  ['a list of texts without these', () => coded('/Encoding/WinAnsiEncoding/ToUnicode @none'), 'A-2b'],
  ['an encoding that means nothing', () => coded('/Encoding/Identity-H/ToUnicode @texts'), 'A-2b'],
  [
    'names that only number their letters',
    () => coded('/Encoding<</Differences[84/g5167 233/g5168]>>/ToUnicode @texts'),
    'A-2b',
  ],
  ['such names and no texts', () => coded('/Encoding<</Differences[84/g5167 233/g5168]>>'), 'A-2b'],
])('mends a font with %s, and “Té” stays', async (_, make, standard) => {
  expect(await readInCopy(make(), standard)).toEqual(['Té']);
});

/** Of a font that draws nothing for letters that it lacks. */
function outlines() {
  const program = sfntTable(cantarell(), 'CFF ')?.slice() ?? new Uint8Array();
  const { top } = readParts(program);
  const end = top.findIndex((byte, at) => byte === 17 && (top[at - 3] === 28 || top[at - 5] === 29));
  const missing = readIndex(program, bytesToNumber(top, end - 2, end)).item(0);
  missing[0] = 14;
  return latin1(program);
}

/** "Té" by the codes of a font with outlines that are a program by themselves. */
const outlined = (text: string, font: string, letters = '') =>
  handmade('A', {
    Atext: `<<>> stream BT /F 40 Tf 20 100 Td ${text} Tj ET`,
    font: `<</Type/Font/BaseFont/Sans${font}>>`,
    letters: `<</Type/Font/Subtype/CIDFontType2/BaseFont/Sans/CIDSystemInfo<</Registry(Adobe)/Ordering(Identity)/Supplement 0>>/FontDescriptor @about/DW 600${letters}>>`,
    about:
      '<</Type/FontDescriptor/FontName/Sans/Flags 4/FontBBox[0 0 9 9]/ItalicAngle 0/Ascent 9/Descent 0/CapHeight 9/StemV 9/FontFile3 @file>>',
    file: `<</Subtype/Type1C>> stream ${outlines()}`,
    map: `<<>> stream ${latin1(bigEndian16([...Array(0x2054).fill(0), ...glyphsOfText(cantarell())]))}`,
  });

test.each<[what: string, file: () => Uint8Array]>([
  ['an encoding that not all of them know', () => coded('/Encoding/StandardEncoding')],
  [
    'names that its program lacks',
    () =>
      outlined(
        '(T\\351)',
        `/Subtype/Type1/FontDescriptor @about/FirstChar 0/LastChar 255/Widths[${'600 '.repeat(256)}]/Encoding<</Differences[84/g5167 233/g5168]>>`,
      ),
  ],
  [
    'a table that not all of them use',
    () => outlined('<20542055>', '/Subtype/Type0/Encoding/Identity-H/DescendantFonts[@letters]', '/CIDToGIDMap @map'),
  ],
])('a font that readers take for different letters, by %s, stays as it was', async (_, make) => {
  const file = make();
  const doc = await openPdf(file);
  const seen = inspect(doc);
  for (const rules of fontRules) await rules.mend(seen, 'A-2b', {});
  const copy = await savePdf(doc);
  expect(await brokenIn(copy, 'A-2b')).not.toEqual([]);
  expect(pdfReaders(copy).pages()).toEqual(pdfReaders(file).pages());
});

test('a font whose letters a mend would change stays as it was', async () => {
  const seen = inspect(await openPdf(page({ content: '(A\\351) Tj' })));
  const [use] = usedFonts(seen);
  if (!use) throw new Error('no font');
  const encode = (encoding: string) =>
    keepLetters(use, seen, () => {
      setEntry(use.font, 'Encoding', encoding);
      return true;
    });
  expect(await encode('MacRomanEncoding')).toBeUndefined();
  expect(nameAt(use.font, 'Encoding')).toBe('WinAnsiEncoding');
  use.codes.delete(0xe9);
  expect(await encode('MacRomanEncoding')).toBe(true);
});

test('a damaged font that counts fewer letters than the page shows is named', async () => {
  const maxp = sfntTable(liberationSans(), 'maxp')?.slice() ?? new Uint8Array();
  maxp.set([0, 2], 4);
  const file = latin1(page({ font: `${ENCODED}/FirstChar 65/LastChar 66/Widths[700 400]` })).replace(
    latin1(liberationSans()),
    () => latin1(withTables(liberationSans(), { maxp })).padEnd(liberationSans().length),
  );
  const seen = inspect(await openPdf(Uint8Array.from(Buffer.from(file, 'latin1'))));
  for (const rules of fontRules) await rules.mend(seen, 'A-2b', {});
  expect(fontRules.flatMap(rules => rules.check(seen, 'A-2b'))).not.toEqual([]);
});

/** Its codes are numbered as they first come. */
async function compact(changedWidth: number) {
  setFontSource(async () => ({ bytes: cantarell(), subset: true }));
  const doc = await PDFDocument.create();
  const font = (await embedSystemFont(doc, 'A', false, false)) as PDFFont;
  doc.addPage([300, 200]).drawText('ABBA', { font, size: 30, x: 20, y: 150 });
  setFontSource(null);
  const copy = await openPdf(await doc.save());
  for (const dict of allDicts(copy)) {
    const widths = asList(listAt(dict, 'W')?.[1])?.map(asNumber);
    if (widths) setEntry(dict, 'W', [0, widths.map(width => (width ?? 0) + changedWidth)]);
  }
  return savePdf(copy);
}

test.each<[what: string, file: () => Uint8Array | Promise<Uint8Array>]>([
  ['wrong widths of a Type 1 font', () => type1({ widths: '800 500 700' })],
  ['wrong widths of a compact font', () => compact(150)],
  ['a gap that its font lacks', () => type1({ widths: '700 700 700 300', text: '[(\\1\\4\\2) -99 (\\4\\3)] TJ' })],
])('mends %s, and the text stands where it stood', async (_, make) => {
  const file = await make();
  expect(await brokenIn(file, 'A-2b')).not.toEqual([]);
  const doc = await openPdf(file);
  const seen = inspect(doc);
  for (const rules of fontRules) await rules.mend(seen, 'A-2b', {});
  const copy = await savePdf(doc);
  expect(await brokenIn(copy, 'A-2b')).toEqual([]);
  const [before, after] = [pdfReaders(file), pdfReaders(copy)];
  expect(after.picture(1).greys.equals(before.picture(1).greys)).toBe(true);
  expect(after.pages()).toEqual(before.pages());
});

test('draws the signs that readers bring, and keeps the font of the form for new answers', async () => {
  const file = (codes: string) =>
    handmade('A', {
      Atext: `<<>> stream BT /F 40 Tf 20 100 Td (${codes}) Tj ET`,
      font: '<</Type/Font/Subtype/Type1/BaseFont/ZapfDingbats>>',
    });
  const mended = async (codes: string) => {
    const doc = await openPdf(file(codes));
    const Font = { ZaDb: entryAt(dictAt(asDict(inheritedAt(doc.getPage(0).node, 'Resources')), 'Font'), 'F') };
    setEntry(doc.catalog, 'AcroForm', { Fields: [], DR: { Font } });
    await embedShown(inspect(doc));
    const fonts = dictAt(dictAt(dictAt(doc.catalog, 'AcroForm'), 'DR'), 'Font');
    expect(nameAt(dictAt(fonts, 'ZaDb'), 'BaseFont')).toBe('ZapfDingbats');
    return savePdf(doc);
  };
  const copy = await mended('48l');
  expect(await brokenIn(copy, 'UA-1')).toEqual([]);
  expect(pdfReaders(copy).pages()).toEqual(['✔✘●']);
  const [before, after] = [file('48l'), copy].map(bytes => pdfReaders(bytes).picture(1).greys);
  const changed = before?.filter((grey, at) => Math.abs(grey - (after?.[at] ?? 0)) > 128);
  expect(changed?.length).toBeLessThan(10);
  // One that isn't drawn here.
  expect(await brokenIn(await mended('4!'), 'UA-1')).toContain('7.21.4.1');
});
