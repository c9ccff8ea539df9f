import {
  applyMatrix,
  moveRect,
  type Point,
  type Rect,
  transformRect,
  vectorBetween,
} from '../../../../core/document/geometry';
import { clampRect, MIN_SIZE } from '../../../../core/links/linkLayout';
import type { NewLink } from '../../../../core/links/newLink';
import { resizeRect } from '../../../../core/placed/resizeRect';
import { boxOfRect } from '../../../../core/viewer/pageLayout';
import { sizeIn } from '../../../pdf/opening/source';
import type { AppWindow } from '../../../window/appWindow';
import { followPointer } from '../../kit/followPointer';
import { type PageFrame, pixelIn } from '../../kit/pageFrame';
import { placeLinks } from './editLinks';

/** In pixels. Until the pointer has gone further, it is a click. */
const LEAST_DRAG = 3;

interface Drag {
  kind: 'move' | 'resize';
  links: readonly NewLink[];
  onEnd(): void;
}

/** Moves what is drawn of the links, and nothing else: a page may have a thousand of them. */
function moveBoxes({ toLayer }: PageFrame, layer: Element | null, { kind, links }: Drag) {
  const elements = new Map(
    Array.from(layer?.querySelectorAll<HTMLElement>('[data-link]') ?? [], box => [box.dataset.link, box]),
  );
  const boxes = links.flatMap(({ id, rect }) => {
    const element = elements.get(id);
    return element ? { id, style: element.style, from: boxOfRect(transformRect(toLayer, rect)) } : [];
  });
  return {
    to(rects: ReadonlyMap<string, Rect>) {
      for (const { id, style, from } of boxes) {
        const { left, top, width, height } = boxOfRect(transformRect(toLayer, rects.get(id) as Rect));
        style.translate = `${left - from.left}px ${top - from.top}px`;
        if (kind === 'resize') Object.assign(style, { width: `${width}px`, height: `${height}px` });
      }
    },
    back() {
      for (const { style, from } of boxes)
        Object.assign(style, { translate: '', width: `${from.width}px`, height: `${from.height}px` });
    },
  };
}

/** The document changes at the release. The function that it gives ends the drag without a change. */
export function dragLinks(app: AppWindow, frame: PageFrame, layer: Element | null, press: PointerEvent, drag: Drag) {
  const { kind, links, onEnd } = drag;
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
      kind === 'resize' ? resizeRect(rect, move, rotation, MIN_SIZE) : clampRect(moveRect(rect, move), view);
    return new Map(links.map(({ id, rect }) => [id, placed(rect)]));
  }
  const boxes = moveBoxes(frame, layer, drag);
  let isDrag = false;
  return followPointer(press, {
    move(event, dx, dy) {
      isDrag ||= Math.hypot(dx, dy) > LEAST_DRAG;
      if (isDrag) boxes.to(rectsAt(event));
    },
    end(release) {
      if (isDrag) boxes.back();
      onEnd();
      if (release && isDrag) placeLinks(app, page.id, rectsAt(release));
    },
  });
}
