import { type PointerEvent, useRef, useState } from 'react';
import { type Rect, transformRect } from '../../../core/geometry/geometry';
import { editUi } from '../../state/editUi';
import { toolSettings } from '../../state/tools';
import { useAppWindow, useSlice } from '../../window/hooks';
import type { PageFrame } from '../kit/pageLayers/pageFrame';
import { boxPath } from '../kit/pageLayers/svgPaths';
import { traceRect } from '../kit/pageLayers/traceRect';

/** In points. */
const LEAST_SIDE = 2;

/** Lies over the page while zones are being drawn, and has the pointer alone. */
export function DrawingSurface(frame: PageFrame) {
  const app = useAppWindow();
  const { addRedaction } = useSlice(editUi);
  const surface = useRef<HTMLDivElement>(null);
  const [draft, setDraft] = useState<Rect | null>(null);
  const { page, width, height, toLayer } = frame;
  const isInHand = () => app.get(toolSettings).tool === 'redact';

  const press = (event: PointerEvent) =>
    traceRect(app, frame, surface.current, event, {
      draw: rect => setDraft(isInHand() ? rect : null),
      end(rect) {
        if (rect && isInHand() && Math.min(rect[2] - rect[0], rect[3] - rect[1]) > LEAST_SIDE)
          addRedaction?.(page, rect);
      },
    });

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
