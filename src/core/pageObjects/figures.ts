import { compact } from '../../shared/compact';
import type { Rect } from '../geometry/geometry';
import { convertLength } from '../geometry/lengths';
import { drawnBBox, editedBBox } from './editGeometry';
import type { ObjectEdit } from './objectEdit';

/** Where an object is on its page, and how it looks, as one types it: lengths in millimetres. */
export interface Figures {
  /** From the left and upper edge of what is seen of the page, before it is turned. */
  left: number;
  top: number;
  /** Before the object is turned. */
  width: number;
  rotation: number;
  /** In percent. */
  opacity: number;
}

/** Less is an error of the arithmetic. */
const NO_MOVE = 1e-6;
const NO_CHANGE = 1e-4;
const LEAST_SCALE = 0.05;

const toMm = (points: number) => convertLength(points, 'pt', 'mm');
const toPoints = (mm: number) => convertLength(mm, 'mm', 'pt');

/** `view` is what is seen of the page, `bbox` the object's box as the page has it. */
export function figuresOf(view: Rect, bbox: Rect, edit: ObjectEdit): Figures {
  const [x1, , , y2] = editedBBox(bbox, edit);
  const [left, , right] = drawnBBox(bbox, edit);
  const { scale = 1, rotation = 0, opacity = 1 } = edit;
  return {
    left: toMm(x1 - view[0]),
    top: toMm(view[3] - y2),
    width: toMm((right - left) * scale),
    rotation,
    opacity: Math.round(opacity * 100),
  };
}

/** The edit that brings the object there; whatever else was done to it stays. */
export function withFigures(view: Rect, bbox: Rect, edit: ObjectEdit, figures: Figures): ObjectEdit {
  const [left, , right] = drawnBBox(bbox, edit);
  const scale = Math.max(LEAST_SCALE, toPoints(figures.width) / (right - left));
  const changed = compact({
    ...edit,
    scale: Math.abs(scale - 1) < NO_CHANGE ? undefined : scale,
    rotation: figures.rotation % 360 || undefined,
    opacity: figures.opacity >= 100 ? undefined : figures.opacity / 100,
    deleted: false,
  });
  const [x1, , , y2] = editedBBox(bbox, changed);
  const [dx, dy] = [view[0] + toPoints(figures.left) - x1, view[3] - toPoints(figures.top) - y2];
  const moved = (offset: number, by: number) => (Math.abs(by) < NO_MOVE ? offset : offset + by);
  return { ...changed, offset: [moved(edit.offset[0], dx), moved(edit.offset[1], dy)] };
}
