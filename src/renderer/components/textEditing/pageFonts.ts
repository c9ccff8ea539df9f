import { inflate, isInRect } from '../../../core/document/geometry';
import type { TextBlock } from '../../../core/text/textBlocks';
import { isUnreadableText } from '../../../core/text/unreadableText';
import { cssFontFor } from '../../pdf/editing/pageEditing';
import { enginePage } from '../../pdf/opening/engine';
import type { DocumentSource } from '../../pdf/opening/source';
import { readFragments } from '../../pdf/reading/pageText';
import type { LetterLook } from './letterLooks';

/** The `font-family` for letters of a paragraph. */
export type PageFonts = (look: Pick<LetterLook, 'baseFont' | 'like' | 'fontKey'>) => string;

export const WITHOUT_PAGE: PageFonts = ({ baseFont, like }) => cssFontFor(baseFont, like);

/** Of the paragraphs that have been open: they are drawn once more until the page shows them. */
const known = new WeakMap<TextBlock, PageFonts>();
export const knownFonts = (block: TextBlock) => known.get(block) ?? WITHOUT_PAGE;

/** More of a text would only be cut elsewhere. */
const ENOUGH = 5;

/**
 * The fonts with which the engine has drawn a paragraph, found by its words. They are cut down to the letters of the
 * document: for any other letter, a similar one comes after them.
 */
export async function readPageFonts({ pdf }: DocumentSource, pageIndex: number, block: TextBlock): Promise<PageFonts> {
  const { visible } = await readFragments(await enginePage(pdf, pageIndex));
  const box = inflate(block.bbox, 1);
  const near = visible.filter(({ transform: [, , , , x, y] }) => isInRect([x, y], box));
  const faces = new Map<string, string>();
  for (const { start, end, fontKey, joinsLetters } of block.spans) {
    // The engine would show "tt" for each "t".
    if (joinsLetters) continue;
    const text = block.flowText.slice(start, end).trim();
    // The letters of a font that doesn't tell them are not where one looks for them.
    if (faces.has(fontKey) || !text || isUnreadableText(text)) continue;
    const [begin, last] = [text.slice(0, ENOUGH), text.slice(-ENOUGH)];
    const drawn = near.find(({ str }) => str.includes(begin) || str.includes(last) || text.includes(str.trim()));
    if (drawn) faces.set(fontKey, drawn.fontName);
  }
  const fonts: PageFonts = look => {
    const face = faces.get(look.fontKey);
    return face ? `"${face}", ${WITHOUT_PAGE(look)}` : WITHOUT_PAGE(look);
  };
  known.set(block, fonts);
  return fonts;
}
