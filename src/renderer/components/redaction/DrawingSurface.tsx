import { type PointerEvent, useRef, useState } from 'react';
import {
  applyMatrix,
  intersect,
  normalizeRect,
  type Point,
  type Rect,
  transformRect,
} from '../../../core/document/geometry';
import { editUi } from '../../state/layerUis';
import { toolSettings } from '../../state/tools';
import { snapDisplayPoint } from '../../state/viewAids';
import { useAppWindow, useSlice } from '../../window/hooks';
import { followPointer } from '../kit/followPointer';
import { type PageFrame, pixelIn } from '../kit/pageFrame';
import { boxPath } from '../kit/svgPaths';

/** A hand trembles in a click. */
const LEAST_DRAG_PX = 3;
/** In points. */
const LEAST_SIDE = 2;

/** Lies over the page while zones are being drawn, and has the pointer alone. */
export function DrawingSurface(frame: PageFrame) {
  const app = useAppWindow();
  const { addRedaction } = useSlice(editUi);
  const surface = useRef<HTMLDivElement>(null);
  const [draft, setDraft] = useState<Rect | null>(null);
  const { page, source, scale, width, height, toLayer, toPage } = frame;
  const view = source.sizes[page.pageIndex]?.view;

  function press(event: PointerEvent) {
    if (event.button !== 0 || !view) return;
    event.preventDefault();
    event.stopPropagation();
    surface.current?.closest<HTMLElement>('.viewer')?.focus({ preventScroll: true, focusVisible: false });
    let last: Point = [0, 0];
    // The page may leave the view on the way.
    const pointAt = (place: { clientX: number; clientY: number }) => {
      const pixel = pixelIn(frame, surface.current, place);
      if (!pixel) return last;
      const { x, y } = snapDisplayPoint(app, ...pixel, scale);
      last = applyMatrix(toPage, [x, y]);
      return last;
    };
    const start = pointAt(event);
    const isInHand = () => app.get(toolSettings).tool === 'redact';
    let isDrag = false;
    const drawnTo = (to: Point) => (isDrag ? intersect(normalizeRect(...start, ...to), view) : null);
    followPointer(event, {
      move(to, dx, dy) {
        isDrag ||= Math.hypot(dx, dy) >= LEAST_DRAG_PX;
        setDraft(isInHand() ? drawnTo(pointAt(to)) : null);
      },
      end(release) {
        setDraft(null);
        const rect = release && isInHand() && drawnTo(pointAt(release));
        if (rect && Math.min(rect[2] - rect[0], rect[3] - rect[1]) > LEAST_SIDE) addRedaction?.(page, rect);
      },
    });
  }

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions lint/a11y/useKeyWithClickEvents: drawing takes a pointer
    <div
      ref={surface}
      className="redaction-surface"
      onPointerDown={press}
      // The page below would be selected.
      onClick={event => event.stopPropagation()}
    >
      {draft && (
        <svg className="redaction-shapes" width={width} height={height} aria-hidden="true">
          <path d={boxPath(transformRect(toLayer, draft))} />
        </svg>
      )}
    </div>
  );
}
