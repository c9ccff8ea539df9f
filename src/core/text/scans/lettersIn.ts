import { type Rect, unionOf } from '../../geometry/geometry';
import { boundsOfInk, inkOfGlyph } from '../glyphs/inkOfGlyph';
import { buildLines } from '../lines/buildLines';
import { isBlank } from '../lines/cells';
import type { PageText, PlacedGlyph, ShownItem, TextCell } from '../pageText';
import { shownItems } from '../shownItems';
import { type Area, liesIn } from './erasedAreas';

interface PlacedWord {
  glyphs: readonly PlacedGlyph[];
  box: Rect;
}

/** One reading of a page serves all corrections on it. */
const known = new WeakMap<PageText, readonly PlacedWord[]>();

/**
 * The letters of all words that lie in these areas, also unseen ones: recognised text only roughly follows its picture, so
 * a word stays or goes as a whole.
 */
export function lettersIn(text: PageText, areas: readonly Area[]): Set<ShownItem> {
  const words = known.get(text) ?? placeWords(text);
  known.set(text, words);
  const gone = new Set(words.flatMap(({ glyphs, box }) => (liesIn(areas, box) ? glyphs : [])));
  return new Set(Array.from(shownItems(text)).flatMap(([letter]) => (gone.has(letter.glyph) ? letter : [])));
}

function placeWords(text: PageText): PlacedWord[] {
  const copies = new Set(text.allRuns.flatMap(run => run.shadows));
  const originals = text.allRuns.filter(run => !copies.has(run));
  const lines = [...buildLines(originals), ...buildLines([...copies])];
  return lines
    .flatMap(({ cells }) => wordsOf(cells))
    .flatMap(word => {
      const letters = word.flatMap(({ glyph, run: { style } }) =>
        glyph ? [{ glyph, box: boundsOfInk(inkOfGlyph(glyph, { ...style, tr: 0 })) }] : [],
      );
      if (letters.length === 0) return [];
      return { glyphs: letters.map(({ glyph }) => glyph), box: letters.map(({ box }) => box).reduce(unionOf) };
    });
}

/** The words of a text, with each space by itself. */
function wordsOf(cells: readonly TextCell[]): TextCell[][] {
  const words: TextCell[][] = [];
  let isOpen = false;
  for (const cell of cells) {
    const parts = cell.text !== '' && isBlank(cell.text);
    if (isOpen && !parts) words.at(-1)?.push(cell);
    else words.push([cell]);
    isOpen = !parts;
  }
  return words;
}
