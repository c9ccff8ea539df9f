import { boundsOf, intersect, moveAlong, type Rect } from '../document/geometry';
import { glyphsUnder } from '../text/glyphsUnder';
import { inkOfGlyph } from '../text/inkOfGlyph';
import type { PageText } from '../text/pageText';
import { shownItems } from '../text/shownItems';

/** Of their boxes. */
const SEEN_SHARE = 0.25;

const areaOf = (rect: Rect | null) => (rect ? (rect[2] - rect[0]) * (rect[3] - rect[1]) : 0);

/** Where the letters lie that go with a zone though part of them is seen beside it: mostly those of the next line. */
export function strayLetters(text: PageText, zone: Rect): Rect[] {
  const going = glyphsUnder(text, [zone]);
  const boxes = Array.from(shownItems(text), ([item, style]) => {
    if (!going.has(item)) return [];
    const { corner, along, up } = inkOfGlyph(item.glyph, style);
    const end = moveAlong(corner, along, 1);
    return [boundsOf([corner, end, moveAlong(corner, up, 1), moveAlong(end, up, 1)])];
  });
  return boxes.flat().filter(box => areaOf(intersect(box, zone)) < (1 - SEEN_SHARE) * areaOf(box));
}
