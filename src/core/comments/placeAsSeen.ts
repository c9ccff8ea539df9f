import { applyMatrix, vectorBetween } from '../geometry/geometry';
import { displaySize, totalRotation } from '../geometry/pageSize';
import { pointFromViewFraction, turnMatrix } from '../geometry/viewGeometry';
import type { TurnedPage } from '../placed/placeOnSheet';
import type { Annotation } from './annotation';
import { translateAnnotation, turnAnnotation } from './shape/changeShape';

/** In points: sizes that differ by less are the same, rounded. */
const SAME_SIDE = 2;

type Sides = Pick<TurnedPage['size'], 'width' | 'height'>;

const areAlike = (a: Sides, b: Sides) =>
  Math.abs(a.width - b.width) < SAME_SIDE && Math.abs(a.height - b.height) < SAME_SIDE;

/**
 * Whether two versions of a sheet look the same, but lie in their files in different ways: one upright, the other on its
 * side and turned. A page that was only turned has its content, and so its comments, at the same coordinates as before.
 */
export const liesOtherwise = (from: TurnedPage, to: TurnedPage) => !areAlike(from.size, to.size) && lookAlike(from, to);

const lookAlike = (a: TurnedPage, b: TurnedPage) =>
  areAlike(displaySize(a.size, a.rotation), displaySize(b.size, b.rotation));

/** Such as a plan that was drawn smaller since: what lay on one thing there lies on another here. */
export const isOtherFormat = (from: TurnedPage, to: TurnedPage) =>
  !areAlike(from.size, to.size) && !lookAlike(from, to);

/** Leads what lies on one page to where it is seen in the same place of the other. */
export function seenPlace(from: TurnedPage, to: TurnedPage) {
  const [before, after] = [totalRotation(from.size, from.rotation), totalRotation(to.size, to.rotation)];
  const turn = (after - before + 360) % 360;
  const corner = applyMatrix(turnMatrix(turn), pointFromViewFraction(0, 0, from.size.view, before));
  return { turn, move: vectorBetween(corner, pointFromViewFraction(0, 0, to.size.view, after)) };
}

export const placeAsSeen = (comment: Annotation, { turn, move }: ReturnType<typeof seenPlace>): Annotation =>
  translateAnnotation(turnAnnotation(comment, turn), ...move);
