import { describe, expect, test, vi } from 'vitest';
import {
  bytesOf,
  collection,
  dict,
  type Entries,
  engineCMaps,
  evenFont,
  japaneseFont,
  readWithEngineCMaps,
  stream,
} from '../../../test/fixtures/textPages';
import { type PDFDict, PDFString } from '../pdf/pdflib';
import { toHex } from '../pdf/strings';
import { setCMapSource } from './cmapSource';
import { fontFamilyName } from './fontNames';
import { glyphText } from './glyphText';
import { parseCMap } from './parseCMap';
import { readFont } from './readFont';

readWithEngineCMaps();

const decode = (font: PDFDict, shown: string) => readFont(font).decode(bytesOf(shown));
const textOf = (font: PDFDict, shown: string) =>
  decode(font, shown)
    .map(glyph => glyph.unicode)
    .join('|');
const widthsOf = (font: PDFDict, shown: string) => decode(font, shown).map(glyph => glyph.width);
const toUnicode = (pairs: string) => ({ ToUnicode: stream(`${pairs} endbfchar`) });

test.each([
  ['eacute mu Euro nbspace minus Omega Delta', 'é \u00b5 € \u00a0 − \u03a9 \u2206'],
  ['fi f_f_i eacute.sc uni0627.fina', 'fi ffi é ا'],
  ['uni00410042 u1F600 ! ccaron alpha afii10017 Asmall oneoldstyle', 'AB 😀 ! č α А a 1'],
  ['g123 u110000 .notdef constructor', '   '],
])('the glyph names %s mean %s', (names, texts) => expect(names.split(' ').map(glyphText).join(' ')).toBe(texts));

test.each([
  ['<41> <0074> <42> <00740074>', true],
  ['<41> <0066> <42> <00660069>', false],
  ['<41> <0074> <42> <00660074>', false],
])('whether a font that says %s joins letters: %s', (pairs, joins) =>
  expect(readFont(dict({ Type: 'Font', Subtype: 'TrueType', ...toUnicode(pairs) })).joinsLetters).toBe(joins),
);

