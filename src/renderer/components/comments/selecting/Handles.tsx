/*
 * Draws the grips of the selected comment and reshapes it as they are dragged. `handlesOf`
 * describes the grips in page coordinates, each with a `drag` function that returns a changed
 * comment; the component places them on the layer. During a drag the result is shown as a draft,
 * and the document is changed once, on release. Each handle can thus be drawn away from the point
 * that it really moves, and `grab` makes up for that distance.
 */
import { type CSSProperties, useRef } from 'react';
import type { Annotation } from '../../../../core/comments/annotation';
import { geometryBounds, vertices } from '../../../../core/comments/shape/bounds';
import { editableStyle, moveVertex, resizeAnnotation } from '../../../../core/comments/shape/changeShape';
import { dragFrame } from '../../../../core/comments/shape/dragFrame';
import { changedKeys } from '../../../../core/comments/takenComment';
import { applyLinear, applyMatrix, type Point, type Rect, vectorBetween } from '../../../../core/geometry/geometry';
import { t } from '../../../i18n';
import { clearDrafts, showDrafts } from '../../../state/comments/commentDrafts';
import { changeComment, commentRefusal } from '../../../state/comments/comments';
import { toolSettings } from '../../../state/tools';
import { snapDisplayPoint } from '../../../state/viewer/viewAids';
import { useAppWindow, useSlice } from '../../../window/hooks';
import { classes } from '../../kit/classes';
import { type PageFrame, pixelIn, pointsOn } from '../../kit/pageLayers/pageFrame';
import { Grip } from '../Grip';
import { followDrag } from './followDrag';
import { openComment } from './openComment';
import { pointing } from './pointing';
import { useSelectedOn } from './shownForm';

/** Places on the frame of a shape, as `dragFrame` takes them. */
const RESIZE_HANDLES: readonly Point[] = [
  [0, 0],
  [0.5, 0],
  [1, 0],
  [1, 0.5],
  [1, 1],
  [0.5, 1],
  [0, 1],
  [0, 0.5],
];

/** In pixels: closer together, they would cover a small comment, and each other. */
const LEAST_FRAME = 24;

/**
 * Takes fractions of the frame: [0.5, 1] in [10, 20, 30, 60] gives [20, 60].
 */
const between = ([x1, y1, x2, y2]: Rect, [fx, fy]: Point): Point => [x1 + fx * (x2 - x1), y1 + fy * (y2 - y1)];

/**
 * Widens a side that is too short equally at both ends. With `least` 24, [10, 10, 20, 50] becomes
 * [3, 10, 27, 50]: the width grows from 10 to 24, and the height of 40 stays.
 */
function withRoom([x1, y1, x2, y2]: Rect, least: number): Rect {
  const [dx, dy] = [Math.max(least - (x2 - x1), 0) / 2, Math.max(least - (y2 - y1), 0) / 2];
  return [x1 - dx, y1 - dy, x2 + dx, y2 + dy];
}

/** Along the way in which a handle lies from the middle of its shape, on the screen. */
function resizeCursor(frame: PageFrame, [fx, fy]: Point) {
  // The direction goes through the page's own turning, so a sheet turned by a quarter swaps the
  // cursors. Rounding removes the tiny remainders of that, which would otherwise make a straight
  // direction look slanted. On the screen y grows downwards, so equal signs mean the diagonal from
  // top left to bottom right.
  const [dx, dy] = applyLinear(frame.toLayer, [fx - 0.5, fy - 0.5]).map(part => Math.sign(Math.round(part * 1000)));
  if (!dx) return 'ns-resize';
  if (!dy) return 'ew-resize';
  return dx === dy ? 'nwse-resize' : 'nesw-resize';
}

interface Handle {
  key: string;
  title: string;
  /**
   * The point that is really moved, in page coordinates.
   */
  at: Point;
  /** Where it is drawn, if not there. */
  shownAt?: Point;
  /** The comment with this handle elsewhere. */
  drag(comment: Annotation, to: Point, keepsRatio: boolean): Annotation;
  cursor: string;
  isVertex?: boolean;
}

