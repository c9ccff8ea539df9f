import type { Rect } from '../../geometry/geometry';
import type { PDFPage } from '../../pdf/pdflib';
import { type Ink, inkOfGlyph } from '../glyphs/inkOfGlyph';
import { nearZones } from '../glyphs/nearZones';
import type { PageText, ShownItem } from '../pageText';
import { salvagePageText } from '../readPageText';

/** A letter of which less is covered can be read anyway. */
const COVERED_SHARE = 0.2;
/** How many points are looked at along each side of a letter. */
const STEPS = 10;

/**
 * The letters under the zones: those that are covered by a fifth or more, also invisible ones and the copies that make
 * letters bold. Only a reading without `doubts` has all letters at their places.
 */
export function glyphsUnder({ streams }: PageText, zones: readonly Rect[], least = COVERED_SHARE): Set<ShownItem> {
  const found = new Set<ShownItem>();
  const near = nearZones(zones);
  for (const { opText } of streams.values()) {
    for (const { items, style } of opText.values()) {
      const first = items.find(item => typeof item !== 'number');
      if (!style || !first || !near.line(style, ...first.glyph.origin)) continue;
      for (const item of items) {
        if (typeof item === 'number') continue;
        const { place, width, advance } = item.glyph;
        if (!near.letter(style.fs, place[0], place[1], width, advance)) continue;
        if (coveredShare(inkOfGlyph(item.glyph, style), zones) >= least) found.add(item);
      }
    }
  }
  return found;
}

/** How many letters the page still has under the zones. Any doubt about its text counts as one too. */
export function textUnderZones(page: PDFPage, zones: readonly Rect[]): number {
  const text = salvagePageText(page, undefined, zones);
  return text.doubts.size + glyphsUnder(text, zones).size;
}

/** A page has thousands of letters near its zones, each with a hundred points: for them nothing new is made. */
function coveredShare({ corner, along, up }: Ink, zones: readonly Rect[]): number {
  const left = corner[0] + Math.min(along[0], 0) + Math.min(up[0], 0);
  const bottom = corner[1] + Math.min(along[1], 0) + Math.min(up[1], 0);
  const right = left + Math.abs(along[0]) + Math.abs(up[0]);
  const top = bottom + Math.abs(along[1]) + Math.abs(up[1]);
  const isNear = (zone: Rect) => zone[0] < right && zone[2] > left && zone[1] < top && zone[3] > bottom;
  if (!zones.some(isNear)) return 0;
  const near = zones.filter(isNear);

  let covered = 0;
  for (let step = 0; step < STEPS * STEPS; step++) {
    const x = ((step % STEPS) + 0.5) / STEPS;
    const y = (Math.floor(step / STEPS) + 0.5) / STEPS;
    const pageX = corner[0] + x * along[0] + y * up[0];
    const pageY = corner[1] + x * along[1] + y * up[1];
    for (const zone of near) {
      if (pageX < zone[0] || pageX > zone[2] || pageY < zone[1] || pageY > zone[3]) continue;
      covered++;
      break;
    }
  }
  return covered / STEPS ** 2;
}
