import type { StandardFamily } from '../pdfFonts/standardFonts';

/** What shows each standard family on the screen, with the same widths. */
export const CSS_FAMILY: Readonly<Record<StandardFamily, string>> = {
  helvetica: 'Helvetica, Arial, sans-serif',
  times: '"Times New Roman", Times, serif',
  courier: '"Courier New", Courier, monospace',
};

/** The `font-family` of a preview. A family that is not installed here falls back to Helvetica, as in the file. */
export function cssFamily(family: string): string {
  // Not `isStandardFamily`: its module loads the PDF object library.
  if (Object.hasOwn(CSS_FAMILY, family)) return CSS_FAMILY[family as StandardFamily];
  return `"${family.replace(/["\\]/g, '')}", ${CSS_FAMILY.helvetica}`;
}
