import { familyOf, type Standard } from '../../metadata/standard';
import { type FontUse, VISIBLE } from '../inspection/fontUses';
import type { Inspection } from '../inspection/inspection';
import { programOf, programStream } from './readProgram';
import { shownGlyphs } from './shownGlyphs';
import { hasProgram, isVisible } from './usedFonts';

/** The kinds of program that each key of a descriptor may have. */
const KINDS: Readonly<Record<string, readonly string[]>> = {
  FontFile: ['Type1'],
  FontFile2: ['TrueType'],
  FontFile3: ['Compact', 'OpenType'],
};

/** Whether the program can be read, and is of the kind that the font names. */
export function hasSoundProgram(use: FontUse, seen: Inspection, standard: Standard) {
  const program = programStream(use.font);
  if (!isVisible(use) || !program) return true;
  const kind = programOf(use.font, seen)?.kind ?? 'damaged';
  const isAllowed = kind !== 'OpenType' || familyOf(standard) !== 'A-1';
  return isAllowed && (KINDS[program.key]?.includes(kind) ?? false);
}

/** Whether the program has all letters that pages show. */
export const drawsAll = (use: FontUse, seen: Inspection) =>
  shownGlyphs(use, seen).every(({ glyph, how }) => glyph || !(how & VISIBLE));

/** Whether no text stands for the sign of a missing letter, be it invisible. */
export const showsNoMissingSign = (use: FontUse, seen: Inspection) =>
  !hasProgram(use.font) || shownGlyphs(use, seen).every(({ glyph }) => glyph !== 0);

const TOLERANCE = 1;

/** Whether letters are as wide as the font's dictionary says. */
export function hasRightWidths(use: FontUse, seen: Inspection) {
  const program = programOf(use.font, seen);
  if (!program || program.kind === 'damaged') return true;
  return shownGlyphs(use, seen).every(({ glyph, width, how }) => {
    // Letters that it lacks are a finding of their own.
    const own = glyph && how & VISIBLE ? program.widthOf(glyph) : undefined;
    return own === undefined || width === undefined || Math.abs(own - width) <= TOLERANCE + 1e-6;
  });
}
