// What lies in a drawing goes with the row in which it stands.
import type { MovedRules } from '../../document/pageRef';
import type { Point } from '../../geometry/geometry';
import { moveAt } from '../../pageObjects/moveAt';
import type { PlacedDrawing } from './placedDrawings';

type Moving = Pick<PlacedDrawing, 'by' | 'parts'> & { before?: MovedRules | undefined };

const NOWHERE: Point = [0, 0];

/** How far a place in the file has gone since the editor was opened. */
export function moveInRows(place: Point, { by, parts, before }: Moving): Point {
  const old = before?.parts ?? [];
  const [x, y] = moveAt(place, { by, parts: parts ?? old });
  const [oldX, oldY] = moveAt(place, { by: NOWHERE, parts: old });
  return [x - oldX, y - oldY];
}

/** Each round comes past one more row. */
const ROUNDS = 5;

/** Where in the file that stands which stood here when the editor was opened. */
export function placeInFile([x, y]: Point, { before }: Moving): Point {
  let place: Point = [x, y];
  for (let round = 0; before && round < ROUNDS; round++) {
    const [dx, dy] = moveAt(place, before);
    place = [x - dx, y - dy];
  }
  return place;
}
