import { type RefObject, useEffect, useEffectEvent } from 'react';
import { annotationBounds } from '../../../../core/comments/shape/bounds';
import type { PageRef } from '../../../../core/document/pageRef';
import { applyMatrix, centerOf, type Point } from '../../../../core/geometry/geometry';
import { besideOthers } from '../../../../core/placed/placeOnSheet';
import { placesBy, toolSettings } from '../../../state/tools';
import { useAppWindow } from '../../../window/hooks';
import { focusedElement } from '../keys/focus';
import { currentPageElement, hasViewerKeys } from '../keys/viewerKeys';
import { type PageFrame, pixelIn } from '../pageLayers/pageFrame';

/**
 * Without a pointer: with a tool in hand that places something, Enter places it in the middle of what is seen of the
 * current page, or of the one whose layer has the focus. `place` gets that point, in page space.
 */
export function usePlaceByKey(frame: PageFrame, layer: RefObject<HTMLElement | null>, place: (at: Point) => void) {
  const app = useAppWindow();
  const takeKey = useEffectEvent((press: KeyboardEvent) => {
    const { key, repeat, ctrlKey, altKey, shiftKey, defaultPrevented } = press;
    const element = layer.current;
    if (key !== 'Enter' || repeat || ctrlKey || altKey || shiftKey || defaultPrevented || !element) return;
    const isHere = focusedElement() === element || (hasViewerKeys(app) && !!currentPageElement(app)?.contains(element));
    const at = isHere && placesBy(app.get(toolSettings).tool) && middleInView(frame, element);
    if (!at) return;
    // Else a text that opens would begin with a new line.
    press.preventDefault();
    place(besideThings(frame.page, at));
  });
  useEffect(() => {
    const listener = (press: KeyboardEvent) => takeKey(press);
    addEventListener('keydown', listener);
    return () => removeEventListener('keydown', listener);
  }, []);
}

/** What was placed there before, and not moved since, stays in sight. */
function besideThings({ annotations, objects, fields }: PageRef, [x, y]: Point): Point {
  const things = [...annotations.map(annotationBounds), ...[...objects, ...fields].map(({ rect }) => rect)];
  // Some lie around their point, others begin there.
  const points = things.flatMap(rect => [centerOf(rect), [rect[0], rect[3]] as const]);
  const [dx, dy] = besideOthers(
    [[x, y, x, y]],
    points.map(([x, y]) => [x, y, x, y]),
  );
  return [x + dx, y + dy];
}

function middleInView(frame: PageFrame, layer: Element): Point | undefined {
  const view = layer.closest('.viewer')?.getBoundingClientRect();
  const page = layer.getBoundingClientRect();
  if (!view) return undefined;
  const middle = (from: number, to: number, first: number, last: number) =>
    (Math.max(from, first) + Math.min(to, last)) / 2;
  const pixel = pixelIn(frame, layer, {
    clientX: middle(page.left, page.right, view.left, view.right),
    clientY: middle(page.top, page.bottom, view.top, view.bottom),
  });
  return pixel && applyMatrix(frame.toPage, pixel);
}
