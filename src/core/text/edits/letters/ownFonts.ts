import type { EncodedText, FontInfo } from '../../../pdfFonts/fontInfo';
import { fontFamilyName } from '../../../pdfFonts/fontNames';
import { isFromRight } from '../../lines/fromRight';
import type { FragmentStyle, PageText } from '../../pageText';
import type { EditStyle } from '../textEdit';

type Face = { name: string; bold: boolean; italic: boolean };

/** The fonts that a page has, for text that it doesn't show yet. */
export interface OwnFonts {
  /** The style in another family, or bold or not, if the page has such a font. */
  variantOf(style: FragmentStyle, edit: EditStyle): FragmentStyle | undefined;
  /** The codes of one character, from the style's own font or from another part of the same one. */
  encode(style: FragmentStyle, character: string): { style: FragmentStyle; encoded: EncodedText } | undefined;
}

export const faceOf = ({ font }: FragmentStyle, edit: EditStyle): Face => ({
  name: edit.fontName ?? fontFamilyName(font.baseFont),
  bold: edit.bold ?? font.bold,
  italic: edit.italic ?? font.italic,
});

/** Among Arabic and Hebrew they are drawn the other way round, under the same name. */
export const BRACKET = /^[()[\]{}<>«»‹›]$/;

export function ownFonts({ runs, used }: PageText): OwnFonts {
  let mirrored: Set<string> | undefined;
  /** The fonts whose brackets may open to either side. */
  const mayMirror = ({ font: { baseFont } }: FragmentStyle) => {
    mirrored ??= new Set(
      runs.flatMap(({ cells, style }) => (cells.some(({ text }) => isFromRight(text)) ? style.font.baseFont : [])),
    );
    return mirrored.has(baseFont);
  };
  /** The first style with each font. */
  const styles = new Map<FontInfo, FragmentStyle>();
  for (const { style } of runs) if (!styles.has(style.font)) styles.set(style.font, style);
  const inFontOf = (style: FragmentStyle, { font, fontKey }: FragmentStyle) => ({ ...style, font, fontKey });

  /** Writers often cut a font into parts, each with the letters of some pages. */
  function partsOf({ font }: FragmentStyle) {
    if (!font.baseFont) return [];
    return [...styles.values()].filter(
      ({ font: other }) =>
        other !== font &&
        (['baseFont', 'bold', 'italic', 'weight', 'vertical'] as const).every(fact => other[fact] === font[fact]),
    );
  }

  return {
    variantOf(style, edit) {
      const { name, bold, italic } = faceOf(style, edit);
      const matches = ({ font }: FragmentStyle) =>
        fontFamilyName(font.baseFont) === name && font.bold === bold && font.italic === italic;
      const found = matches(style) ? style : [...styles.values()].find(matches);
      return found && inFontOf(style, found);
    },

    encode(style, character) {
      if (BRACKET.test(character) && mayMirror(style)) return undefined;
      for (const part of [style, ...partsOf(style)]) {
        const encoded = part.font.encode(character, used.get(part.font));
        if (encoded) return { style: part === style ? style : inFontOf(style, part), encoded };
      }
      return undefined;
    },
  };
}
