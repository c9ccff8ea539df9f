import { inflate, isInRect } from '../../../core/geometry/geometry';
import type { BlockSpan, TextLook } from '../../../core/text/lines/flow';
import type { TextBlock } from '../../../core/text/lines/textBlocks';
import { isUnreadableText } from '../../../core/text/unreadableText';
import { cssFontFor } from '../../pdf/editing/pageEditing';
import { enginePage } from '../../pdf/opening/engine';
import type { DocumentSource } from '../../pdf/opening/source';
import { readFragments } from '../../pdf/reading/pageText';
import type { LetterLook } from '../../state/typing/letterLooks';

/** The `font-family` for letters of a paragraph. */
export type PageFonts = (look: Pick<LetterLook, 'baseFont' | 'like' | 'fontKey'>) => string;

export const WITHOUT_PAGE: PageFonts = ({ baseFont, like }) => cssFontFor(baseFont, like);

/** Of the paragraphs that have been open: they are drawn once more until the page shows them. */
const known = new WeakMap<TextBlock, PageFonts>();
export const knownFonts = (block: TextBlock) => known.get(block) ?? WITHOUT_PAGE;

/** More of a text would only be cut elsewhere. */
const ENOUGH = 5;

/** How many letters tell that two texts are the same one. Its ends alone are a date or a word that others have too. */
function likeness(text: string, drawn: string) {
  if (text.includes(drawn)) return drawn.length + 0.5;
  if (drawn.includes(text)) return text.length;
  return drawn.includes(text.slice(0, ENOUGH)) || drawn.includes(text.slice(-ENOUGH)) ? 1 : 0;
}

/** The engine's name for each font of a paragraph, told by what it has drawn there. */
export function facesOf(
  { spans, flowText }: Pick<TextBlock, 'flowText'> & { spans: readonly Omit<BlockSpan, keyof TextLook | 'size'>[] },
  drawn: readonly { str: string; fontName: string }[],
): Map<string, string> {
  const best = new Map<string, number>();
  const faces = new Map<string, string>();
  for (const { start, end, fontKey, joinsLetters } of spans) {
    // The engine would show "tt" for each "t".
    if (joinsLetters) continue;
    const text = flowText.slice(start, end).trim();
    // The letters of a font that doesn't tell them are not where one looks for them.
    if (!text || isUnreadableText(text)) continue;
    for (const { str, fontName } of drawn) {
      const match = likeness(text, str.trim());
      if (match <= (best.get(fontKey) ?? 0)) continue;
      best.set(fontKey, match);
      faces.set(fontKey, fontName);
    }
  }
  return faces;
}

/**
 * The fonts with which the engine has drawn a paragraph, found by its words. They are cut down to the letters of the
 * document: for any other letter, a similar one comes after them.
 */
export async function readPageFonts({ pdf }: DocumentSource, pageIndex: number, block: TextBlock): Promise<PageFonts> {
  const { visible } = await readFragments(await enginePage(pdf, pageIndex));
  const box = inflate(block.bbox, 1);
  const near = visible.filter(({ transform: [, , , , x, y] }) => isInRect([x, y], box));
  const faces = facesOf(block, near);
  const fonts: PageFonts = look => {
    const face = faces.get(look.fontKey);
    return face ? `"${face}", ${WITHOUT_PAGE(look)}` : WITHOUT_PAGE(look);
  };
  known.set(block, fonts);
  return fonts;
}
