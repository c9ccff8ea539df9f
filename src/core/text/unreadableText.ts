// Some fonts don't tell what their glyphs mean. Such a block is offered for editing with the words recognised on it.

import type { TextBlock } from './lines/textBlocks';
import type { OcrWord } from './ocrWord';

const isMeaningless = (character: string) =>
  character < ' ' || character === '\ufffd' || (character >= '\ue000' && character <= '\uf8ff');

/** All others. */
const MEANS_NOTHING = /[^\s -\udfff\uf900-\ufffc\ufffe\uffff]/;

/** Whether more than half of what is no white space means nothing. */
export function isUnreadableText(text: string): boolean {
  if (!MEANS_NOTHING.test(text)) return false;
  const characters = Array.from(text.replace(/\s/g, ''));
  return characters.filter(isMeaningless).length > characters.length / 2;
}

/** The block's running text made of the words that lie on its lines; null when there are none, or the block is turned. */
export function recognizedBlockText(block: TextBlock, words: readonly OcrWord[]): string | null {
  if (Math.abs(block.angle) > 1) return null;
  const lineWords = block.lines.map((): OcrWord[] => []);
  for (const word of words) lineWords[lineOf(block, word)]?.push(word);
  if (lineWords.every(found => found.length === 0)) return null;

  const flow = Array.from(block.flowText);
  let end = -1;
  return block.lines
    .map((line, index) => {
      const separator = index === 0 ? '' : flow[end] === ' ' ? ' ' : '\n';
      end += 1 + Array.from(line.text).length;
      const found = lineWords[index]?.sort((a, b) => a.rect[0] - b.rect[0]) ?? [];
      return separator + found.map(word => word.text).join(' ');
    })
    .join('');
}

/** -1 for a word beside the block. */
function lineOf({ bbox, fontSize, lines }: TextBlock, { rect }: OcrWord) {
  const [x, y] = [(rect[0] + rect[2]) / 2, (rect[1] + rect[3]) / 2];
  if (x < bbox[0] - fontSize / 2 || x > bbox[2] + fontSize / 2) return -1;
  const distances = lines.map(line => Math.abs(line.origin[1] + 0.35 * fontSize - y));
  const nearest = distances.reduce((a, b) => Math.min(a, b));
  return nearest < 0.75 * fontSize ? distances.indexOf(nearest) : -1;
}
