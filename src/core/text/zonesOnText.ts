import { boundsOf, inflate, isInRect, moveAlong, type Point, type Rect, unionOf } from '../document/geometry';
import { isBlank, SPACE_GAP } from './cells';
import type { FragmentStyle, PageText, ShownItem } from './pageText';
import { shownItems } from './shownItems';

/** How far the screen's letters may lie beside those of the page, in shares of the font size. */
const ASTRAY = 0.6;
/** What a zone covers, in shares of the font size above the baseline: all letters, and nothing of other lines. */
const [BELOW, ABOVE] = [-0.22, 0.8];

/** A letter on a line that is selected, with its ends along that line. */
interface Letter {
  start: number;
  end: number;
  isBlank: boolean;
  box: Rect;
  size: number;
}

/**
 * The zones that lie exactly on the letters which a selection on the screen means. There the letters come from another
 * font, so that their places are only near those of the page; where a selection ends near the end of a word, it means
 * that.
 */
export function zonesOnText(text: PageText, quads: readonly Rect[]): Rect[] {
  const lines = quads.map((quad): Letter[][] => [[], []]);
  for (const [{ glyph }, style] of shownItems(text)) {
    const { u, n, fs } = style;
    const middle = moveAlong(moveAlong(glyph.place, n, 0.25 * fs), u, glyph.width / 2);
    const axis = Math.abs(u[0]) >= Math.abs(u[1]) ? 0 : 1;
    for (const [index, quad] of quads.entries()) {
      const across = 1 - axis;
      if (
        (middle[across] as number) < (quad[across] as number) ||
        (middle[across] as number) > (quad[across + 2] as number)
      )
        continue;
      lines[index]?.[axis]?.push(letterOf(glyph.text, boxOf(glyph.place, glyph.width, style), axis, fs));
    }
  }
  return quads.flatMap((quad, index) =>
    [0, 1].flatMap(axis => {
      const letters = meant(lines[index]?.[axis] ?? [], quad[axis] as number, quad[axis + 2] as number);
      return letters.length ? [letters.map(letter => letter.box).reduce(unionOf)] : [];
    }),
  );
}

function boxOf(place: Point, width: number, { u, n, fs }: FragmentStyle): Rect {
  const end = moveAlong(place, u, width);
  return boundsOf([place, end].flatMap(point => [moveAlong(point, n, BELOW * fs), moveAlong(point, n, ABOVE * fs)]));
}

const letterOf = (text: string, box: Rect, axis: 0 | 1, size: number): Letter => ({
  start: box[axis],
  end: box[axis + 2] as number,
  isBlank: text !== '' && isBlank(text),
  box,
  size,
});

function meant(letters: Letter[], from: number, to: number): Letter[] {
  const words: Letter[][] = [];
  let end = -Infinity;
  for (const letter of letters.filter(({ isBlank }) => !isBlank).sort((a, b) => a.start - b.start)) {
    if (letter.start - end > SPACE_GAP * letter.size) words.push([]);
    words.at(-1)?.push(letter);
    end = Math.max(end, letter.end);
  }
  return words.flatMap(word => meantOfWord(word, from, to));
}

function meantOfWord(word: Letter[], from: number, to: number): Letter[] {
  const start = Math.min(...word.map(letter => letter.start));
  const end = Math.max(...word.map(letter => letter.end));
  const astray = Math.min(ASTRAY * (word[0] as Letter).size, (end - start) / 2);
  // Only its edge is touched.
  if (to < start + astray || from > end - astray) return [];
  const [first, last] = [from < start + astray ? start : from, to > end - astray ? end : to];
  return word.filter(letter => (letter.start + letter.end) / 2 > first && (letter.start + letter.end) / 2 < last);
}
