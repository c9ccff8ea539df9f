import { dot, isInRect, type Rect, vectorBetween } from '../geometry/geometry';
import { visibleBox } from '../pdf/pageBoxes';
import type { PDFPage } from '../pdf/pdflib';
import type { FragmentStyle, PageText, PlacedGlyph, ShownItem } from '../text/pageText';
import { glyphsUnder } from '../text/rewriting/glyphsUnder';
import { shownItems } from '../text/shownItems';
import { cutOffLetters } from './cutOffLetters';

/** How far the letters of one line may stand above each other, in shares of their size. */
const SAME_LINE = 0.5;

/** The letters that go with the zones of a page: those under them, and the rest of the same texts that nobody sees. */
export function redactedLetters(text: PageText, page: Pick<PDFPage, 'node'>, zones: readonly Rect[]): Set<ShownItem> {
  const letters = glyphsUnder(text, zones);
  if (letters.size === 0) return letters;
  const unseen = [...cutOffLetters(text, letters), ...beyondEdge(text, letters, visibleBox(page))];
  for (const letter of unseen) letters.add(letter);
  return letters;
}

/** What goes on from the removed letters beyond the edge of the page. */
function beyondEdge(text: PageText, removed: ReadonlySet<ShownItem>, box: Rect): ShownItem[] {
  const isHidden = ({ place }: PlacedGlyph) => !isInRect(place, box);
  // Few pages hide any letter.
  if (!text.allRuns.some(({ glyphs }) => glyphs.some(isHidden))) return [];
  const letters = Array.from(shownItems(text));
  const found = new Set<ShownItem>();
  for (const inOrder of [letters, letters.toReversed()]) {
    let last: Letter | undefined;
    for (const letter of inOrder) {
      const [item] = letter;
      const goesOn = last && isHidden(item.glyph) && isSameLine(last, letter);
      if (goesOn) found.add(item);
      last = goesOn || removed.has(item) ? letter : undefined;
    }
  }
  return [...found];
}

type Letter = [ShownItem, FragmentStyle];

const isSameLine = ([{ glyph }, { n, fs }]: Letter, [other]: Letter) =>
  Math.abs(dot(vectorBetween(glyph.place, other.glyph.place), n)) < SAME_LINE * fs;