describe('a simple font', () => {
  const type1 = { FontFile: stream('/Encoding 256 array dup 15 /bullet put dup 65/B put eexec dup 66 /C put') };
  /** Four glyphs: "ff" of the predefined names at 11, then "A" at 12 and the program's own "alpha" at 13. */
  const compact = {
    FontFile3: stream(
      ['\x01\0\x04\x01', '\0\x01\x01\x01\x02F', '\0\x01\x01\x01\x07\xaa\x0f\xb1\x10\xb5\x11', '\0\x01\x01\x01\x06alpha']
        .concat('\0\x01\x0a\0\x22\x01\x87', '\x01\x01\x0b\x02', '\0\x04')
        .join(''),
    ),
  };

  test.each<[string, Entries, string, string]>([
    ['WinAnsi', { Encoding: 'WinAnsiEncoding' }, "'\xe9\x80\x9f\x7f", "'|é|€|Ÿ|•"],
    ['MacRoman', { Encoding: 'MacRomanEncoding' }, '\x80\xad\xdb\xde\xff', 'Ä|≠|€|fi|ˇ'],
    ['no encoding', {}, "'\xae\xd0\xfb\x80", '’|fi|—|ß|'],
    ['TrueType', { Subtype: 'TrueType' }, "'\xe9", "'|é"],
    ['symbolic TrueType', { Subtype: 'TrueType', FontDescriptor: { Flags: 4 } }, "'\xe4", "'|ä"],
    ['TrueType for a standard font', { Subtype: 'TrueType', BaseFont: 'ArialMT' }, "'\xe9", '’|Ø'],
    ['differences', { Encoding: { Differences: [24, 'breve', 'caron', 65, 'g17'] } }, '\x18\x19AB', '˘|ˇ||B'],
    ['a Type 1 program', { FontDescriptor: type1 }, '\x0fAB', '•|B|B'],
    ['an encoding over its program', { FontDescriptor: type1, Encoding: 'WinAnsiEncoding' }, '\x0fA', '|A'],
    ['a compact program', { FontDescriptor: compact }, '\x0b\x0c\x0d', 'ff|A|α'],
    ['ToUnicode', toUnicode('<41> <00660069> <42> <> <43> /eacute <44> <ffff>'), 'ABCD', 'fi||é|D'],
    ['a glyph for what the font lacks', toUnicode('<00> <0000> <31> <0031>'), '1\x001', '1| |1'],
    ['a first glyph that has a name', { Encoding: { Differences: [0, 'D'] }, ...toUnicode('<00> <0000>') }, '\0', 'D'],
    ['codes without width', { Widths: [0], ...toUnicode('<00> <0000> <31> <0031>') }, '\x001', '\0|1'],
    ['Symbol', { BaseFont: 'ABCDEF+SymbolMT', ...toUnicode('<01> <f0b7>') }, '\x01a', '•|α'],
    ['Wingdings', { BaseFont: 'Wingdings-Regular', ...toUnicode('<6c> <006c>') }, 'l\xfc', '●|✓'],
    ['other Wingdings', { BaseFont: 'Wingdings 3' }, 'l', 'l'],
    ['ZapfDingbats', { BaseFont: 'ZapfDingbats' }, '4', '✔'],
    ['euro signs', { BaseFont: 'ABCDEF+feymr10' }, 'e ', '€| '],
    ['bitmaps', { Subtype: 'Type3', Encoding: { Differences: [1, 'a65', 233, 'a233'] } }, '\x01\xe9', '|é'],
  ])('with %s', (_, entries, shown, text) => expect(textOf(dict(entries), shown)).toBe(text));

  test.each<[Entries, string, number[], boolean]>([
    [{ FirstChar: 66, Widths: [600, 'x'], FontDescriptor: { MissingWidth: 250 } }, 'ABC', [250, 600, 250], false],
    [{ Subtype: 'Type3', Widths: [50], FontMatrix: [0.01, 0, 0, 0.01, 0, 0] }, '\0', [500], false],
    [{ BaseFont: 'Arial,Bold' }, 'Ai', [722, 278], false],
    [{ BaseFont: 'Symbol' }, 'a', [631], false],
    [{ BaseFont: 'Helvetica' }, '\x01', [500], true],
    [{ BaseFont: 'Garamond' }, 'a', [444], true],
  ])('measures %j', (entries, shown, widths, guessed) => {
    expect(widthsOf(dict(entries), shown)).toEqual(widths);
    expect(decode(dict(entries), shown).some(glyph => glyph.guessed)).toBe(guessed);
  });

  const subset = { BaseFont: 'ABCDEF+Even', ...toUnicode('<01> <00e9>') };
  test.each<[string, Entries, string, number[] | undefined]>([
    ['letters, not their ligature', { Encoding: 'StandardEncoding' }, 'fi', [102, 105]],
    ['the ligature for a letter that it lacks', { Encoding: { Differences: [105, 'x'] } }, 'fif', [174, 102]],
    ['nothing for a sign that it lacks', {}, 'a✓', undefined],
    ['what a subset maps or has shown', subset, 'éa', [1, 97]],
    ['what a subset lists', { ...subset, FontDescriptor: { CharSet: PDFString.of('/b/c') } }, 'b', [98]],
    [
      'not what it maps, but doesn’t list',
      { ...subset, FontDescriptor: { CharSet: PDFString.of('/b') } },
      'é',
      undefined,
    ],
    ['nothing else of a subset', subset, 'b', undefined],
    ['nor of a font that is only embedded', { FontDescriptor: { FontFile2: stream('') } }, 'b', undefined],
    ['no code that draws another letter', { ...subset, ...toUnicode('<62> <0078>') }, 'b', undefined],
    ['no embedded glyph without width', { Widths: [], FontDescriptor: { FontFile2: stream('') } }, 'a', undefined],
    ['what Type 3 draws', { Subtype: 'Type3', CharProcs: { a: stream('') } }, 'a ', [97, 32]],
    ['nothing else of Type 3', { Subtype: 'Type3', CharProcs: { a: stream('') } }, 'b', undefined],
  ])('writes %s', (_, entries, text, codes) => {
    expect(readFont(evenFont(entries)).encode(text, new Set([97]))?.codes).toEqual(codes);
  });
});

