import { type Point, vectorBetween } from '../../../../core/geometry/geometry';
import type { Drag } from '../gestures/followDrag';
import { type PageFrame, pointsOn } from '../pageLayers/pageFrame';

interface PageDrag extends Pick<Drag, 'begin' | 'click'> {
  /** `by` is in page space and counts from the press, also when the view is scrolled meanwhile. */
  move(by: Point, event: PointerEvent): void;
  /** Without anything for a click, and when the drag was given up. */
  end(by?: Point, release?: PointerEvent): void;
}

/** A drag over a page, for `followDrag`. `layer` covers the page. */
export function pageDrag(
  frame: PageFrame,
  layer: Element | null,
  press: PointerEvent,
  { move, end, ...drag }: PageDrag,
): Drag {
  const pointAt = pointsOn(frame, layer);
  const start = pointAt(press);
  return {
    ...drag,
    move: event => move(vectorBetween(start, pointAt(event)), event),
    end: release => (release ? end(vectorBetween(start, pointAt(release)), release) : end()),
  };
}
