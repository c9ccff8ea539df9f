import { asDict, asNumber, dictAt, entryAt, objectAt } from '../../pdf/objects';
import { PDFArray, type PDFDict, type PDFObject } from '../../pdf/pdflib';
import type { FontInfo } from '../../pdfFonts/fontInfo';
import { readFont } from '../../pdfFonts/readFont';
import type { GraphicsState } from './walk';

const ALIAS_PREFIX = 'OPdfX';

export type ChosenFont = Pick<GraphicsState, 'font' | 'fontKey'>;

/** The fonts of one reading. Those without a name in `pageResources` get one, which is entered in `aliases`. */
export function createPageFonts(pageResources: PDFDict | undefined, aliases: Map<string, PDFObject>) {
  const fonts = new Map<PDFDict, FontInfo | null>();
  const aliasOf = new Map<PDFDict, string>();
  let aliasCount = 0;

  function fontOf(dict: PDFDict | undefined) {
    if (!dict) return null;
    if (!fonts.has(dict)) {
      try {
        fonts.set(dict, readFont(dict));
      } catch {
        fonts.set(dict, null);
      }
    }
    return fonts.get(dict) ?? null;
  }

  function underAlias(dict: PDFDict, entry: PDFObject): ChosenFont {
    let alias = aliasOf.get(dict);
    while (!alias) {
      // An earlier edit may have left this name in the page's resources, for another font.
      const name = `${ALIAS_PREFIX}${++aliasCount}`;
      if ((objectAt(dictAt(pageResources, 'Font'), name) ?? dict) !== dict) continue;
      alias = name;
      aliasOf.set(dict, alias);
      aliases.set(alias, entry);
    }
    return { font: fontOf(dict), fontKey: alias };
  }

  return {
    /** The font that `Tf` names. */
    named(name: string, resources: PDFDict | undefined, inForm: boolean): ChosenFont {
      const names = dictAt(resources, 'Font');
      const entry = entryAt(names, name);
      const dict = asDict(names?.context.lookup(entry));
      return inForm && dict && entry ? underAlias(dict, entry) : { font: fontOf(dict), fontKey: name };
    },

    /** The font and size that the graphics parameters of `gs` choose, if it does. */
    ofParameters(name: string, resources: PDFDict | undefined): Partial<ChosenFont & { size: number }> {
      const choice = objectAt(dictAt(dictAt(resources, 'ExtGState'), name), 'Font');
      if (!(choice instanceof PDFArray)) return {};
      const dict = asDict(choice.lookup(0));
      return { ...(dict ? underAlias(dict, choice.get(0)) : { font: null }), size: asNumber(choice.lookup(1)) ?? 0 };
    },
  };
}
