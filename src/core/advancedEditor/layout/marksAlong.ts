// Words that are marked for redaction stay so on the page to which their text goes.
import type { AddedText } from '../../addedObjects/addedObject';
import { layoutTextObject } from '../../addedObjects/textLayout';
import { textWidth } from '../../addedObjects/textRuns';
import { type Rect, transformRect } from '../../geometry/geometry';
import { viewportTransform } from '../../geometry/viewGeometry';
import { lineStartIn } from '../../textStyle/textStyle';
import { type PageGeom, toPageRect } from './boxObjects';
import type { ContinuedText } from './continuation';

/** In points: the edge of a mark may reach into the next line. */
export const LEAST_COVERED = 2;
/** In font sizes: from the baseline of a line up and down, and beside its words. */
const [ABOVE, BELOW, BESIDE] = [0.85, 0.22, 0.05];

/**
 * Where the words stand now that a mark lay on. `area` is where that was seen on the page that they left. Undefined where
 * that can't be told word by word: then all of the text has to be hidden.
 */
export function markedWords(
  { lines }: ContinuedText,
  object: AddedText,
  [left, top, right, bottom]: Rect,
  geom: PageGeom,
): Rect[] | undefined {
  const [frameLeft, frameTop, frameRight] = transformRect(viewportTransform(geom.view, 1, geom.rotation), object.rect);
  const written = layoutTextObject(object.text, object.style, object.spans).lines;
  const marked: Rect[] = [];
  for (const [at, line] of lines.entries()) {
    if (Math.min(bottom, line.bottom) - Math.max(top, line.top) <= LEAST_COVERED) continue;
    const now = written[at];
    const places = now && wordsOf(now.pieces);
    if (!places || places.length !== line.words?.length) return undefined;
    const under = places.filter((_, rank) => {
      const [from, to] = line.words?.[rank] ?? [left, right];
      return from < right && to > left;
    });
    const [first, last] = [under[0], under.at(-1)];
    if (!first || !last) continue;
    const start = frameLeft + lineStartIn(frameRight - frameLeft, now.width, object.style.align);
    const [x, y] = [start + first[0] - BESIDE * now.size, frameTop + now.baseline - ABOVE * now.size];
    const width = last[1] - first[0] + 2 * BESIDE * now.size;
    marked.push(toPageRect(geom, x, y, width, (ABOVE + BELOW) * now.size));
  }
  return marked.length ? marked : undefined;
}

/** From where to where each word of a line reaches. A word may have several looks. */
function wordsOf(pieces: ReturnType<typeof layoutTextObject>['lines'][number]['pieces']) {
  const words: [from: number, to: number][] = [];
  let isInWord = false;
  for (const { text, style, x } of pieces) {
    for (const { 0: part, index } of text.matchAll(/\S+|\s+/g)) {
      const isWord = !!part.trim();
      const end = x + textWidth(text.slice(0, index + part.length), style);
      const last = words.at(-1);
      if (isWord && isInWord && last) last[1] = end;
      else if (isWord) words.push([x + textWidth(text.slice(0, index), style), end]);
      isInWord = isWord;
    }
  }
  return words;
}
