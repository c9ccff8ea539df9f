// Pictures, stamps, comments, links, form fields and zones stand on a text, beside it or between two: they go where that goes.
import { clamp } from '../../../shared/clamp';
import { annotationBounds } from '../../comments/shape/bounds';
import type { PageRef } from '../../document/pageRef';
import {
  centerOf,
  dot,
  inflate,
  isInRect,
  normalizeRect,
  type Point,
  type Rect,
  shareInside,
} from '../../geometry/geometry';
import type { PageGeom } from './boxObjects';
import { heightOf, sharesColumn } from './columns';
import { isContinued, isContinuedRule } from './continuation';
import { middleOf } from './drawnAround';
import { moveInRows, placeInFile } from './movedRows';
import type { PlacedParagraph } from './pageFlow';
import type { PlacedDrawing } from './placedDrawings';
import { type Extents, extentsAt } from './pushes';
import { downAt, sameAngle } from './standing';

/** A text where it stood, and how far it has gone since. */
export interface MovedText extends PlacedParagraph, Extents {
  /** All of it goes to another page. */
  leaves: boolean;
}

/** Where something goes. */
export interface Along {
  by: Point;
  /** To another page. */
  leaves: boolean;
}

export interface Surroundings {
  /** Between head and foot. */
  texts: readonly MovedText[];
  /** Footnotes that have moved: they take along only what lies on them. */
  atFoot: readonly MovedText[];
  /** Those that have moved. */
  drawings: readonly PlacedDrawing[];
  /** Pictures, stamps and the like that were added: what lies on one goes with it. */
  things: readonly Rect[];
  geom: PageGeom;
  /** How far down something may stand. */
  limitOf(item: Extents): number;
  /** From which height on text stands that comes from the page before: what had that place goes down. */
  arrivesAt?: number | undefined;
  /** How high that is. */
  arriving?: number | undefined;
}

/** Where a page has what was added to it, but for marks on words, and texts that have come from another page. */
export const thingsOn = ({ objects, annotations }: Pick<PageRef, 'objects' | 'annotations'>): readonly Rect[] => [
  ...objects.filter(object => !isContinued(object) && !isContinuedRule(object)).map(({ rect }) => rect),
  ...annotations
    .filter(comment => !('quads' in comment || comment.kind === 'note' || comment.kind === 'caret'))
    .map(annotationBounds),
];

/** Of the lower one of the two. */
const ON_LINE = 0.5;
const HALF = 0.5;
/** In points: what is no higher stands in a line. */
const LINE = 24;
/** In points: between a signature and what stands above it. */
const NEAR = 30;

export function isOnLine(a: Extents, b: Extents): boolean {
  const shared = Math.min(a.perp[1], b.perp[1]) - Math.max(a.perp[0], b.perp[0]);
  return shared > ON_LINE * Math.min(a.perp[1] - a.perp[0], b.perp[1] - b.perp[0]);
}

const gapAlong = ({ along: a }: Extents, { along: b }: Extents) => Math.max(0, a[0] - b[1], b[0] - a[1]);
const gapAcross = ({ perp: a }: Extents, { perp: b }: Extents) => Math.max(0, a[0] - b[1], b[0] - a[1]);

/** The text with which something goes that lies on none. */
function neighbourOf(place: Extents, texts: readonly MovedText[], down: Point) {
  const apart = (text: Extents) => Math.abs(middleOf(text) - middleOf(place));
  const [beside] = texts
    .filter(text => isOnLine(text, place))
    .sort((a, b) => gapAlong(a, place) - gapAlong(b, place) || apart(a) - apart(b));
  const inColumn = texts.filter(text => sharesColumn(text, place));
  const column = inColumn.length ? inColumn : texts;
  const nearest = Math.min(...column.map(text => gapAcross(text, place)));
  if (beside && (heightOf(place) < LINE || gapAlong(beside, place) <= nearest)) return { text: beside, by: beside.by };
  // What goes to the next column takes nothing along that stands above it.
  const isStraight = ({ by }: MovedText) => Math.abs(by[0] * down[1] - by[1] * down[0]) < 0.01;
  const [below] = column
    .filter(text => middleOf(text) < middleOf(place) && isStraight(text))
    .sort((a, b) => b.perp[1] - a.perp[1]);
  if (below) return { text: below, by: below.by };
  const [above] = column.toSorted((a, b) => a.perp[0] - b.perp[0]);
  if (!above) return undefined;
  const by: Point = [above.by[0] + down[0] * above.longer, above.by[1] + down[1] * above.longer];
  return { text: above, by };
}

/**
 * Letterheads, what stands in the margins, frames around the text, stamps at the edge: all that lies nearer to the edge of
 * the page than to its text.
 */
