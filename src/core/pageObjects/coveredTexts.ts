// Words that lie under a black box, or under any other fill or picture: nobody may see them because a text has moved.
import type { Rect } from '../geometry/geometry';
import { isBlank } from '../text/lines/cells';
import type { PageText, TextFragment } from '../text/pageText';
import { type Cover, coversAfter, coversOf, INVISIBLE, isOver, MOST_COVERS } from './covers';

export interface CoveredText {
  /** The key of a fragment with a word of which nothing is seen. */
  run: string;
  /** What lies over it, or over a part of it. */
  cover: Rect;
  /** The page draws that by itself, as one path: `changeRules` can move it. */
  isPath?: true;
}

export function coveredTexts(text: PageText): CoveredText[] {
  const covers = coversOf(text);
  if (covers.length > MOST_COVERS) return [];
  return text.runs.flatMap(run => {
    const later = coversAfter(text, run, covers);
    return later.length
      ? coversOn(run, later).map(({ rect, isPath }) => ({ run: run.key, cover: rect, ...(isPath && { isPath }) }))
      : [];
  });
}

function coversOn({ glyphs, style, boxes }: TextFragment, covers: readonly Cover[]): Cover[] {
  if (style.tr >= INVISIBLE || boxes) return [];
  const hiding = new Set<Cover>();
  let word: (Cover | undefined)[] = [];
  function endWord() {
    if (word.every(Boolean)) for (const cover of word) hiding.add(cover as Cover);
    word = [];
  }
  for (const glyph of glyphs) {
    if (glyph.text && isBlank(glyph.text)) endWord();
    else word.push(covers.find(isOver(glyph, style)));
  }
  endWord();
  return [...hiding];
}
