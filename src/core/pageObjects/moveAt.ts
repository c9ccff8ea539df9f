import type { MovedRules } from '../document/pageRef';
import { isInRect, type Point } from '../geometry/geometry';

/** By how much a point of moved rules has moved from its place in the file. */
export const moveAt = (place: Point, { by, parts = [] }: Pick<MovedRules, 'by' | 'parts'>) =>
  parts.reduce<Point>(([x, y], part) => (isInRect(place, part.zone) ? [x + part.by[0], y + part.by[1]] : [x, y]), by);
