import { unionOf } from '../../document/geometry';
import { buildLines } from '../buildLines';
import { isBlank } from '../cells';
import { boundsOfInk, inkOfGlyph } from '../inkOfGlyph';
import type { PageText, PlacedGlyph, ShownItem, TextCell } from '../pageText';
import { shownItems } from '../shownItems';
import { type Area, liesIn } from './erasedAreas';

/**
 * The letters of all words that lie in these areas, also unseen ones: recognised text only roughly follows its picture, so
 * a word stays or goes as a whole.
 */
export function lettersIn(text: PageText, areas: readonly Area[]): Set<ShownItem> {
  const gone = new Set<PlacedGlyph>();
  const copies = new Set(text.allRuns.flatMap(run => run.shadows));
  const originals = text.allRuns.filter(run => !copies.has(run));
  for (const { cells } of [...buildLines(originals), ...buildLines([...copies])]) {
    for (const word of wordsOf(cells)) {
      const boxes = word.flatMap(({ glyph, run: { style } }) =>
        glyph ? [boundsOfInk(inkOfGlyph(glyph, { ...style, tr: 0 }))] : [],
      );
      if (!boxes.length || !liesIn(areas, boxes.reduce(unionOf))) continue;
      for (const { glyph } of word) if (glyph) gone.add(glyph);
    }
  }
  return new Set(Array.from(shownItems(text)).flatMap(([letter]) => (gone.has(letter.glyph) ? letter : [])));
}

/** Each space by itself. */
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
