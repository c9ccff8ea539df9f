import type { PointerEvent } from 'react';
import { applyMatrix, intersect, normalizeRect, type Point, type Rect } from '../../../core/document/geometry';
import { sizeIn } from '../../pdf/source';
import { snapDisplayPoint } from '../../state/viewAids';
import type { AppWindow } from '../../window/appWindow';
import { followPointer } from './followPointer';
import { type PageFrame, pixelIn } from './pageFrame';

/** A hand trembles in a click. */
const LEAST_DRAG_PX = 3;

interface Tracing {
  /** Null once it is over. */
  draw(rect: Rect | null): void;
  /** At the release; null for a click, of which `at` tells the place. */
  end(rect: Rect | null, at: Point): void;
}

/** Traces a rectangle from a press on a page's layer on, within what is seen of the page. All is in page space. */
export function traceRect(
  app: AppWindow,
  frame: PageFrame,
  layer: HTMLElement | null,
  press: PointerEvent,
  tracing: Tracing,
) {
  const { page, source, scale, toPage } = frame;
  const view = sizeIn(source, page)?.view;
  if (press.button !== 0 || !view) return;
  press.preventDefault();
  press.stopPropagation();
  layer?.closest<HTMLElement>('.viewer')?.focus({ preventScroll: true, focusVisible: false });

  let last: Point = [0, 0];
  // The page may leave the view on the way.
  const pointAt = (place: { clientX: number; clientY: number }) => {
    const pixel = pixelIn(frame, layer, place);
    if (!pixel) return last;
    const { x, y } = snapDisplayPoint(app, ...pixel, scale);
    last = applyMatrix(toPage, [x, y]);
    return last;
  };
  const start = pointAt(press);
  let isDrag = false;
  const tracedTo = (to: Point) => (isDrag ? intersect(normalizeRect(...start, ...to), view) : null);
  followPointer(press, {
    move(to, dx, dy) {
      isDrag ||= Math.hypot(dx, dy) >= LEAST_DRAG_PX;
      tracing.draw(tracedTo(pointAt(to)));
    },
    end(release) {
      tracing.draw(null);
      if (!release) return;
      const at = pointAt(release);
      tracing.end(tracedTo(at), at);
    },
  });
}
