/*
 * Fills in the types, names and program subtype that a font's dictionaries lack, then asks
 * isDescribed whether that is enough. If not, a simple font with a program gets a width for each
 * of the 256 codes. The answer tells whether the font is described in the end; entries set on the
 * way stay even when it is false.
 */
import { dictAt, nameAt, numberAt, numbersAt, setEntries, setEntry, streamAt } from '../../../pdf/objects';
import { loadFont } from '../../../pdfFonts/readFont';
import type { FontUse } from '../../inspection/fontUses';
import type { Inspection } from '../../inspection/inspection';
import { isDescribed } from '../descriptionFaults';
import { programOf } from '../readProgram';
import { forgetGlyphs, shownGlyphs } from '../shownGlyphs';
import { cidFontOf, descriptorOf, hasProgram } from '../usedFonts';

const ALL_CODES = Array.from({ length: 256 }, (_, code) => code);

/** Adds what a font's dictionary lacks, as readers take it now. */
export function mendDescription(use: FontUse, seen: Inspection): boolean {
  const { font } = use;
  for (const dict of [font, cidFontOf(font)]) if (dict) setEntry(dict, 'Type', 'Font');
  const cidFont = cidFontOf(font);
  if (cidFont && !nameAt(cidFont, 'BaseFont')) setEntry(cidFont, 'BaseFont', nameAt(font, 'BaseFont'));
  const program = programOf(font, seen);
  const compact = streamAt(descriptorOf(font), 'FontFile3');
  if (compact) {
    const plain = cidFont ? 'CIDFontType0C' : 'Type1C';
    setEntry(compact.dict, 'Subtype', program?.kind === 'OpenType' ? 'OpenType' : plain);
  }
  if (isDescribed(font)) return true;
  // What a reader takes in place of a missing program has widths of its own.
  if (nameAt(font, 'Subtype') === 'Type0' || !hasProgram(font)) return false;

  const widths = numbersAt(font, 'Widths');
  const first = numberAt(font, 'FirstChar') ?? 0;
  const missing = numberAt(dictAt(font, 'FontDescriptor'), 'MissingWidth') ?? 0;
  const glyphs = new Map(shownGlyphs(use, seen).map(({ code, glyph }) => [code, glyph]));
  // Undefined for glyph 0 and for codes that pages don't show, so that the guess of the reader
  // steps in.
  const ownWidth = (code: number) => {
    const glyph = glyphs.get(code);
    return glyph && program && program.kind !== 'damaged' ? program.widthOf(glyph) : undefined;
  };
  // Decoding all codes at once gives a list that is read by code below, which needs one result for
  // each byte.
  const guessed = widths ? [] : loadFont(font).decode(Uint8Array.from(ALL_CODES));
  // Widths that exist are only moved: with FirstChar 32, code 65 takes widths[33], and code 31
  // finds nothing and takes MissingWidth.
  const complete = ALL_CODES.map(code =>
    widths ? (widths[code - first] ?? missing) : (ownWidth(code) ?? guessed[code]?.width ?? missing),
  );
  setEntries(font, { FirstChar: 0, LastChar: 255, Widths: complete });
  forgetGlyphs(font, seen);
  return isDescribed(font);
}
