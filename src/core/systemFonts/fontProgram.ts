import type { Font, Subset } from 'fontkit';
import { withTables } from '../pdfFonts/sfnt';

/** What a document holds of a face. */
export type FontProgram =
  /** `glyphOfCode` gives the place in `bytes` of each code's glyph. */
  | { kind: 'TrueType'; bytes: Uint8Array; glyphOfCode: number[] }
  /** A code is the place of its glyph. */
  | { kind: 'CFF'; bytes: Uint8Array };

const MOST_GLYPHS = 0xffff;

/**
 * @param glyphIds the face's glyph for each code, 0 first; a glyph may stand several times
 * @param wholeFile the face's file, when no glyph may be left out
 */
export function fontProgram(font: Font, glyphIds: number[], wholeFile: Uint8Array | null): FontProgram {
  if ('CFF ' in font) return { kind: 'CFF', bytes: cffProgram(font, wholeFile ? withAll(font, glyphIds) : glyphIds) };
  if (wholeFile) return { kind: 'TrueType', bytes: wholeFile, glyphOfCode: glyphIds };
  return { kind: 'TrueType', ...trueTypeSubset(font, glyphIds) };
}

export function trueTypeSubset(font: Font, glyphIds: number[]) {
  const subset = font.createSubset();
  const glyphOfCode = glyphIds.map(id => subset.includeGlyph(id));
  // The library neither sorts nor aligns its tables, and marks the file as one for the Macintosh.
  return { bytes: withTables(subset.encode(), {}), glyphOfCode };
}

/** PDF has no table from codes to CFF glyphs, so a whole face too is written anew: first its used glyphs, then the rest. */
function withAll(font: Font, glyphIds: number[]) {
  const used = new Set(glyphIds);
  const others = Array.from({ length: font.numGlyphs }, (_, id) => id).filter(id => !used.has(id));
  return [...glyphIds, ...others].slice(0, MOST_GLYPHS);
}

function cffProgram(font: Font, glyphIds: number[]) {
  // `includeGlyph` takes each glyph only once, hence the library's own list. It can't write glyph 0 alone.
  const subset = font.createSubset() as Subset & { glyphs: number[] };
  subset.glyphs = glyphIds.length > 1 ? glyphIds : [0, 0];
  return subset.encode();
}
