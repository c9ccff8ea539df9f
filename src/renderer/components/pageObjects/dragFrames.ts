import { applyLinear, type Point } from '../../../core/geometry/geometry';
import { wholeTurn } from '../../../core/pageObjects/editGeometry';
import type { ObjectEdit } from '../../../core/pageObjects/objectEdit';
import { clamp } from '../../../shared/clamp';
import type { AppWindow } from '../../window/appWindow';
import { type PageFrame, pixelIn } from '../kit/pageLayers/pageFrame';
import { dragPicture } from '../kit/placed/dragPicture';
import type { PlacedPress } from '../kit/placed/placedEvents';
import { type ChosenObjects, changeObjects, moveLimit, moveObjects } from './editPageObjects';
import { holdPicture } from './holdPicture';
import type { PlacedObject } from './placedObject';

/** Shift turns by steps of so many degrees. */
const STEP = 15;
const [LEAST_SCALE, MOST_SCALE] = [0.1, 10];

interface FrameDrag {
  /** For a handle, the one object that has it. */
  dragged: readonly PlacedObject[];
  /** The element that has the page's picture. */
  picture: HTMLElement | null;
  /** Takes what removes the held picture, once that of the page shows the change. */
  settle(remove: () => void): void;
}

interface Gesture {
  /** Moves the held picture. */
  show(held: HTMLElement, by: Point, event: PointerEvent): void;
  /** Answers whether the document has taken the change. */
  finish(by: Point, release: PointerEvent): boolean;
}

/** The frames with what is printed in them follow the pointer; the document learns of it at the end. */
export function dragFrames(app: AppWindow, frame: PageFrame, press: PlacedPress, drag: FrameDrag) {
  const { dragged, picture, settle } = drag;
  const chosen = { pageId: frame.page.id, objects: dragged.map(({ object }) => object) };
  const [first] = dragged;
  if (!first) return;
  const { show, finish } = press.handle ? reshaping(app, frame, press, chosen, first) : moving(app, frame, chosen);
  dragPicture(frame, press, {
    hold: () =>
      holdPicture(
        picture,
        press.layer,
        dragged.map(({ box }) => box),
      ),
    show,
    end(by, release, remove) {
      if (finish(by, release)) settle(remove);
      else remove();
    },
  });
}

function moving(app: AppWindow, { toLayer }: PageFrame, chosen: ChosenObjects): Gesture {
  const limited = moveLimit(app, chosen);
  return {
    show(held, by) {
      const [x, y] = applyLinear(toLayer, limited(by));
      held.style.translate = `${x}px ${y}px`;
    },
    finish: by => moveObjects(app, chosen, by),
  };
}

/** By a handle: all about the middle of the frame. */
function reshaping(
  app: AppWindow,
  frame: PageFrame,
  { handle, press, layer }: PlacedPress,
  chosen: ChosenObjects,
  { edit, box: { left, top, width, height } }: PlacedObject,
): Gesture {
  const { rotation = 0, scale = 1 } = edit;
  const start = pixelIn(frame, layer, press);
  const angleOf = ([x, y]: Point) => (Math.atan2(y - top - height / 2, x - left - width / 2) * 180) / Math.PI;

  function turned(_by: Point, event: PointerEvent): Partial<ObjectEdit> {
    const at = pixelIn(frame, layer, event);
    if (!start || !at) return { rotation };
    const total = rotation + angleOf(at) - angleOf(start);
    return { rotation: wholeTurn(Math.round((event.shiftKey ? Math.round(total / STEP) * STEP : total) * 10) / 10) };
  }
  function resized(by: Point): Partial<ObjectEdit> {
    const factor = Math.max(LEAST_SCALE, (width + applyLinear(frame.toLayer, by)[0]) / width);
    return { scale: clamp(scale * factor, LEAST_SCALE, MOST_SCALE) };
  }
  const change = handle === 'rotate' ? turned : resized;

  return {
    show(held, by, event) {
      const shown = { rotation, scale, ...change(by, event) };
      held.style.rotate = `${shown.rotation - rotation}deg`;
      held.style.scale = `${shown.scale / scale}`;
    },
    finish: (by, release) => changeObjects(app, chosen, () => change(by, release)),
  };
}
