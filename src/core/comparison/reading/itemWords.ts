import { isInRect, type Rect } from '../../geometry/geometry';
import { type PageTextItem, prepare, rectsOf } from '../../search/prepare';
import { collectWords, type PageWords } from './pageWords';
import { heightIn } from './readPageWords';
import type { Vocabulary } from './vocabulary';

/** A page as the rendering engine reads it: of a damaged file, our own reader may find another one. */
export interface EngineText {
  items: readonly PageTextItem[];
  box: Rect;
  rotation: number;
}

export function wordsOfItems({ items, box, rotation }: EngineText, vocabulary: Vocabulary): PageWords {
  const words = collectWords(vocabulary, heightIn(box, rotation));
  for (const line of linesIn(items)) {
    words.newLine();
    const text = prepare(line);
    for (const { 0: word, index } of text.display.matchAll(/\S+/g)) {
      const [rect] = rectsOf(text, index, index + word.length);
      if (rect && isInRect([(rect[0] + rect[2]) / 2, (rect[1] + rect[3]) / 2], box)) words.add(word, rect);
    }
  }
  return { ...words.finish(), isPicture: true };
}

function linesIn(items: readonly PageTextItem[]): PageTextItem[][] {
  const lines: PageTextItem[][] = [[]];
  for (const item of items) {
    lines.at(-1)?.push({ ...item, hasEOL: false });
    if (item.hasEOL) lines.push([]);
  }
  return lines;
}
