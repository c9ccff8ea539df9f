import { StandardFontEmbedder, StandardFonts } from '../pdf/pdflib';

/** The families that every PDF reader has, so that they need no embedding. */
export const STANDARD_FAMILIES = ['helvetica', 'times', 'courier'] as const;
export type StandardFamily = (typeof STANDARD_FAMILIES)[number];

/** Any other name, "Helvetica" with a capital too, is that of an installed family. */
export const isStandardFamily = (family: string): family is StandardFamily =>
  (STANDARD_FAMILIES as readonly string[]).includes(family);

/** Without a program of their own, every reader draws and measures these as the standard fonts. */
export const STANDARD_NAME = /^(?:helvetica|arial|times|courier|symbol|zapfdingbats)(?!.*(?:narrow|cond|black|light))/i;

/** Regular, bold, italic, bold italic. */
const MEMBERS = {
  helvetica: [
    StandardFonts.Helvetica,
    StandardFonts.HelveticaBold,
    StandardFonts.HelveticaOblique,
    StandardFonts.HelveticaBoldOblique,
  ],
  times: [
    StandardFonts.TimesRoman,
    StandardFonts.TimesRomanBold,
    StandardFonts.TimesRomanItalic,
    StandardFonts.TimesRomanBoldItalic,
  ],
  courier: [
    StandardFonts.Courier,
    StandardFonts.CourierBold,
    StandardFonts.CourierOblique,
    StandardFonts.CourierBoldOblique,
  ],
} as const;

/** The standard font that stands for a style; Helvetica for every installed family. */
export function standardFont({ family, bold, italic }: { family: string; bold: boolean; italic: boolean }) {
  const [regular, boldOnly, italicOnly, both] = MEMBERS[isStandardFamily(family) ? family : 'helvetica'];
  if (bold) return italic ? both : boldOnly;
  return italic ? italicOnly : regular;
}

const embedders = new Map<StandardFonts, StandardFontEmbedder>();

/** The metrics and the encoding of a standard font, unpacked at first use. */
export function embedderFor(name: StandardFonts): StandardFontEmbedder {
  // The library has two enumerations of the same fourteen names.
  const embedder = embedders.get(name) ?? StandardFontEmbedder.for(name as never);
  embedders.set(name, embedder);
  return embedder;
}

/** Of each font, in thousandths of the size. Asking the library takes many times as long. */
const widths = new Map<StandardFonts, Map<string, number>>();

/**
 * The width in points of a text that the font can write, as it is drawn.
 * The library's `widthOfTextAtSize` is not that: it counts kerning, which it never writes.
 */
export function standardTextWidth(name: StandardFonts, text: string, size: number): number {
  const known = widths.get(name) ?? new Map<string, number>();
  widths.set(name, known);
  let thousandths = 0;
  for (const character of text) {
    let width = known.get(character);
    if (width === undefined) {
      const embedder = embedderFor(name);
      width = embedder.font.getWidthOfGlyph(glyphOf(embedder, character).name) ?? 0;
      known.set(character, width);
    }
    thousandths += width;
  }
  return (thousandths * size) / 1000;
}

const STANDARD_14 = new Map(Object.values(StandardFonts).map(name => [name.toLowerCase(), name]));

/** The font itself if it is a standard one, else the nearest. */
export const nearestStandard = (baseFont: string, family: StandardFamily, bold: boolean, italic: boolean) =>
  STANDARD_14.get(baseFont.toLowerCase()) ?? standardFont({ family, bold, italic });

/** The metrics for a font of a page that brings no widths. */
export const standardMetrics = (...font: Parameters<typeof nearestStandard>) =>
  embedderFor(nearestStandard(...font)).font;

/** The characters of a standard font's encoding by increasing code point; for the text fonts that is WinAnsiEncoding. */
export function standardGlyphs(font: StandardFonts): { character: string; code: number; name: string }[] {
  const embedder = embedderFor(font);
  return embedder.encoding.supportedCodePoints.map(codePoint => glyphOf(embedder, String.fromCharCode(codePoint)));
}

function glyphOf({ encoding }: StandardFontEmbedder, character: string) {
  const { code, name } = encoding.encodeUnicodeCodePoint(character.charCodeAt(0));
  // The library's table gives this capital the name of its small letter.
  return { character, code, name: character === 'Ÿ' ? 'Ydieresis' : name };
}
