/*
 * Turns presses on the page into zones while the redaction tool is in hand. A press starts a
 * trace, which shows a draft as it moves and at its end does one of three things: adds the box as
 * a zone, redacts along a flat stroke, or selects what was clicked. The sizes are measured in page
 * space, so the zoom does not change the outcome.
 */
import { type PointerEvent, useRef, useState } from 'react';
import { isInRect, normalizeRect, type Point, type Rect, transformRect } from '../../../core/geometry/geometry';
import { editUi } from '../../state/editUi';
import { toolSettings } from '../../state/tools';
import { useAppWindow, useSlice } from '../../window/hooks';
import { type PageFrame, pointsOn } from '../kit/pageLayers/pageFrame';
import { boxPath } from '../kit/pageLayers/svgPaths';
import { traceRect } from '../kit/pageLayers/traceRect';
import { tellGoingWhole } from './tellGoingWhole';

/** In points. */
const LEAST_SIDE = 2;
const LEAST_STROKE = 6;

const sidesOf = ([left, bottom, right, top]: Rect) => [right - left, top - bottom];

/** Lies over the page while zones are being drawn, and has the pointer alone. */
export function DrawingSurface(frame: PageFrame) {
  const app = useAppWindow();
  const { addRedaction, redactStroke, select } = useSlice(editUi);
  const surface = useRef<HTMLDivElement>(null);
  const [draft, setDraft] = useState<Rect | null>(null);
  const { page, width, height, toLayer } = frame;
  // Read from the state at each call, so that a tool changed in the middle of a drag is noticed;
  // the value of the last drawing would be out of date.
  const isInHand = () => app.get(toolSettings).tool === 'redact';

  /** A key that deletes the zone takes the one clicked, never one selected before. */
  function selectAt(place: Point) {
    // Where zones overlap, the last in the list wins. A click on none gives -1, which clears the
    // selection.
    const redactionIndex = page.redactions.findLastIndex(zone => isInRect(place, zone));
    select(redactionIndex < 0 ? null : { pageId: page.id, redactionIndex });
  }

  function press(event: PointerEvent) {
    // Kept from the press, because the end of the trace tells only where the pointer was let go.
    const start = pointsOn(frame, surface.current)(event);
    traceRect(app, frame, surface.current, event, {
      draw: rect => setDraft(isInHand() ? rect : null),
      end(rect, at) {
        if (!isInHand()) return;
        if (rect && Math.min(...sidesOf(rect)) > LEAST_SIDE) {
          addRedaction?.(page, rect);
          return tellGoingWhole(app, page, rect);
        }
        // A drag from (100, 200) to (140, 201) has sides of 40 and 1: too flat for a zone, long
        // enough for a stroke. One to (103, 201) counts as a click.
        const stroke = normalizeRect(...start, ...at);
        if (Math.max(...sidesOf(stroke)) > LEAST_STROKE) redactStroke?.(page, stroke);
        else selectAt(at);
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
