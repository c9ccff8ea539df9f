import type { FontUse } from '../inspection/fontUses';
import type { Inspection } from '../inspection/inspection';
import { codesTellText } from './unicodeFaults';
import { fontName, hasProgram, isVisible, usedFonts } from './usedFonts';

const namesOf = (uses: readonly FontUse[]) => [...new Set(uses.map(fontName))].sort((a, b) => a.localeCompare(b));

/** Fonts that draw something without a program in the file. */
export const nonEmbeddedFonts = (seen: Inspection) =>
  namesOf(usedFonts(seen).filter(use => isVisible(use) && !hasProgram(use.font)));

/** Fonts whose text can't be copied for sure. */
export const fontsWithoutUnicode = (seen: Inspection) =>
  namesOf(usedFonts(seen).filter(use => !codesTellText(use, seen, 'A-2u')));
