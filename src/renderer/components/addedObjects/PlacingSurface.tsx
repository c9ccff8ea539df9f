/*
 * Turns a click, a traced rectangle or a key into a new text, signature or clip art on the page.
 * The pointer goes through press and traceRect, the keyboard through usePlaceByKey, and both end
 * in beginText or place. A rectangle gives the object its box, while a click or a key gives just a
 * point. The tool and the typing state are read from the app, since they can change while the
 * pointer is down.
 */
import { type PointerEvent, useRef, useState } from 'react';
import { centerOf, type Point, type Rect, transformRect } from '../../../core/geometry/geometry';
import { pointFromViewFraction } from '../../../core/geometry/viewGeometry';
import { boxOfRect } from '../../../core/viewer/pageLayout';
import { objectsUi } from '../../state/addedObjects';
import { type Tool, toolSettings, toolUsed } from '../../state/tools';
import { useAppWindow } from '../../window/hooks';
import { classes } from '../kit/classes';
import type { PageFrame } from '../kit/pageLayers/pageFrame';
import { traceRect } from '../kit/pageLayers/traceRect';
import { usePlaceByKey } from '../kit/placed/usePlaceByKey';
import { insertImage } from './pictures';
import { placeSignature } from './placeSignature';
import { beginText } from './typing/openText';

/** In points: less is a click. */
const [LEAST_WIDTH, LEAST_HEIGHT] = [8, 4];

type PlacingTool = 'addText' | 'signature' | 'clipArt';

export const isPlacing = (tool: Tool): tool is PlacingTool => ['addText', 'signature', 'clipArt'].includes(tool);

/** Lies over a page while something is to be placed, and has the pointer alone. */
export function PlacingSurface({ frame, tool }: { frame: PageFrame; tool: PlacingTool }) {
  const app = useAppWindow();
  const surface = useRef<HTMLDivElement>(null);
  const [sketch, setSketch] = useState<Rect | null>(null);
  // Asks the app, not the prop: the handlers of a running trace keep the prop of the render in
  // which it began.
  const isInHand = () => app.get(toolSettings).tool === tool;

  function placeClipArt(center: Point, box: Rect | null) {
    const { clipArt } = app.get(objectsUi);
    // The clip art is taken out of the state before it is inserted, so it is placed once. The
    // insertion is not awaited.
    app.set(objectsUi, { clipArt: null });
    toolUsed(app);
    // With a box, its own center counts, not the point where the pointer was released.
    const place = { pageId: frame.page.id, ...(box ? { center: centerOf(box), box } : { center }) };
    if (clipArt) void insertImage(app, clipArt, place);
  }

  function place(at: Point, box: Rect | null) {
    if (tool === 'signature') placeSignature(app, frame, at, box);
    else placeClipArt(at, box);
  }
  usePlaceByKey(frame, surface, at => (tool === 'addText' ? beginText(app, frame, at) : place(at, null)));

  function press(event: PointerEvent) {
    // A press beside a text that is being typed only ends that.
    const isTyping = !!app.get(objectsUi).typed;
    // isTyping is read above, at the press, because the typing may be over by the time end runs.
    traceRect(app, frame, surface.current, event, {
      draw: rect => setSketch(tool !== 'addText' && isInHand() ? rect : null),
      end(rect, at) {
        if (isTyping || !isInHand()) return;
        if (tool === 'addText') {
          // A text takes no size from the rectangle: it begins at the corner where the view
          // fractions are 0 and 0, which depends on the rotation.
          return beginText(app, frame, rect ? pointFromViewFraction(0, 0, rect, frame.rotation) : at);
        }
        // Both sides must exceed their least length. A trace of 30 by 3 points fails on its
        // height, so it counts as a click and the object gets no box.
        const isBox = rect && rect[2] - rect[0] > LEAST_WIDTH && rect[3] - rect[1] > LEAST_HEIGHT;
        place(at, isBox ? rect : null);
      },
    });
  }

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions lint/a11y/useKeyWithClickEvents: placing takes a pointer
    <div
      ref={surface}
      className={classes('placing-surface', tool)}
      onPointerDown={press}
      // The page below would be selected.
      onClick={event => event.stopPropagation()}
    >
      {sketch && <div className="placing-sketch" style={boxOfRect(transformRect(frame.toLayer, sketch))} />}
    </div>
  );
}
