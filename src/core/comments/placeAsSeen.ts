import { isWithin } from '../geometry/boxes';
import { applyMatrix, type Point, type Rect, vectorBetween } from '../geometry/geometry';
import { displaySize, totalRotation } from '../geometry/pageSize';
import { pointFromViewFraction, turnMatrix } from '../geometry/viewGeometry';
import type { TurnedPage } from '../placed/placeOnSheet';
import type { Annotation } from './annotation';
import { scaleAnnotation, translateAnnotation, turnAnnotation } from './shape/changeShape';

/** In points: sizes that differ by less are the same, rounded. */
const SAME_SIDE = 2;
/** Two scans of a sheet are cut a little differently. */
const SAME_SHAPE = 0.02;

type Sides = Pick<TurnedPage['size'], 'width' | 'height'>;

const areAlike = (a: Sides, b: Sides) =>
  Math.abs(a.width - b.width) < SAME_SIDE && Math.abs(a.height - b.height) < SAME_SIDE;

/**
 * Whether two versions of a sheet look the same, but lie in their files in different ways: one upright, the other on its
 * side and turned, or one larger, as a new scan often is. A page that was only turned has its content, and so its
 * comments, at the same coordinates as before.
 */
export const liesOtherwise = (from: TurnedPage, to: TurnedPage) =>
  !areAlike(from.size, to.size) && growthBetween(from, to) !== undefined;

/** Whether one page is the other without its margins: what is left of it stays at its coordinates. */
const isCutFrom = (part: Rect, whole: Rect) =>
  isWithin(part, whole) && part[0] - whole[0] > SAME_SIDE && part[1] - whole[1] > SAME_SIDE;

/** How many times as large one looks; nothing for sheets of different shapes. */
function growthBetween(from: TurnedPage, to: TurnedPage) {
  const [before, after] = [displaySize(from.size, from.rotation), displaySize(to.size, to.rotation)];
  if (areAlike(before, after)) return 1;
  if (isCutFrom(to.size.view, from.size.view) || isCutFrom(from.size.view, to.size.view)) return undefined;
  const [across, down] = [after.width / before.width, after.height / before.height];
  return Math.abs(across / down - 1) < SAME_SHAPE ? (across + down) / 2 : undefined;
}

/** Such as a plan that was drawn smaller since: what lay on one thing there may lie on another here. */
export const isOtherFormat = (from: TurnedPage, to: TurnedPage) =>
  !areAlike(from.size, to.size) && growthBetween(from, to) !== 1;

/** Leads what lies on one page to where it is seen in the same place of the other. */
export function seenPlace(from: TurnedPage, to: TurnedPage) {
  const [before, after] = [totalRotation(from.size, from.rotation), totalRotation(to.size, to.rotation)];
  const turn = (after - before + 360) % 360;
  const growth = growthBetween(from, to) ?? 1;
  const grown = (point: Point): Point => {
    const [x, y] = applyMatrix(turnMatrix(turn), point);
    return [x * growth, y * growth];
  };
  const corner = grown(pointFromViewFraction(0, 0, from.size.view, before));
  const [dx, dy] = vectorBetween(corner, pointFromViewFraction(0, 0, to.size.view, after));
  return {
    /** Of a point there, the one here. */
    lead(point: Point): Point {
      const [x, y] = grown(point);
      return [x + dx, y + dy];
    },
    place: (comment: Annotation): Annotation =>
      translateAnnotation(scaleAnnotation(turnAnnotation(comment, turn), growth), dx, dy),
  };
}
