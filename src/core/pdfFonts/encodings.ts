// The glyph names of a simple font's 256 codes (ISO 32000-1, 9.6.6 and annex D).
import { asName, asNumber, dictAt, listAt, nameAt, streamAt } from '../pdf/objects';
import { type PDFDict, type PDFStream, StandardFonts } from '../pdf/pdflib';
import { readableBytes } from '../pdf/streams/streamBytes';
import { latin1 } from '../pdf/strings';
import { cffEncoding } from './cffEncoding';
import { STANDARD_NAME, standardGlyphs } from './standardFonts';

/** By code. */
export type GlyphNames = (string | undefined)[];

const noNames = (): GlyphNames => new Array(256).fill(undefined);

function namesOf(font: StandardFonts): GlyphNames {
  const names = noNames();
  for (const { code, name } of standardGlyphs(font)) names[code] ??= name;
  return names;
}

// Unpacked at first use: every worker that opens a file would wait for them.
let winAnsiNames: GlyphNames | undefined;
let winAnsiByCharacter: ReadonlyMap<string, string> | undefined;

function readWinAnsi() {
  winAnsiNames ??= namesOf(StandardFonts.Helvetica);
  return winAnsiNames;
}

/** Where StandardEncoding is not ASCII: a code, then its name and those of the codes after it. */
const STANDARD_HIGH = `39 quoteright 96 quoteleft
  161 exclamdown cent sterling fraction yen florin section currency quotesingle quotedblleft guillemotleft
  guilsinglleft guilsinglright fi fl 177 endash dagger daggerdbl periodcentered 182 paragraph bullet quotesinglbase
  quotedblbase quotedblright guillemotright ellipsis perthousand 191 questiondown
  193 grave acute circumflex tilde macron breve dotaccent dieresis 202 ring cedilla 205 hungarumlaut ogonek caron emdash
  225 AE 227 ordfeminine 232 Lslash Oslash OE ordmasculine 241 ae 245 dotlessi 248 lslash oslash oe germandbls`
  .split(/\s+/)
  .map(item => Number(item) || item);

/** The characters of Mac OS Roman from 128 on. */
const MAC_ROMAN_HIGH =
  'ÄÅÇÉÑÖÜáàâäãåçéèêëíìîïñóòôöõúùûü†°¢£§•¶ß®©™´¨≠ÆØ∞±≤≥¥µ∂∑∏π∫ªºΩæø' +
  '¿¡¬√ƒ≈∆«»…\u00a0ÀÃÕŒœ–—“”‘’÷◊ÿŸ⁄€‹›ﬁﬂ‡·‚„‰ÂÊÁËÈÍÎÏÌÓÔ\uf8ffÒÚÛÙıˆ˜¯˘˙˚¸˝˛ˇ';

export const winAnsiGlyphName = (code: number) => readWinAnsi()[code];

/** The glyph name of a character that WinAnsiEncoding has. */
export function winNameOf(character: string) {
  winAnsiByCharacter ??= new Map(standardGlyphs(StandardFonts.Helvetica).map(glyph => [glyph.character, glyph.name]));
  return winAnsiByCharacter.get(character);
}

/** A new array each time. Whatever is not one of the two others is taken as WinAnsiEncoding. */
export function baseEncoding(encoding?: string): GlyphNames {
  if (encoding !== 'MacRomanEncoding' && encoding !== 'StandardEncoding') return [...readWinAnsi()];
  const ascii = readWinAnsi().map((name, code) => (code >= 32 && code <= 126 ? name : undefined));
  return applyDifferences(
    ascii,
    encoding === 'StandardEncoding' ? STANDARD_HIGH : [128, ...Array.from(MAC_ROMAN_HIGH, macGlyphName)],
  );
}

function macGlyphName(character: string) {
  if (character === 'ﬁ' || character === 'ﬂ') return character.normalize('NFKC');
  return winNameOf(character) ?? `uni${character.charCodeAt(0).toString(16).toUpperCase().padStart(4, '0')}`;
}

function applyDifferences(names: GlyphNames, differences: readonly (number | string | undefined)[]) {
  let code = 0;
  for (const item of differences) {
    if (typeof item === 'number') code = Math.trunc(item);
    else if (item !== undefined) {
      if (code >= 0 && code <= 255) names[code] = item;
      code++;
    }
  }
  return names;
}

/** Of each program: many ask, and to unpack one takes long. */
const declaredEncodings = new WeakMap<PDFStream, ReadonlyMap<number, string>>();

/** The encoding that an embedded Type 1 program declares itself, in its clear text or in its compact form. */
export function builtinEncoding(descriptor: PDFDict | undefined): GlyphNames | undefined {
  const type1 = streamAt(descriptor, 'FontFile');
  const program = type1 ?? streamAt(descriptor, 'FontFile3');
  if (!program) return undefined;
  const declared = declaredEncodings.get(program) ?? declaredBy(readableBytes(program), !!type1);
  declaredEncodings.set(program, declared);
  return declared.size ? noNames().map((_, code) => declared.get(code)) : undefined;
}

function declaredBy(program: Uint8Array | undefined, isType1: boolean): ReadonlyMap<number, string> {
  if (!program) return new Map();
  if (isType1) return type1Encoding(program);
  return cffEncoding(
    program,
    baseEncoding('StandardEncoding').filter(name => name !== undefined),
  );
}

function type1Encoding(program: Uint8Array): Map<number, string> {
  const [clearText = ''] = latin1(program.subarray(0, 65536)).split('eexec', 1);
  const [, array = ''] = /\/Encoding\s+\d+\s+array(.*)/s.exec(clearText) ?? [];
  const encoding = new Map<number, string>();
  for (const [, code, name = ''] of array.matchAll(/dup\s+(\d+)\s*\/([^\s/]+)\s+put/g)) {
    if (Number(code) <= 255 && name !== '.notdef') encoding.set(Number(code), name);
  }
  return encoding;
}

/** The fonts of TeX's euro package, all of whose glyphs are that sign. */
const EURO_FONT = /(?:^|[-+])fey[a-z]{1,3}\d+$/i;

export function simpleFontGlyphNames(font: PDFDict): GlyphNames {
  const encoding = dictAt(font, 'Encoding');
  const baseName = nameAt(font, 'Encoding') ?? nameAt(encoding, 'BaseEncoding');
  const differences = listAt(encoding, 'Differences')?.map(item => asNumber(item) ?? asName(item));
  const names = applyDifferences(baseName ? baseEncoding(baseName) : implicitEncoding(font), differences ?? []);
  if (!EURO_FONT.test(nameAt(font, 'BaseFont') ?? '')) return names;
  return names.map(name => (name && name !== '.notdef' && name !== 'space' ? 'Euro' : name));
}

function implicitEncoding(font: PDFDict): GlyphNames {
  const subtype = nameAt(font, 'Subtype') ?? 'Type1';
  const descriptor = dictAt(font, 'FontDescriptor');
  const builtin = subtype === 'Type1' && builtinEncoding(descriptor);
  if (builtin) return builtin;

  const baseFont = nameAt(font, 'BaseFont');
  if (baseFont === StandardFonts.Symbol || baseFont === StandardFonts.ZapfDingbats) return namesOf(baseFont);

  const isStandard = !streamAt(descriptor, 'FontFile2') && STANDARD_NAME.test(baseFont ?? '');
  return baseEncoding(subtype === 'TrueType' && !isStandard ? 'WinAnsiEncoding' : 'StandardEncoding');
}