function handlesOf(frame: PageFrame, comment: Annotation): Handle[] {
  const bounds = geometryBounds(comment);
  // Divided by the scale, because the bounds are in page units: at scale 2 the frame needs 12 of
  // them to fill 24 pixels.
  const placed = withRoom(bounds, LEAST_FRAME / frame.scale);
  // A shape less than 1 wide loses the two handles at half its width, and one less than 1 high
  // those at half its height. The four corners stay.
  const isFlat = ([fx, fy]: Point) =>
    (fx === 0.5 && bounds[2] - bounds[0] < 1) || (fy === 0.5 && bounds[3] - bounds[1] < 1);
  const sides = RESIZE_HANDLES.filter(place => !isFlat(place)).map(place => ({
    key: String(place),
    title: t('Faire glisser pour redimensionner (Maj : mêmes proportions)'),
    at: between(bounds, place),
    shownAt: between(placed, place),
    cursor: resizeCursor(frame, place),
    drag(comment: Annotation, to: Point, keepsRatio: boolean) {
      // Measured on the comment passed in, not taken from `bounds` above, since on release that
      // may be a newer one.
      const from = geometryBounds(comment);
      return resizeAnnotation(comment, from, dragFrame(from, place, to, keepsRatio));
    },
  }));
  const corners = vertices(comment).map((at, index) => ({
    key: `corner ${index}`,
    title: comment.kind === 'callout' ? t('Faire glisser la pointe de la flèche') : t('Faire glisser ce point'),
    at,
    cursor: 'crosshair',
    isVertex: true,
    drag: (comment: Annotation, to: Point) => moveVertex(comment, index, to),
  }));
  // Points of the shape come last and are therefore drawn over the frame handles where both meet.
  return [...(editableStyle(comment).resizable ? sides : []), ...corners];
}

/** What changes the shape of the selected comment. */
export function Handles(frame: PageFrame) {
  const app = useAppWindow();
  const layer = useRef<HTMLDivElement>(null);
  const comment = useSelectedOn(frame);
  const isMoved = useSlice(pointing, ({ dragged }) => dragged === 'comment');
  const isActive = useSlice(toolSettings, ({ tool }) => tool === 'select');
  const isRefused = !!useSlice(commentRefusal);
  // While the comment itself is being dragged, or a refusal is shown, the handles would stand in
  // the wrong place or invite a change, so there are none.
  if (!comment || comment.locked || !isActive || isMoved || isRefused) return null;
  const pageId = frame.page.id;

  function grab(press: PointerEvent, comment: Annotation, { at, drag }: Handle) {
    const start = pixelIn(frame, layer.current, press);
    if (!start) return;
    // The pointer is not quite on the point that it drags.
    const beside = vectorBetween(start, applyMatrix(frame.toLayer, at));
    // Adds the distance from the press to the real point before snapping, so the point snaps and
    // not the pointer. Pressed at (103, 58) for a point at (100, 60), the distance is (-3, 2); a
    // pointer at (113, 58) then means (110, 60). This also covers handles drawn away from their
    // point.
    const pointAt = pointsOn(frame, layer.current, pixel => {
      const { x, y } = snapDisplayPoint(app, pixel[0] + beside[0], pixel[1] + beside[1], frame.scale);
      return applyMatrix(frame.toPage, [x, y]);
    });
    const changed = (present: Annotation, event: PointerEvent) => drag(present, pointAt(event), event.shiftKey);
    const held = new Set([comment.id]);
    showDrafts(app, pageId, [comment], held);
    followDrag(app, press, {
      of: 'handle',
      // Starts from the comment as it was at the press each time, so the steps of the drag do not
      // add up.
      move: event => showDrafts(app, pageId, [changed(comment, event)], held),
      end(release) {
        // Comes before the test for a release, so that a drag that was broken off leaves no draft
        // behind.
        clearDrafts(app);
        if (!release) return;
        // Works on the comment as the document holds it now. If no key differs it returns the same
        // object, so a mere click on a handle brings no new one.
        changeComment(app, { pageId, annotationId: comment.id }, present => {
          const after = changed(present, release);
          return changedKeys(after, present).length ? after : present;
        });
      },
    });
  }

  return (
    <div ref={layer} className="comment-handles">
      {handlesOf(frame, comment).map(handle => {
        const [x, y] = applyMatrix(frame.toLayer, handle.shownAt ?? handle.at);
        const style: CSSProperties = { left: x, top: y, cursor: handle.cursor };
        return (
          <Grip
            key={handle.key}
            className={classes('comment-handle', handle.isVertex && 'corner')}
            title={handle.title}
            style={style}
            onPress={press => grab(press.nativeEvent, comment, handle)}
            // The handle came under the pointer by the first click.
            onDoubleClick={() => openComment(app, pageId, comment)}
          />
        );
      })}
    </div>
  );
}
