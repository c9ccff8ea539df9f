// The codes of these fonts mean signs, whatever letters their encoding or their ToUnicode map names.
import { StandardFonts } from '../pdf/pdflib';
import { standardGlyphs } from './standardFonts';

/** Text by code. */
export type SymbolTable = ReadonlyMap<number, string>;

const isPrivate = (character: string) => character >= '\ue000' && character <= '\uf8ff';

/** Reversed, so that of two characters with one code the lower holds. */
const signsOf = (font: StandardFonts) =>
  standardGlyphs(font)
    .filter(glyph => !isPrivate(glyph.character))
    .reverse();

// These two are unpacked at first use, as every other font is.
let symbolText: SymbolTable | undefined;
let dingbatText: ReadonlyMap<string, string> | undefined;

/** The bullets and boxes that word processors take from it. */
const WINGDINGS_TEXT: SymbolTable = new Map([
  [108, '●'],
  [110, '■'],
  [111, '□'],
  [113, '❑'],
  [114, '❒'],
  [117, '◆'],
  [118, '❖'],
  [119, '⬥'],
  [161, '○'],
  [167, '▪'],
  [168, '◻'],
  [216, '➢'],
  [232, '➔'],
  [251, '✗'],
  [252, '✓'],
  [253, '☒'],
  [254, '☑'],
]);

/** ZapfDingbats numbers its glyphs "a1", "a2"…, names that mean something else in every other font. */
export function dingbatTable(): ReadonlyMap<string, string> {
  dingbatText ??= new Map(signsOf(StandardFonts.ZapfDingbats).map(sign => [sign.name, sign.character]));
  return dingbatText;
}

/** By the font's name without its subset prefix. */
export function symbolTable(baseFont: string): SymbolTable | undefined {
  if (/^Symbol(?:MT)?(?:[,-]|$)/i.test(baseFont)) {
    symbolText ??= new Map(signsOf(StandardFonts.Symbol).map(sign => [sign.code, sign.character]));
    return symbolText;
  }
  return /^Wingdings(?![\s-]?[23])/i.test(baseFont) ? WINGDINGS_TEXT : undefined;
}

/** Word processors give a bullet the text U+F000 plus its code, or the code itself: the map gets the signs instead. */
export function fixSymbolText(toUnicode: Map<number, string>, table: SymbolTable) {
  for (const [code, text] of toUnicode) {
    if (text.length !== 1) continue;
    const unit = text.charCodeAt(0);
    const sign = table.get(unit === code && code <= 255 ? code : unit - 0xf000);
    if (sign) toUnicode.set(code, sign);
  }
}
