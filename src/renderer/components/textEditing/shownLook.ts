// Letters of a page, as lists and dialogs for fonts show them.

import { fontFamilyName, spacedFontName } from '../../../core/pdfFonts/fontNames';
import type { TextStyle } from '../../../core/textStyle/textStyle';
import { compact } from '../../../shared/compact';
import type { LetterLook } from '../../state/typing/letterLooks';

/** The page's own font may be in no list. */
export function fontOf({ family, fontName, baseFont, like }: LetterLook, installed: readonly string[]) {
  // A family in the look wins, whether it is installed or not.
  if (family) return family;
  const name = spacedFontName(fontFamilyName(fontName ?? baseFont));
  // An empty name counts as standard too, so both cases fall back on the family in like.
  const isStandard = /^(?:helvetica|times|courier)$/i.test(name) || !name;
  // The spelling of the installed list is preferred: "verdana" becomes "Verdana" if that is there.
  // A name without a match is shown as it is.
  return isStandard ? like : (installed.find(other => other.toLowerCase() === name.toLowerCase()) ?? name);
}

export function shownLook(look: LetterLook, installed: readonly string[]): TextStyle {
  const { size, bold = false, italic = false, color = [0, 0, 0] } = look;
  const { underline, underlineStyle, strike, script, outline, outlineColor, charSpacing, hScale } = look;
  // Sizes are rounded to halves: 11.3 gives 22.6, then 23, then 11.5.
  return compact({
    family: fontOf(look, installed),
    size: Math.round(size * 2) / 2,
    bold,
    italic,
    color,
    underline,
    underlineStyle,
    strike,
    script,
    outline,
    outlineColor,
    charSpacing,
    hScale,
  }) as TextStyle;
}
