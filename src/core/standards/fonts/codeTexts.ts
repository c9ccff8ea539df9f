/*
 * Turns a font's dictionary into a function from code to text, or to undefined where the font
 * doesn't tell. A ToUnicode map in the font is asked first, code by code; what it doesn't list
 * goes to a second reader chosen by Subtype. For composite fonts that one goes from code to CID to
 * text, for simple ones from code to glyph name to text.
 */
import { bytesAt, dictAt, nameAt, objectAt, streamAt } from '../../pdf/objects';
import type { PDFDict } from '../../pdf/pdflib';
import { readableBytes } from '../../pdf/streams/streamBytes';
import { latin1 } from '../../pdf/strings';
import { cidOf } from '../../pdfFonts/cmap';
import { readCMaps } from '../../pdfFonts/compositeFont';
import { simpleFontGlyphNames } from '../../pdfFonts/encodings';
import { knownGlyphText } from '../../pdfFonts/glyphText';
import { parseCMap } from '../../pdfFonts/parseCMap';
import { standardCMap } from '../../pdfFonts/standardCMaps';
import { symbolTable } from '../../pdfFonts/symbolFonts';
import { isSymbolic } from './shownGlyphs';
import { cidFontOf } from './usedFonts';

/** The text of a font's codes, as far as the font tells it: nothing is guessed. */
export function codeTexts(font: PDFDict): (code: number) => string | undefined {
  const map = readableBytes(streamAt(font, 'ToUnicode'));
  const listed = map && parseCMap(map).toUnicode;
  const own = nameAt(font, 'Subtype') === 'Type0' ? compositeTexts(font) : simpleTexts(font);
  return code => listed?.get(code) ?? own(code);
}

function simpleTexts(font: PDFDict): (code: number) => string | undefined {
  const encoding = objectAt(font, 'Encoding');
  if (nameAt(font, 'Encoding') === 'MacExpertEncoding') return code => String.fromCharCode(code);
  // Here the dictionary alone doesn't say which letter a code means, so only ToUnicode can answer
  // for such a font.
  if (nameAt(font, 'Subtype') === 'TrueType' && (isSymbolic(font) || !encoding)) return () => undefined;
  const names = simpleFontGlyphNames(font);
  const signs = symbolTable(nameAt(font, 'BaseFont') ?? '');
  return code => (names[code] && (knownGlyphText(names[code]) || signs?.get(code))) || undefined;
}

const COLLECTIONS = /^Adobe-(?:GB1|CNS1|Japan1|Korea1)$/;

/** Adobe's collections of Chinese, Japanese and Korean letters tell the text of each number. */
function compositeTexts(font: PDFDict): (code: number) => string | undefined {
  const info = dictAt(cidFontOf(font), 'CIDSystemInfo');
  const collection = ['Registry', 'Ordering'].map(key => latin1(bytesAt(info, key) ?? new Uint8Array())).join('-');
  // Registry "Adobe" and Ordering "Japan1" join to "Adobe-Japan1", whose texts are then in
  // "Adobe-Japan1-UCS2".
  const texts = COLLECTIONS.test(collection) ? standardCMap(`${collection}-UCS2`)?.toUnicode : undefined;
  if (!texts) return () => undefined;
  const cmaps = readCMaps(objectAt(font, 'Encoding'));
  // The first CMap that knows the code wins, even with CID 0. A code that none knows is looked up
  // as CID 0.
  return code => texts.get(cmaps.reduce<number | undefined>((cid, cmap) => cid ?? cidOf(cmap, code), undefined) ?? 0);
}