export function belongsToPage(
  place: Extents,
  {
    texts,
    geom,
    limitOf,
    arrivesAt = -Infinity,
  }: Pick<Surroundings, 'geom' | 'limitOf' | 'arrivesAt'> & { texts: readonly Extents[] },
) {
  const view = extentsAt(geom.view, geom.rotation);
  const [bottom, top] = [
    Math.min(...texts.map(({ perp }) => perp[0])),
    Math.max(arrivesAt, ...texts.map(({ perp }) => perp[1])),
  ];
  const [left, right] = [
    Math.min(...texts.map(({ along }) => along[0])),
    Math.max(...texts.map(({ along }) => along[1])),
  ];
  const middle = middleOf(place);
  const isAround = ({ along, perp }: Extents) =>
    place.perp[0] < perp[0] && place.perp[1] > perp[1] && place.along[0] < along[0] && place.along[1] > along[1];
  return (
    middle > top ||
    middle < Math.min(bottom, limitOf(place)) ||
    place.perp[0] - view.perp[0] < bottom - place.perp[1] ||
    place.along[0] - view.along[0] < left - place.along[1] ||
    view.along[1] - place.along[1] < place.along[0] - right ||
    texts.filter(isAround).length > HALF * texts.length
  );
}

/** A line or two, such as a name, or what stands above a signature. */
const isShort = ({ block }: MovedText) => block.lines.length < 3;

/** What the text of a page takes along. */
export function companions(around: Surroundings) {
  const { drawings, geom, limitOf, arrivesAt = -Infinity, arriving = 0 } = around;
  const { rotation } = geom;
  const down = downAt(rotation, 1);
  const texts = around.texts.filter(({ block }) => sameAngle(block.angle, rotation));
  const placeOf = (rect: Rect) => extentsAt(normalizeRect(...rect), rotation);
  const isOfPage = (rect: Rect) => {
    const place = placeOf(rect);
    if (texts.length) return belongsToPage(place, { ...around, texts });
    return middleOf(place) > arrivesAt || middleOf(place) < limitOf(place);
  };
  const things = around.things.filter(rect => !isOfPage(rect));

  function goesOn(place: Extents, by: Point, text: MovedText | undefined): boolean {
    const drop = dot(by, down);
    const isOver = drop > 0 && place.perp[0] - drop < limitOf(place) - 0.5;
    return isOver || (!!text?.leaves && (isShort(text) || isOnLine(text, place)));
  }

  function alongText(rect: Rect): Along | undefined {
    const zone = inflate(normalizeRect(...rect), 0.01);
    const [on] = [...around.texts, ...around.atFoot]
      .map(text => ({ text, share: shareInside(zone, text.from) }))
      .filter(({ share }) => share > HALF)
      .sort((a, b) => b.share - a.share);
    if (on) return { by: on.text.by, leaves: on.text.leaves };
    // An empty cell of a table, or a picture of the page.
    const drawing = drawings.find(({ from }) => shareInside(zone, from) > HALF);
    const inFile = drawing && placeInFile(centerOf(zone), drawing);
    const isGone = inFile && (drawing.leaves || (drawing.leavingRows && isInRect(inFile, drawing.leavingRows.rect)));
    if (inFile && !isGone) {
      const by = moveInRows(inFile, drawing);
      return { by, leaves: !!drawing.goesOn };
    }
    if (isOfPage(rect)) return undefined;
    const thing = things.find(other => shareInside(zone, other) > HALF || shareInside(other, zone) > HALF);
    if (thing && String(thing) !== String(rect)) return alongText(thing);
    const place = placeOf(rect);
    const { text, by } = neighbourOf(place, texts, down) ?? { by: downAt(rotation, arriving) };
    return { by, leaves: goesOn(place, by, text) };
  }

  return {
    /** Where something goes that stands in this place. Nothing for what belongs to the page, and stays. */
    alongText,
    /** The same for what can't leave its page. */
    withinPage(rect: Rect): Point | undefined {
      const along = alongText(rect);
      if (!along?.leaves) return along?.by;
      const place = placeOf(rect);
      return downAt(rotation, clamp(place.perp[0] - limitOf(place), 0, Math.max(0, dot(along.by, down))));
    },
    /** Whether a picture of the page that has moved so far has to go on to another one. */
    pictureLeaves: (rect: Rect, by: Point) =>
      goesOn(placeOf(rect), by, texts.length ? neighbourOf(placeOf(rect), texts, down)?.text : undefined),
    /** The short text above, such as « Le Maire, » over a signature: it goes to another page with that. */
    textAbove(rect: Rect): MovedText | undefined {
      const place = placeOf(rect);
      const isAbove = (text: MovedText) => middleOf(text) > middleOf(place) && sharesColumn(text, place);
      const [above] = texts.filter(isAbove).sort((a, b) => a.perp[0] - b.perp[0]);
      return above && isShort(above) && gapAcross(above, place) < NEAR ? above : undefined;
    },
  };
}
