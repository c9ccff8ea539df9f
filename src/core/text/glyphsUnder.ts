import { intersect, mergeLineRects, type Rect } from '../document/geometry';
import type { PDFPage } from '../pdf/pdflib';
import { boundsOfGlyphs } from './boundsOfGlyphs';
import type { FragmentStyle, PageText, ShownItem } from './pageText';
import { readPageText } from './readPageText';

/** A letter is under the zones once so much of its ink is. */
const COVERED = 0.2;

/** The letters that the zones cover, also invisible ones. */
export function glyphsUnder(text: PageText, zones: readonly Rect[]): Set<ShownItem> {
  const found = new Set<ShownItem>();
  for (const [item, style] of shownItems(text)) {
    const box = boundsOfGlyphs([item.glyph], style);
    if (zones.some(zone => covers(zone, box))) found.add(item);
  }
  return found;
}

function* shownItems({ allRuns, streams }: PageText): Iterable<[ShownItem, FragmentStyle]> {
  const styles = new Map(allRuns.map(run => [run.key, run.style]));
  for (const { opText } of streams.values()) {
    for (const { items } of opText.values()) {
      for (const item of items) {
        const style = typeof item === 'number' ? undefined : styles.get(item.run);
        if (style) yield [item as ShownItem, style];
      }
    }
  }
}

const areaOf = ([x1, y1, x2, y2]: Rect) => (x2 - x1) * (y2 - y1);

function covers(zone: Rect, box: Rect) {
  const common = intersect(zone, box);
  return common !== null && areaOf(common) >= COVERED * areaOf(box);
}

/** How many letters are still under the zones; what can't be read with certainty counts too. */
export function textUnderZones(page: PDFPage, zones: readonly Rect[]): number {
  const text = readPageText(page);
  return text.doubts.size + glyphsUnder(text, zones).size;
}

/** The zones that cover the page's own letters which a selection on the screen means. */
export function zonesOnText(text: PageText, quads: readonly Rect[]): Rect[] {
  const boxes: Rect[] = [];
  for (const [item, style] of shownItems(text)) {
    const box = boundsOfGlyphs([item.glyph], style);
    const middle = [(box[0] + box[2]) / 2, (box[1] + box[3]) / 2] as const;
    if (quads.some(([x1, y1, x2, y2]) => middle[0] > x1 && middle[0] < x2 && middle[1] > y1 && middle[1] < y2)) {
      boxes.push(box);
    }
  }
  return mergeLineRects(boxes);
}
