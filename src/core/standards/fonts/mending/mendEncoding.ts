import type { Standard } from '../../../metadata/standard';
import { numberAt, objectAt, setEntry } from '../../../pdf/objects';
import { bigEndian16 } from '../../../pdfFonts/sfnt';
import { toUnicodeCMap } from '../../../pdfFonts/toUnicode';
import type { FontUse } from '../../inspection/fontUses';
import type { Inspection } from '../../inspection/inspection';
import { hasRegularEncoding } from '../encodingFaults';
import { programOf } from '../readProgram';
import { shownGlyphs } from '../shownGlyphs';
import { descriptorOf } from '../usedFonts';
import { changeTables, describe } from './changeProgram';
import { areKept, readersGlyphs, readLetters, trueTypeTexts } from './readLetters';

const [SYMBOLIC, NON_SYMBOLIC] = [4, 32];
const ALL_CODES = Array.from({ length: 256 }, (_, code) => code);

/** Makes the encoding of a TrueType font one that every reader takes in the same way, with the letters that it shows now. */
export function mendEncoding(use: FontUse, seen: Inspection, standard: Standard): boolean {
  const { font } = use;
  const program = programOf(font, seen);
  if (program?.kind !== 'TrueType' || program.maps.length === 0) return false;
  const letters = readLetters(use, seen);
  const glyphs = ALL_CODES.map(readersGlyphs(font, program));
  const texts = ALL_CODES.map(trueTypeTexts(font, program, code => glyphs[code] ?? 0));
  const flags = numberAt(descriptorOf(font), 'Flags') ?? 0;

  // The encodings that all know serve best whoever goes on writing with the font.
  describe(font, seen, { Flags: (flags & ~SYMBOLIC) | NON_SYMBOLIC });
  for (const candidate of [objectAt(font, 'Encoding'), 'WinAnsiEncoding', 'MacRomanEncoding']) {
    if (!candidate) continue;
    setEntry(font, 'Encoding', candidate);
    const isSame = () => areKept(letters, readLetters(use, seen));
    const isAsAsked = () => shownGlyphs(use, seen).every(({ code, glyph }) => glyph === glyphs[code]);
    if (hasRegularEncoding(use, seen, standard) && isSame() && isAsAsked()) return true;
  }

  // Any other takes its codes straight to the glyphs, and says by itself what they read.
  changeTables(font, seen, { cmap: codeMap(glyphs) });
  describe(font, seen, { Flags: (flags & ~NON_SYMBOLIC) | SYMBOLIC });
  setEntry(font, 'Encoding', undefined);
  setEntry(font, 'ToUnicode', font.context.register(font.context.flateStream(toUnicodeCMap(texts))));
  return hasRegularEncoding(use, seen, standard);
}

/** A character map of one table, for the Macintosh, with a glyph for each code. */
const codeMap = (glyphs: readonly number[]) =>
  bigEndian16([0, 1, 1, 0, 0, 12, 6, 10 + 2 * glyphs.length, 0, 0, glyphs.length, ...glyphs]);
