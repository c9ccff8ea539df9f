/*
 * Turns a program into a lookup from glyph number to text, by its Unicode maps if it has maps and
 * by its glyph names if not.
 */
import { glyphText } from '../../../pdfFonts/glyphText';
import type { Program } from '../readProgram';
import { isRealText } from '../unicodeFaults';

const UNICODE_MAPS = ['3,1', '0,0', '0,1', '0,2', '0,3', '0,4'];

/** What a program says of its glyphs' text. */
export function glyphTexts(program: Program | undefined): (glyph: number | undefined) => string | undefined {
  if (!program || program.kind === 'damaged') return () => undefined;
  // The names leave out glyph 0, so glyph 5 has names[4].
  if (!('maps' in program)) return glyph => (glyph && glyphText(program.names[glyph - 1] ?? '')) || undefined;
  const texts = new Map<number, string>();
  for (const { platform, encoding, glyphs } of program.maps) {
    if (!UNICODE_MAPS.includes(`${platform},${encoding}`)) continue;
    for (const [character, glyph] of glyphs) {
      const text = String.fromCharCode(character);
      // The first character with real text wins when several lead to one glyph.
      if (glyph && !texts.has(glyph) && isRealText(text)) texts.set(glyph, text);
    }
  }
  return glyph => texts.get(glyph ?? 0);
}
