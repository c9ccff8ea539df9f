import { type Rect, shareInside } from '../geometry/geometry';
import { boundsOfLetter } from '../text/glyphs/drawnLetters';
import type { PageText } from '../text/pageText';
import { glyphsUnder } from '../text/rewriting/glyphsUnder';
import { shownItems } from '../text/shownItems';

/** Of their boxes. */
const SEEN_SHARE = 0.25;

/** Where the letters lie that go with a zone though part of them is seen beside it: mostly those of the next line. */
export function strayLetters(text: PageText, zone: Rect): Rect[] {
  const going = glyphsUnder(text, [zone]);
  const boxes = Array.from(shownItems(text)).flatMap(([item, style]) =>
    going.has(item) ? [boundsOfLetter(item.glyph, style)] : [],
  );
  return boxes.filter(box => shareInside(box, zone) < 1 - SEEN_SHARE);
}
