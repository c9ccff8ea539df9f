import type { Rect } from '../../geometry/geometry';
import type { PDFPage } from '../../pdf/pdflib';
import { drawingOfLetter, drawnLetter, pictureLetter } from '../glyphs/drawnLetters';
import { type Ink, inkOfBox, inkOfGlyph } from '../glyphs/inkOfGlyph';
import { nearZones } from '../glyphs/nearZones';
import type { FragmentStyle, PageText, ShownItem } from '../pageText';
import { salvagePageText } from '../readPageText';
import { shownItems } from '../shownItems';

/** A letter of which less is covered can be read anyway. */
const COVERED_SHARE = 0.2;
/** How many points are looked at along each side of a letter. */
const STEPS = 10;
/** In points, as large as a letter of usual text: what a zone may leave whole of a word or a signature that is one letter. */
const PIECE = 10;

/**
 * The letters under the zones: those that are covered by a fifth or more, also invisible ones and the copies that make
 * letters bold. Of a letter that is a drawing, a fifth of any piece as large as a usual letter is enough: it may be a word
 * or a number. Only a reading without `doubts` has all letters at their places.
 */
export function glyphsUnder({ streams }: PageText, zones: readonly Rect[]): Set<ShownItem> {
  return lettersIn(streams, zones, (item, style) => {
    if (coveredShare(inkOfGlyph(item.glyph, style), zones) >= COVERED_SHARE) return true;
    const drawing = drawingOfLetter(item.glyph, style);
    return !!drawing && zones.some(zone => coveredPiece(drawing, zone) >= COVERED_SHARE);
  });
}

/** The letters of which nothing is seen outside the zones. */
export const glyphsWithin = ({ streams }: PageText, zones: readonly Rect[]): Set<ShownItem> =>
  lettersIn(streams, zones, ({ glyph }, style) => {
    const picture = pictureLetter(glyph, style);
    return coveredShare(picture ? inkOfBox(picture) : inkOfGlyph(glyph, style), zones) === 1;
  });

function lettersIn(
  streams: PageText['streams'],
  zones: readonly Rect[],
  isMeant: (item: ShownItem, style: FragmentStyle) => boolean,
): Set<ShownItem> {
  const found = new Set<ShownItem>();
  const near = nearZones(zones);
  for (const { opText } of streams.values()) {
    for (const { items, style } of opText.values()) {
      const first = items.find(item => typeof item !== 'number');
      if (!style || !first || !near.line(style, ...first.glyph.origin)) continue;
      for (const item of items) {
        if (typeof item === 'number') continue;
        const { place, width, advance } = item.glyph;
        if (near.letter(style, place[0], place[1], width, advance) && isMeant(item, style)) found.add(item);
      }
    }
  }
  return found;
}

/**
 * How many letters the page still has under the zones. Any doubt about its text counts as one too, and so does a letter
 * that may be drawn anywhere.
 */
export function textUnderZones(page: PDFPage, zones: readonly Rect[]): number {
  const text = salvagePageText(page, undefined, zones);
  const unbound = Array.from(shownItems(text)).filter(([{ glyph }, style]) => drawnLetter(glyph, style) === 'unknown');
  return text.doubts.size + new Set([...glyphsUnder(text, zones), ...unbound.map(([item]) => item)]).size;
}

/** How much a zone covers of the piece of a box that it covers most. */
function coveredPiece(box: Rect, zone: Rect): number {
  const share = (axis: 0 | 1) => {
    const [from, to] = [box[axis], box[axis + 2] as number];
    const covered = Math.min(to, zone[axis + 2] as number) - Math.max(from, zone[axis]);
    return Math.min(1, Math.max(0, covered) / Math.min(PIECE, to - from));
  };
  return share(0) * share(1);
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
