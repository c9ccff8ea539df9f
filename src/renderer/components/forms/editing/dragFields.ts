/*
 * Turns a press on a placed field into a move, or into a resize when a handle was pressed. The
 * starting rectangles and a function that makes a new rectangle from one of them and a shift go to
 * dragBoxes; what it reports at the end goes to placeFields. Nothing starts without a selection, a
 * page size and the right to edit fields.
 */
import { boundsOf, moveRect, type Point, type Rect, rectCorners } from '../../../../core/geometry/geometry';
import { moveWithin } from '../../../../core/placed/placeOnSheet';
import { keepProportions, resizeRect } from '../../../../core/placed/resizeRect';
import { sizeIn } from '../../../pdf/opening/source';
import { mayEditFields } from '../../../state/forms/fieldEditing';
import type { AppWindow } from '../../../window/appWindow';
import type { PageFrame } from '../../kit/pageLayers/pageFrame';
import { dragBoxes } from '../../kit/placed/dragBoxes';
import type { PlacedPress } from '../../kit/placed/placedEvents';
import { LEAST_SIDE, placeFields } from './editFields';
import { selectedFields } from './selectedFields';

/** Along the longer way. */
const straight = ([x, y]: Point): Point => (Math.abs(x) >= Math.abs(y) ? [x, 0] : [0, y]);

/** All that are selected, or the one whose handle was pressed. */
export function dragFields(app: AppWindow, frame: PageFrame, press: PlacedPress) {
  const { page, source, rotation } = frame;
  const selected = selectedFields(app);
  const view = sizeIn(source, page)?.view;
  if (!selected || !view || !mayEditFields(app)) return;
  const fields = press.handle ? selected.fields.filter(({ id }) => id === press.id) : selected.fields;
  const rects = new Map(fields.map(({ id, rect }) => [id, rect]));
  // Their common bounds, not each rectangle, go to moveWithin, so every field gets the same shift
  // and the group keeps its shape.
  const all = boundsOf(fields.flatMap(({ rect }) => rectCorners(rect)));

  const moved = (rect: Rect, by: Point, { shiftKey }: PointerEvent) =>
    moveRect(rect, moveWithin(shiftKey ? straight(by) : by, [all], view));
  const resized = (rect: Rect, by: Point, { shiftKey }: PointerEvent) =>
    resizeRect(rect, shiftKey ? keepProportions(rect, by, rotation, LEAST_SIDE) : by, rotation, LEAST_SIDE);

  dragBoxes(frame, press, {
    rects,
    placed: press.handle ? resized : moved,
    // `fields` replaces those of the selection, so a resize writes only the field whose handle was
    // pressed.
    end: placed => placeFields(app, { ...selected, fields }, id => placed.get(id)),
  });
}
