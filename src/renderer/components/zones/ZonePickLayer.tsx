import './ZonePickLayer.css';
import { type PointerEvent, type SyntheticEvent, useRef, useState } from 'react';
import { type Rect, transformRect } from '../../../core/document/geometry';
import { rectAroundCenter, visualSize } from '../../../core/document/viewGeometry';
import { boxOfRect } from '../../../core/viewer/pageLayout';
import type { LayerProps } from '../../layers';
import { zonePick } from '../../state/zonePick';
import { useAppWindow, useSlice } from '../../window/hooks';
import { type PageFrame, usePageFrame } from '../kit/pageFrame';
import { traceRect } from '../kit/traceRect';

/** In points, as seen: a smaller rectangle was meant for a click. */
const LEAST_WIDTH = 50;
const LEAST_HEIGHT = 25;

/** Over everything else on a page while the window waits for a zone. */
export function ZonePickLayer(props: LayerProps) {
  const frame = usePageFrame(props);
  const isPicking = useSlice(zonePick, ({ picking }) => !!picking);
  return frame && isPicking && <PickSurface {...frame} />;
}

const stop = (event: SyntheticEvent) => event.stopPropagation();

function PickSurface(frame: PageFrame) {
  const app = useAppWindow();
  const picking = useSlice(zonePick, zone => zone.picking);
  const surface = useRef<HTMLDivElement>(null);
  const [traced, setTraced] = useState<Rect | null>(null);
  const { page, rotation, toLayer } = frame;

  function pick(event: PointerEvent) {
    stop(event);
    const isAwaited = () => !!picking && app.get(zonePick).picking === picking;
    traceRect(app, frame, surface.current, event, {
      draw: rect => setTraced(isAwaited() ? rect : null),
      end(rect, at) {
        const { width, height } = rect ? visualSize(rect, rotation) : { width: 0, height: 0 };
        const { clickSize } = picking ?? {};
        const placed = clickSize && rectAroundCenter(at, clickSize.width, clickSize.height, rotation);
        const zone = width >= LEAST_WIDTH && height >= LEAST_HEIGHT ? rect : placed;
        if (zone && isAwaited()) picking?.settle({ pageId: page.id, rect: zone });
      },
    });
  }

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions lint/a11y/useKeyWithClickEvents: tracing takes a pointer
    <div
      ref={surface}
      className="zone-pick"
      style={{ cursor: picking?.cursor }}
      title={picking?.tooltip}
      onPointerDown={pick}
      onClick={stop}
      onDoubleClick={stop}
    >
      {traced && <div className="traced-zone" style={boxOfRect(transformRect(toLayer, traced))} />}
    </div>
  );
}
