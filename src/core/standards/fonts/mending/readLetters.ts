import { dictAt, listAt, nameAt, setEntry } from '../../../pdf/objects';
import type { PDFDict } from '../../../pdf/pdflib';
import { baseEncoding, simpleFontGlyphNames } from '../../../pdfFonts/encodings';
import { glyphText } from '../../../pdfFonts/glyphText';
import { loadFont } from '../../../pdfFonts/readFont';
import { type FontUse, VISIBLE } from '../../inspection/fontUses';
import type { Inspection } from '../../inspection/inspection';
import type { TrueTypeProgram } from '../programs/trueTypeProgram';
import { type Program, programOf } from '../readProgram';
import { characterNamed, forgetGlyphs, isSymbolic, shownGlyphs } from '../shownGlyphs';
import { isPublicText, isRealText } from '../unicodeFaults';
import { glyphTexts } from './glyphTexts';

/** What readers make of a code. */
export interface Letter {
  /** In the program, 0 for all that draw nothing. Undefined when nobody sees it, or no program tells. */
  glyph: number | undefined;
  /** Its text, and that of readers which don't know StandardEncoding in a TrueType font. */
  texts: readonly string[];
}

/** The letters that a document shows of a font, by their codes. */
export function readLetters(use: FontUse, seen: Inspection): ReadonlyMap<number, Letter> {
  const { font, codes } = use;
  forgetGlyphs(font, seen);
  const program = programOf(font, seen);
  const sound = program?.kind === 'damaged' ? undefined : program;
  const ofReaders = sound && isSimpleTrueType(font, sound) ? readersGlyphs(font, sound) : undefined;
  const glyphs = new Map(shownGlyphs(use, seen).map(({ code, glyph = 0 }) => [code, ofReaders?.(code) ?? glyph]));
  const readings = [font, ...(ofReaders ? withoutStandardEncoding(font) : [])].map(reading =>
    sound && ofReaders ? trueTypeTexts(reading, sound, ofReaders) : textsOf(reading),
  );
  return new Map(
    Array.from(codes, ([code, how]) => {
      const glyph = how & VISIBLE ? glyphs.get(code) : undefined;
      return [code, { glyph: glyph && sound?.isBlank(glyph) ? 0 : glyph, texts: readings.map(textOf => textOf(code)) }];
    }),
  );
}

/** Where nothing tells the text of a simple TrueType font, readers go by its program, or take the code for it. */
export function trueTypeTexts(font: PDFDict, program: Program, glyphOf: (code: number) => number) {
  const [textOf, textOfGlyph] = [textsOf(font), glyphTexts(program)];
  const [names, usualNames] = [simpleFontGlyphNames(font), baseEncoding()];
  return (code: number) => {
    const [text, glyph] = [textOf(code), glyphOf(code)];
    if (isRealText(text) || names[code] === '.notdef') return text;
    return textOfGlyph(glyph) ?? (glyph ? glyphText(usualNames[code] ?? '') : '');
  };
}

/** The same font as those readers take it, if it has that encoding. */
function withoutStandardEncoding(font: PDFDict): PDFDict[] {
  const encoding = dictAt(font, 'Encoding')?.clone();
  if ((nameAt(font, 'Encoding') ?? nameAt(encoding, 'BaseEncoding')) !== 'StandardEncoding') return [];
  const other = font.clone();
  if (encoding) setEntry(encoding, 'BaseEncoding', 'WinAnsiEncoding');
  setEntry(other, 'Encoding', encoding ?? 'WinAnsiEncoding');
  return [other];
}

function textsOf(font: PDFDict): (code: number) => string {
  try {
    const { decode, codeBytes } = loadFont(font);
    return code => decode(codeBytes([code]))[0]?.unicode ?? '';
  } catch {
    // Its CMap is unknown, which is a finding of its own.
    return () => '';
  }
}

/** Whether all letters of before look and read as they did. One that said nothing, or what only its font knows, may say more. */
export const areKept = (before: ReadonlyMap<number, Letter>, after: ReadonlyMap<number, Letter>) =>
  Array.from(after).every(([code, { glyph, texts }]) => {
    const known = before.get(code);
    const isShown = known?.glyph === undefined || known.glyph === glyph;
    return isShown && (known?.texts ?? []).every((text, reading) => isTold(text, texts[reading] ?? texts[0] ?? ''));
  });

const isTold = (before: string, after: string) =>
  !isRealText(before) || plain(before) === plain(after) || (!isPublicText(before) && isRealText(after));

const plain = (text: string) => text.normalize('NFKC');

const isSimpleTrueType = (font: PDFDict, program: object): program is TrueTypeProgram =>
  nameAt(font, 'Subtype') !== 'Type0' && 'maps' in program && (program as TrueTypeProgram).maps.length > 0;

const NAMED = /^(?:WinAnsi|MacRoman|MacExpert)Encoding$/;
const SYMBOL_CODES = 0xf000;

/**
 * The glyphs of a simple TrueType font as readers find them, which isn't always what standards ask: a font that names
 * its letters goes by characters whenever its program knows them, be it one of signs or not. Names that say nothing, as
 * "g123", leave it to the code.
 */
export function readersGlyphs(font: PDFDict, program: TrueTypeProgram): (code: number) => number {
  const encoding = dictAt(font, 'Encoding');
  const base = nameAt(font, 'Encoding') ?? nameAt(encoding, 'BaseEncoding') ?? '';
  const isNamed = NAMED.test(base) || listAt(encoding, 'Differences') !== undefined;
  const mapOf = (...kinds: string[]) =>
    program.maps.findLast(({ platform, encoding }) => kinds.includes(`${platform},${encoding}`))?.glyphs;
  const [roman, symbols] = [mapOf('1,0'), mapOf('3,0')];
  const characters = isNamed ? mapOf('3,1', '0,0', '0,1', '0,2', '0,3', '0,4') : undefined;
  const codes = (base === 'MacRomanEncoding' ? (roman ?? symbols) : (symbols ?? roman)) ?? program.maps[0]?.glyphs;
  const names = simpleFontGlyphNames(font);
  const romanNames = isNamed && !isSymbolic(font) && roman ? baseEncoding('MacRomanEncoding') : undefined;
  const textOf = characters ? textsOf(font) : () => '';

  function mapped(code: number) {
    const character = characterNamed(names[code] ?? '');
    if (characters) return characters.get(character < 0 ? (textOf(code).codePointAt(0) ?? code) : character);
    if (romanNames && character >= 0) return roman?.get(romanNames.indexOf(names[code]));
    return codes?.get(code) || codes?.get(SYMBOL_CODES + code);
  }
  return code => mapped(code) || program.glyphNamed(names[code] ?? '') || 0;
}
