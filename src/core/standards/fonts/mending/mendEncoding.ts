import type { Standard } from '../../../metadata/standard';
import { numberAt, objectAt, setEntry } from '../../../pdf/objects';
import { baseEncoding, simpleFontGlyphNames } from '../../../pdfFonts/encodings';
import { loadFont } from '../../../pdfFonts/readFont';
import { bigEndian16 } from '../../../pdfFonts/sfnt';
import { toUnicodeCMap } from '../../../pdfFonts/toUnicode';
import type { FontUse } from '../../inspection/fontUses';
import type { Inspection } from '../../inspection/inspection';
import { hasRegularEncoding } from '../encodingFaults';
import { programOf } from '../readProgram';
import { glyphWays, isSymbolic } from '../shownGlyphs';
import { descriptorOf } from '../usedFonts';
import { changeTables, describe } from './changeProgram';

const [SYMBOLIC, NON_SYMBOLIC] = [4, 32];
const ALL_CODES = Array.from({ length: 256 }, (_, code) => code);

/** Makes the encoding of a TrueType font one that every reader takes in the same way, with the glyphs that it shows now. */
export function mendEncoding(use: FontUse, seen: Inspection, standard: Standard): boolean {
  const { font, codes } = use;
  const program = programOf(font, seen);
  if (program?.kind !== 'TrueType' || program.maps.length === 0) return false;
  const { byCode, byName, hasCharacters } = glyphWays(program);
  const names = simpleFontGlyphNames(font);
  const isByName = objectAt(font, 'Encoding') !== undefined && (hasCharacters || !isSymbolic(font));
  const glyphOf = (code: number) =>
    (isByName ? byName(names[code]) || byCode(code) : byCode(code) || byName(names[code])) ?? 0;
  const flags = numberAt(descriptorOf(font), 'Flags') ?? 0;

  const texts = loadFont(font)
    .decode(Uint8Array.from(ALL_CODES))
    .map(({ unicode }) => unicode);

  // The encodings that all know serve best whoever goes on writing with the font.
  const encoding = objectAt(font, 'Encoding');
  for (const candidate of [encoding, 'WinAnsiEncoding', 'MacRomanEncoding']) {
    const named = typeof candidate === 'string' ? baseEncoding(candidate) : names;
    const isSame = (code: number) => glyphOf(code) !== 0 && byName(named[code]) === glyphOf(code);
    if (!candidate || ![...codes.keys()].every(isSame)) continue;
    setEntry(font, 'Encoding', candidate);
    describe(font, seen, { Flags: (flags & ~SYMBOLIC) | NON_SYMBOLIC });
    if (hasRegularEncoding(use, seen, standard)) return true;
  }

  // Any other takes its codes straight to the glyphs.
  changeTables(font, seen, { cmap: codeMap(ALL_CODES.map(glyphOf)) });
  describe(font, seen, { Flags: (flags & ~NON_SYMBOLIC) | SYMBOLIC });
  setEntry(font, 'Encoding', undefined);
  if (!objectAt(font, 'ToUnicode')) {
    setEntry(font, 'ToUnicode', font.context.register(font.context.flateStream(toUnicodeCMap(texts))));
  }
  return hasRegularEncoding(use, seen, standard);
}

/** A character map of one table, for the Macintosh, with a glyph for each code. */
const codeMap = (glyphs: readonly number[]) =>
  bigEndian16([0, 1, 1, 0, 0, 12, 6, 10 + 2 * glyphs.length, 0, 0, glyphs.length, ...glyphs]);
