import { applyMatrix, type Point, type Rect, vectorBetween } from '../../../../core/document/geometry';
import { clampRect, moveRect, resizeRect } from '../../../../core/links/linkLayout';
import type { NewLink } from '../../../../core/links/newLink';
import { sizeIn } from '../../../pdf/source';
import type { AppWindow } from '../../../window/appWindow';
import { followPointer } from '../../kit/followPointer';
import { type PageFrame, pixelIn } from '../../kit/pageFrame';
import { placeLinks } from './editLinks';

/** In pixels. Until the pointer has gone further, it is a click. */
const LEAST_DRAG = 3;

interface Drag {
  kind: 'move' | 'resize';
  links: readonly NewLink[];
  /** Their places while the pointer moves; null once it is over. */
  show(rects: ReadonlyMap<string, Rect> | null): void;
}

/** The document changes at the release. The function that it gives ends the drag without a change. */
export function dragLinks(
  app: AppWindow,
  frame: PageFrame,
  layer: Element | null,
  press: PointerEvent,
  { kind, links, show }: Drag,
) {
  const { page, source, rotation, toPage } = frame;
  const view = sizeIn(source, page)?.view ?? [0, 0, 0, 0];
  let last: Point = [0, 0];
  // The page may leave the view on the way.
  function pointAt(event: PointerEvent) {
    const pixel = pixelIn(frame, layer, event);
    if (pixel) last = applyMatrix(toPage, pixel);
    return last;
  }
  const start = pointAt(press);
  function rectsAt(event: PointerEvent) {
    const move = vectorBetween(start, pointAt(event));
    const placed = (rect: Rect) =>
      kind === 'resize' ? resizeRect(rect, move, rotation) : clampRect(moveRect(rect, ...move), view);
    return new Map(links.map(({ id, rect }) => [id, placed(rect)]));
  }
  let isDrag = false;
  return followPointer(press, {
    move(event, dx, dy) {
      isDrag ||= Math.hypot(dx, dy) > LEAST_DRAG;
      if (isDrag) show(rectsAt(event));
    },
    end(release) {
      show(null);
      if (release && isDrag) placeLinks(app, page.id, rectsAt(release));
    },
  });
}
