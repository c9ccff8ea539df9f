import {
  applyMatrix,
  boundsOf,
  boundsUnder,
  centerOf,
  type Matrix,
  multiplyMatrices,
  type Rect,
  unionOf,
  vectorBetween,
} from '../geometry/geometry';
import type { ObjectEdit } from './objectEdit';

/** What is less is the error of a sine. */
const NOTHING = 1e-9;

function turn(degrees: number): Matrix {
  const angle = (-degrees * Math.PI) / 180;
  const [cos, sin] = [Math.cos(angle), Math.sin(angle)];
  return [cos, sin, -sin, cos, 0, 0];
}

/** What moves the object in page space, when `bbox` is its box as the page has it. */
export function editTransform(bbox: Rect, { offset, scale = 1, rotation = 0, flipH, flipV }: ObjectEdit): Matrix {
  const [x, y] = centerOf(bbox);
  const steps: Matrix[] = [
    [1, 0, 0, 1, -x, -y],
    [flipH ? -scale : scale, 0, 0, flipV ? -scale : scale, 0, 0],
    turn(rotation),
    [1, 0, 0, 1, x + offset[0], y + offset[1]],
  ];
  const matrix = steps.reduce(multiplyMatrices);
  return matrix.map(entry => (Math.abs(entry) < NOTHING ? 0 : entry)) as unknown as Matrix;
}

/** The object's box before it is moved. A picture in its place may be smaller. */
export const drawnBBox = (bbox: Rect, edit: ObjectEdit | undefined): Rect => edit?.picture?.rect ?? bbox;

/** The object's box once it is edited. */
export const editedBBox = (bbox: Rect, edit: ObjectEdit | undefined): Rect =>
  edit ? boundsUnder(editTransform(bbox, edit), drawnBBox(bbox, edit)) : bbox;

/** Of a rotation in degrees, what lies between 0 and 360. */
export const wholeTurn = (degrees: number) => ((degrees % 360) + 360) % 360;

/** Turns several objects as one piece, clockwise. */
export function rotateGroup(items: readonly { bbox: Rect; edit: ObjectEdit }[], degrees: number): ObjectEdit[] {
  const boxes = items.map(({ bbox, edit }) => editedBBox(bbox, edit));
  const [x, y] = centerOf(boxes.reduce(unionOf, boxes[0] ?? boundsOf([[0, 0]])));
  const around: Matrix = [[1, 0, 0, 1, -x, -y] as Matrix, turn(degrees), [1, 0, 0, 1, x, y] as Matrix].reduce(
    multiplyMatrices,
  );
  const rounded = (length: number) => Math.round(length * 1000) / 1000;
  return items.map(({ edit }, index) => {
    const from = centerOf(boxes[index] as Rect);
    const [dx, dy] = vectorBetween(from, applyMatrix(around, from));
    return {
      ...edit,
      rotation: wholeTurn((edit.rotation ?? 0) + degrees),
      offset: [rounded(edit.offset[0] + dx), rounded(edit.offset[1] + dy)],
      deleted: false,
    };
  });
}
