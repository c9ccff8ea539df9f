import type { AddedObject } from '../../../core/addedObjects/addedObject';
import { resizeObject } from '../../../core/addedObjects/changePlace';
import { applyLinear, type Point } from '../../../core/document/geometry';
import { moveWithin } from '../../../core/placed/placeOnSheet';
import { sizeIn } from '../../pdf/opening/source';
import type { AppWindow } from '../../window/appWindow';
import { followDrag } from '../kit/followDrag';
import type { PageFrame } from '../kit/pageFrame';
import { moveSelected, replaceObjects } from './editObjects';

interface MoveDrag {
  press: PointerEvent;
  /** All that is selected. */
  objects: readonly AddedObject[];
  /** The element that holds the objects of the page. */
  layer: HTMLElement;
  /** Takes what puts the drawn objects back, once the page shows the new places. */
  settle(back: () => void): void;
  click(): void;
}

/** Objects follow the pointer as one picture, which the browser moves without painting the page's objects anew. */
export function dragObjects(app: AppWindow, frame: PageFrame, { press, objects, layer, settle, click }: MoveDrag) {
  const { page, source, toPage, toLayer } = frame;
  const view = sizeIn(source, page)?.view;
  const rects = objects.map(({ rect }) => rect);
  const held = document.createElement('div');
  held.className = 'held-objects';

  const moveOf = (dx: number, dy: number): Point => {
    const move = applyLinear(toPage, [dx, dy]);
    return view ? moveWithin(move, rects, view) : move;
  };
  function back() {
    held.remove();
    layer.classList.remove('dragging');
  }
  followDrag(press, {
    begin() {
      held.append(...Array.from(layer.querySelectorAll('.added-object.chosen'), element => element.cloneNode(true)));
      layer.append(held);
      layer.classList.add('dragging');
    },
    move(_event, dx, dy) {
      const [x, y] = applyLinear(toLayer, moveOf(dx, dy));
      held.style.translate = `${x}px ${y}px`;
    },
    end(release) {
      if (!release) return back();
      settle(back);
      const isMoved = moveSelected(app, moveOf(release.clientX - press.clientX, release.clientY - press.clientY));
      if (!isMoved) back();
    },
    click,
  });
}

/** By its corner. `show` gets it as it would be. */
export function dragCorner(
  app: AppWindow,
  { page, toPage }: PageFrame,
  press: PointerEvent,
  object: AddedObject,
  show: (resized: AddedObject | null) => void,
) {
  const resized = (event: PointerEvent) => {
    const move = applyLinear(toPage, [event.clientX - press.clientX, event.clientY - press.clientY]);
    return resizeObject(object, move, event.shiftKey);
  };
  followDrag(press, {
    move: event => show(resized(event)),
    end(release) {
      show(null);
      if (release) replaceObjects(app, page.id, [resized(release)]);
    },
  });
}
