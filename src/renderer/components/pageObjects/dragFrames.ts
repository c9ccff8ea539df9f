import { applyLinear, type Point } from '../../../core/document/geometry';
import { wholeTurn } from '../../../core/pageObjects/editGeometry';
import type { ObjectEdit } from '../../../core/pageObjects/objectEdit';
import { clamp } from '../../../shared/clamp';
import type { AppWindow } from '../../window/appWindow';
import { followDrag } from '../kit/followDrag';
import { type PageFrame, pixelIn } from '../kit/pageFrame';
import { type ChosenObjects, changeObjects, moveLimit, moveObjects } from './editPageObjects';
import { holdPicture } from './holdPicture';
import type { PlacedObject } from './placedObject';

/** Shift turns by steps of so many degrees. */
const STEP = 15;
const [LEAST_SCALE, MOST_SCALE] = [0.1, 10];

export type DragKind = 'move' | 'rotate' | 'resize';

interface FrameDrag {
  kind: DragKind;
  press: PointerEvent;
  /** What is dragged: for a handle, the one object that has it. */
  dragged: readonly PlacedObject[];
  /** The element that holds the frames. */
  layer: HTMLElement;
  /** The element that has the page's picture. */
  picture: HTMLElement | null;
  /** Takes what removes the held picture, once that of the page shows the change. */
  settle(remove: () => void): void;
  click?(): void;
}

interface Gesture {
  /** Moves the held picture. */
  show(held: HTMLElement, event: PointerEvent): void;
  /** Answers whether the document has taken the change. */
  finish(release: PointerEvent): boolean;
}

/** The frames with what is printed in them follow the pointer as one picture; the document learns of it at the end. */
export function dragFrames(app: AppWindow, frame: PageFrame, drag: FrameDrag) {
  const { press, dragged, layer, picture, settle, click } = drag;
  const chosen = { pageId: frame.page.id, objects: dragged.map(({ object }) => object) };
  const [first] = dragged;
  if (!first) return;
  const { show, finish } =
    drag.kind === 'move' ? moving(app, frame, press, chosen) : reshaping(app, frame, drag, chosen, first);
  let held: HTMLElement | undefined;
  const remove = () => held?.remove();

  followDrag(press, {
    begin() {
      held = holdPicture(
        picture,
        layer,
        dragged.map(({ box }) => box),
      );
      layer.classList.add('dragging');
    },
    move: event => held && show(held, event),
    end(release) {
      layer.classList.remove('dragging');
      if (release && finish(release)) settle(remove);
      else remove();
    },
    click,
  });
}

function moving(app: AppWindow, { toPage, toLayer }: PageFrame, press: PointerEvent, chosen: ChosenObjects): Gesture {
  const limited = moveLimit(app, chosen);
  const moveTo = ({ clientX, clientY }: PointerEvent): Point =>
    applyLinear(toPage, [clientX - press.clientX, clientY - press.clientY]);
  return {
    show(held, event) {
      const [x, y] = applyLinear(toLayer, limited(moveTo(event)));
      held.style.translate = `${x}px ${y}px`;
    },
    finish: release => moveObjects(app, chosen, moveTo(release)),
  };
}

/** By a handle: all about the middle of the frame. */
function reshaping(
  app: AppWindow,
  frame: PageFrame,
  { kind, press, layer }: FrameDrag,
  chosen: ChosenObjects,
  { edit, box: { left, top, width, height } }: PlacedObject,
): Gesture {
  const { rotation = 0, scale = 1 } = edit;
  const start = pixelIn(frame, layer, press);
  const angleOf = ([x, y]: Point) => (Math.atan2(y - top - height / 2, x - left - width / 2) * 180) / Math.PI;

  function turned(event: PointerEvent): Partial<ObjectEdit> {
    const at = pixelIn(frame, layer, event);
    if (!start || !at) return { rotation };
    const total = rotation + angleOf(at) - angleOf(start);
    return { rotation: wholeTurn(Math.round((event.shiftKey ? Math.round(total / STEP) * STEP : total) * 10) / 10) };
  }
  function resized({ clientX }: PointerEvent): Partial<ObjectEdit> {
    const factor = Math.max(LEAST_SCALE, (width + clientX - press.clientX) / width);
    return { scale: clamp(scale * factor, LEAST_SCALE, MOST_SCALE) };
  }
  const change = kind === 'rotate' ? turned : resized;

  return {
    show(held, event) {
      const shown = { rotation, scale, ...change(event) };
      held.style.rotate = `${shown.rotation - rotation}deg`;
      held.style.scale = `${shown.scale / scale}`;
    },
    finish: release => changeObjects(app, chosen, () => change(release)),
  };
}
