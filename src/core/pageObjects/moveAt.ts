import type { MovedRules } from '../document/pageRef';
import { isWithin } from '../geometry/boxes';
import { inflate, isInRect, type Point, type Rect } from '../geometry/geometry';

/** In points: so much the ground of a row may lie under the rule above it. */
const UNDER_RULE = 1.5;
/** In points: what is thinner is a rule. */
const THICK = 3;

/** The ground of a row goes with it, and isn't drawn out from the row above. */
const isGroundIn = (shape: Rect, zone: Rect) =>
  Math.min(shape[2] - shape[0], shape[3] - shape[1]) > THICK && isWithin(shape, inflate(zone, UNDER_RULE));

/** By how much a point of moved rules has moved from its place in the file. `shape` is the box to which it belongs. */
export const moveAt = (place: Point, { by, parts = [] }: Pick<MovedRules, 'by' | 'parts'>, shape?: Rect) =>
  parts.reduce<Point>(
    ([x, y], part) =>
      isInRect(place, part.zone) || (shape && isGroundIn(shape, part.zone)) ? [x + part.by[0], y + part.by[1]] : [x, y],
    by,
  );