describe('a composite font', () => {
  test.each([
    ['Identity-H', 'Japan1', '\x03\x4b\0\x22', 'あ|A'],
    ['90ms-RKSJ-H', 'Japan1', 'A\x93\xfa\xb1\x96\x7b', 'A|日|ｱ|本'],
    ['90ms-RKSJ-V', 'Japan1', 'A\x93\xfa', 'A|日'],
    ['UniJIS-UTF16-H', 'Japan1', '\x65\xe5\xd8\x42\xdf\xb7', '日|𠮷'],
    ['GBK2K-H', 'GB1', '\xd6\xd0\x81\x39\xee\x39A', '中|㐀|A'],
    ['KSCms-UHC-H', 'Korea1', '\xc7\xd1', '한'],
    ['Identity-H', 'Identity', '\0A\0', '|'],
  ])('reads %s of %s', (encoding, ordering, shown, text) => {
    expect(textOf(japaneseFont(encoding, { CIDSystemInfo: collection(ordering) }), shown)).toBe(text);
  });

  test('reads and writes codes of several lengths by its own CMap, which may build on a standard one', () => {
    const cmap = stream('/90ms-RKSJ-H usecmap <41> 10 endcidchar <8140> <8142> 20 endcidrange');
    const font = japaneseFont(
      cmap,
      { DW: 900, W: [10, [500], 20, 22, 300, 21, [400]] },
      toUnicode('<41> <0078> <8141> <0079>'),
    );
    expect(widthsOf(font, 'A\x81\x40\x81\x41\x93\xfa')).toEqual([500, 300, 400, 900]);
    expect(readFont(font).encode('xy')).toEqual({ codes: [0x41, 0x8141], widths: [500, 400] });
    expect(toHex(readFont(font).codeBytes([0x41, 0x8141]))).toBe('418141');
  });

  test('without a list of its letters, writes those that the page shows', () => {
    const font = readFont(japaneseFont('Identity-H', { CIDSystemInfo: collection('Japan1') }));
    expect(font.encode('あA', new Set([0x34b, 0x22]))?.codes).toEqual([0x34b, 0x22]);
    expect(font.encode('あA', new Set([0x34b]))).toBeNull();
  });

  test('tells of a code that its CMap doesn’t have', () => {
    expect(decode(japaneseFont('Identity-H'), '\0AB').map(glyph => glyph.guessed)).toEqual([false, true]);
  });

  test.each([
    ['90ms-RKSJ-H', false],
    ['90ms-RKSJ-V', true],
    [stream('/WMode 1 def /Identity-H usecmap'), true],
    [stream('', { WMode: 1 }), true],
  ])('with %s is vertical: %s', (encoding, vertical) =>
    expect(readFont(japaneseFont(encoding)).vertical).toBe(vertical),
  );

  test('is unreadable when its CMap can’t be had, and no name leads to another file', () => {
    const source = vi.fn(engineCMaps);
    setCMapSource(source);
    for (const name of ['Unknown-H', '../cmaps/H', 'CON']) expect(() => readFont(japaneseFont(name))).toThrow(name);
    expect(source.mock.calls).toEqual([['Unknown-H.bcmap']]);
  });
});

test('the ranges of a ToUnicode map count up, within bounds', () => {
  const parse = (ranges: string) => parseCMap(bytesOf(`${ranges} endbfrange`)).toUnicode;
  expect([...parse('<20> <21> <00660069> <30> <32> [<0061> 1 <d83dde00>]')]).toEqual([
    [0x20, 'fi'],
    [0x21, 'fj'],
    [0x30, 'a'],
    [0x32, '😀'],
  ]);
  expect(parse('<000000> <ffffff> <0000>').size).toBe(65536);
  const endless = Array.from({ length: 256 }, (_, high) => `<${toHex([high])}0000> <ffffff> <0000>`).join(' ');
  expect(parse(endless).size).toBeLessThan(300_000);
});

/** A program with only an OS/2 table: weight 700, a sans-serif design. */
const boldSans = stream(
  `\0\x01\0\0\0\x01${'\0'.repeat(6)}OS/2\0\0\0\0\0\0\0\x1c\0\0\0\x2a\0\0\0\0\x02\xbc${'\0'.repeat(26)}\x02\x0b${'\0'.repeat(8)}`,
);

test.each<[string, Entries, object]>([
  ['ABCDEF+Arial-BoldMT', { Flags: 2 }, { baseFont: 'Arial-BoldMT', subset: true, family: 'helvetica', bold: true }],
  ['Minion-It', { Ascent: 0, Descent: 0 }, { family: 'times', italic: true, bold: false, ascent: 800, descent: -200 }],
  [
    'F1',
    { Flags: 1, ItalicAngle: -12, Ascent: 900 },
    { family: 'courier', italic: true, ascent: 900, embedded: false },
  ],
  ['CIDFont+F1', { Flags: 2, FontFile2: boldSans }, { family: 'helvetica', weight: 700, bold: true, subset: false }],
  ['Georgia', { FontFile2: boldSans }, { family: 'times', weight: 0, embedded: true }],
])('the look of %s', (BaseFont, FontDescriptor, facts) => {
  expect(readFont(dict({ BaseFont, FontDescriptor }))).toMatchObject(facts);
});

test('the faces of a family share its name', () => {
  const names = ['GillSansMT-Bold', 'TimesNewRomanPSMT', 'Arial,Bold', 'MarianneBoldItalic', 'MarianneExtraBold'];
  expect(names.map(fontFamilyName)).toEqual(['GillSans', 'TimesNewRoman', 'Arial', 'Marianne', 'MarianneExtraBold']);
});
