import type { StandardFamily } from '../../../core/pdfFonts/standardFonts';
import { type EngineFont, fontKey } from '../../../core/systemFonts/screenFont';
import { enginePage } from '../../pdf/engine';
import { cssFontFor } from '../../pdf/pageEditing';
import type { DocumentSource } from '../../pdf/source';

interface LoadedFont extends EngineFont {
  loadedName?: string;
}

/** The `font-family` for letters in a font of the page. */
export type PageFonts = (baseFont: string, like: StandardFamily) => string;

export const WITHOUT_PAGE: PageFonts = cssFontFor;

/**
 * The fonts with which the engine has drawn the document's pages. They are cut down to the letters of those pages: for
 * any other letter, a similar one comes after them.
 */
export async function readPageFonts({ pdf }: DocumentSource, pageIndex: number): Promise<PageFonts> {
  const { commonObjs } = await enginePage(pdf, pageIndex);
  const loaded = new Map<string, string[]>();
  for (const [, font] of commonObjs as unknown as Iterable<[string, LoadedFont | null]>) {
    const { name, loadedName, missingFile } = font ?? {};
    if (!name || !loadedName || missingFile) continue;
    const key = fontKey(name);
    loaded.set(key, [...(loaded.get(key) ?? []), loadedName]);
  }
  return (baseFont, like) => {
    const own = (loaded.get(fontKey(baseFont)) ?? []).map(name => `"${name}"`);
    return [...own, cssFontFor(baseFont, like)].join(', ');
  };
}
