import { type Point, type Rect, transformRect } from '../../../../core/geometry/geometry';
import { boxOfRect } from '../../../../core/viewer/pageLayout';
import { followDrag } from '../gestures/followDrag';
import type { PageFrame } from '../pageLayers/pageFrame';
import { pageDrag } from './pageDrag';
import type { PlacedPress } from './placedEvents';

type Rects = ReadonlyMap<string, Rect>;

interface BoxDrag {
  /** What is dragged, by its ids. */
  rects: Rects;
  /** Where one of the boxes lies after so much of a drag. */
  placed(rect: Rect, by: Point, event: PointerEvent): Rect;
  /** At the release, unless it was given up. */
  end(placed: Rects): void;
}

/** Drags things whose elements are their boxes. Only these are moved meanwhile: a page may have a thousand. */
export function dragBoxes(frame: PageFrame, { press, layer, click }: PlacedPress, { rects, placed, end }: BoxDrag) {
  const boxOf = (rect: Rect) => boxOfRect(transformRect(frame.toLayer, rect));
  const boxes = Array.from(layer.querySelectorAll<HTMLElement>('[data-key]')).flatMap(({ dataset, style }) => {
    const rect = rects.get(dataset.key ?? '');
    return rect ? { rect, style, from: boxOf(rect) } : [];
  });
  const size = (width: number, height: number) => ({ width: `${width}px`, height: `${height}px` });

  const drag = pageDrag(frame, layer, press, {
    move(by, event) {
      for (const { rect, style, from } of boxes) {
        const { left, top, width, height } = boxOf(placed(rect, by, event));
        Object.assign(style, { translate: `${left - from.left}px ${top - from.top}px`, ...size(width, height) });
      }
    },
    end(by, release) {
      for (const { style, from } of boxes) Object.assign(style, { translate: '', ...size(from.width, from.height) });
      if (by && release) end(new Map(Array.from(rects, ([id, rect]) => [id, placed(rect, by, release)])));
    },
    click,
  });
  followDrag(press, drag);
}
