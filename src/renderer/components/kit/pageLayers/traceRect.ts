import { applyMatrix, intersect, normalizeRect, type Point, type Rect } from '../../../../core/geometry/geometry';
import type { Off } from '../../../../shared/signal';
import { sizeIn } from '../../../pdf/opening/source';
import { snapDisplayPoint } from '../../../state/viewer/viewAids';
import type { AppWindow } from '../../../window/appWindow';
import { followPointer } from '../gestures/followPointer';
import { type PageFrame, pointsOn } from './pageFrame';

/** A hand trembles in a click. */
const LEAST_DRAG_PX = 3;

interface Tracing {
  /** The corners are where the pointer is, whatever the grid. */
  isFree?: boolean;
  /** Null once it is over. */
  draw(rect: Rect | null): void;
  /** At the release; null for a click, of which `at` tells the place. */
  end(rect: Rect | null, at: Point): void;
}

type Press = Pick<PointerEvent, 'button' | 'pointerId' | 'clientX' | 'clientY' | 'preventDefault' | 'stopPropagation'>;

type Following = [app: AppWindow, frame: PageFrame, layer: HTMLElement | null, press: Press, tracing: Tracing];

/**
 * Traces a rectangle from a press on a page's layer on, within what is seen of the page. All is in page space. The
 * function that it gives ends that early.
 */
export function traceRect(...following: Following): Off | undefined {
  const [, { page, source }, layer, press] = following;
  if (press.button !== 0 || !sizeIn(source, page)) return undefined;
  press.preventDefault();
  press.stopPropagation();
  layer?.closest<HTMLElement>('.viewer')?.focus({ preventScroll: true, focusVisible: false });
  return followRect(...following);
}

/** Follows a drag that does something else too. */
export function followRect(...[app, frame, layer, press, tracing]: Following): Off | undefined {
  const { page, source, scale, toPage } = frame;
  const view = sizeIn(source, page)?.view;
  if (!view) return undefined;

  const pointAt = pointsOn(frame, layer, pixel => {
    const { x, y } = snapDisplayPoint(app, ...pixel, scale);
    return applyMatrix(toPage, tracing.isFree ? pixel : [x, y]);
  });
  const start = pointAt(press);
  let isDrag = false;
  const tracedTo = (to: Point) => (isDrag ? intersect(normalizeRect(...start, ...to), view) : null);
  return followPointer(press, {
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
