/*
 * Drags the selected objects, or one corner of a single object, and changes the document once, at
 * the release. Until then a move shows clones of the chosen elements, and a resize hands a changed
 * object to show. Both changes go through editObjects, so a drag is one step of undo.
 */
import type { AddedObject } from '../../../core/addedObjects/addedObject';
import { resizeObject } from '../../../core/addedObjects/changePlace';
import { applyLinear, type Point } from '../../../core/geometry/geometry';
import { moveWithin } from '../../../core/placed/placeOnSheet';
import { sizeIn } from '../../pdf/opening/source';
import { selectedObjects } from '../../state/addedObjects';
import type { AppWindow } from '../../window/appWindow';
import { followDrag } from '../kit/gestures/followDrag';
import type { PageFrame } from '../kit/pageLayers/pageFrame';
import { dragPicture } from '../kit/placed/dragPicture';
import { pageDrag } from '../kit/placed/pageDrag';
import type { PlacedPress } from '../kit/placed/placedEvents';
import { moveSelected, replaceObjects } from './editObjects';

/** All that are selected. */
export function dragObjects(app: AppWindow, frame: PageFrame, press: PlacedPress) {
  const { page, source, toLayer } = frame;
  const view = sizeIn(source, page)?.view;
  // Taken once at the press: the document does not change during the drag, so each step is
  // measured from the same places.
  const rects = app.get(selectedObjects)?.objects.map(({ rect }) => rect) ?? [];
  dragPicture(frame, press, {
    hold() {
      const held = document.createElement('div');
      held.className = 'held-objects';
      held.append(
        ...Array.from(press.layer.querySelectorAll('.added-object.chosen'), element => element.cloneNode(true)),
      );
      press.layer.append(held);
      return held;
    },
    show(held, by) {
      // Kept within the page just as moveSelected does it, so the clones stop where the objects
      // will land. A move has no origin, so the linear part of the matrix is enough to bring it to
      // pixels.
      const [x, y] = applyLinear(toLayer, view ? moveWithin(by, rects, view) : by);
      held.style.translate = `${x}px ${y}px`;
    },
    end(by, _release, remove) {
      remove();
      moveSelected(app, by);
    },
  });
}

/** The one whose corner was pressed. `show` gets it as it would be. */
export function dragCorner(
  app: AppWindow,
  frame: PageFrame,
  { press, layer, id }: PlacedPress,
  show: (resized: AddedObject | null) => void,
) {
  const { page } = frame;
  const object = page.objects.find(object => object.id === id);
  if (!object) return;
  // Starts from the object as it was at the press, so the steps of a drag do not add up. Shift is
  // read from each event and can change on the way.
  const resized = (by: Point, { shiftKey }: PointerEvent) => resizeObject(object, by, shiftKey);
  const drag = pageDrag(frame, layer, press, {
    move: (by, event) => show(resized(by, event)),
    end(by, release) {
      // The preview goes first, in every case. Without a move or a release event the object then
      // stays as it was.
      show(null);
      if (by && release) replaceObjects(app, page.id, [resized(by, release)]);
    },
  });
  followDrag(press, drag);
}
