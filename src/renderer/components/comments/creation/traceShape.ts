// Polygons, clouds and polylines: a click for each corner, or one drag.
import type { Cloud, Polygon, Polyline } from '../../../../core/comments/annotation';
import { normalizeRect, type Point, rectCorners, signedArea } from '../../../../core/geometry/geometry';
import { allOff } from '../../../../shared/signal';
import { clearDrafts, showDrafts } from '../../../state/comments/commentDrafts';
import { documentState, sourceLookup } from '../../../state/document/document';
import { toolSettings } from '../../../state/tools';
import { viewScale } from '../../../state/viewer/viewer';
import type { AppWindow } from '../../../window/appWindow';
import { defineSlice, during, watch } from '../../../window/slices';
import { consume, takesKeys, topOverlay } from '../../kit/keys/focus';
import { addDrawing } from './addDrawing';
import { type StartGesture, shownDistance } from './gesture';
import { newComment, newStroke } from './newComment';

type Shape = Polygon | Cloud | Polyline;

interface Trace {
  pageId: string;
  /** The corners that were clicked are its points. */
  shape: Shape;
  pointer?: Point;
  /** The first press became a drag, which draws all of it. */
  dragged?: true;
}

/** A shape that stays open while its page is out of view. */
export const openTrace = defineSlice({ trace: null as Trace | null });

const DRAG_PX = 6;
const CLOSING_PX = 8;
/** The second press of a double-click is no corner of its own. */
const SAME_CORNER_PX = 3;
/** In points. */
const LEAST_AREA = 4;
const LEAST_SIDE = 4;

const pointsOf = ({ shape, pointer, dragged }: Trace): readonly Point[] => {
  const [first] = shape.points;
  if (!pointer || !first) return shape.points;
  if (!dragged) return [...shape.points, pointer];
  return shape.kind === 'polyline' ? [first, pointer] : rectCorners(normalizeRect(...first, ...pointer));
};

function show(app: AppWindow, trace: Trace) {
  app.set(openTrace, { trace });
  const points = pointsOf(trace);
  // An open line says that more corners can come.
  const drawn = trace.dragged ? { ...trace.shape, points } : ({ ...trace.shape, kind: 'polyline', points } as const);
  showDrafts(app, trace.pageId, points.length > 1 ? [drawn] : []);
}

export function dropTrace(app: AppWindow) {
  if (!app.get(openTrace).trace) return;
  app.set(openTrace, { trace: null });
  clearDrafts(app);
}

/** A trace that is no shape yet is dropped. */
export function finishTrace(app: AppWindow) {
  const { trace } = app.get(openTrace);
  if (!trace) return;
  dropTrace(app);
  const page = app.get(documentState).pages.find(({ id }) => id === trace.pageId);
  const source = page && app.get(sourceLookup)(page.sourceId);
  const points = trace.dragged ? pointsOf(trace) : withoutDoubles(trace.shape.points, app.get(viewScale));
  if (source && isShape(trace.shape.kind, points)) void addDrawing(app, { page, source }, { ...trace.shape, points });
}

const withoutDoubles = (points: readonly Point[], scale: number) =>
  points.filter(([x, y], at) => {
    const [lastX, lastY] = points[at - 1] ?? [Infinity, Infinity];
    return Math.hypot(x - lastX, y - lastY) * scale > SAME_CORNER_PX;
  });

function isShape(kind: Shape['kind'], points: readonly Point[]) {
  const [[x1, y1], [x2, y2]] = [points[0] ?? [0, 0], points[1] ?? points[0] ?? [0, 0]];
  if (kind === 'polyline') return Math.hypot(x2 - x1, y2 - y1) >= LEAST_SIDE;
  return points.length >= 3 && Math.abs(signedArea(points)) >= LEAST_AREA;
}

export const traceShape =
  (kind: Shape['kind']): StartGesture =>
  ({ app, frame }, at) => {
    const pageId = frame.page.id;
    const { trace } = app.get(openTrace);
    if (trace?.pageId === pageId) {
      addCorner(app, trace, at, (a, b) => shownDistance(frame, a, b));
      return undefined;
    }

    finishTrace(app);
    const { intensity } = app.get(toolSettings);
    const look = {
      ...newComment(app, kind),
      ...newStroke(app),
      ...(kind === 'cloud' && intensity === 2 && { intensity }),
    };
    const begun: Trace = { pageId, shape: { ...look, kind, points: [at] } };
    show(app, begun);
    let dragged: true | undefined;
    return {
      move(pointer) {
        if (shownDistance(frame, at, pointer) > DRAG_PX) dragged = true;
        show(app, { ...begun, pointer, ...(dragged && { dragged }) });
      },
      end: () => dragged && finishTrace(app),
    };
  };

function addCorner(app: AppWindow, trace: Trace, at: Point, distance: (a: Point, b: Point) => number) {
  const { shape } = trace;
  const [first] = shape.points;
  const closes = first && shape.kind !== 'polyline' && shape.points.length >= 3 && distance(first, at) <= CLOSING_PX;
  if (closes) return finishTrace(app);
  show(app, { ...trace, shape: { ...shape, points: [...shape.points, at] } });
}

/** The pointer shows where the next side would lie. */
export function leadTrace(app: AppWindow, pageId: string, pointer: Point) {
  const { trace } = app.get(openTrace);
  if (trace?.pageId === pageId) show(app, { ...trace, pointer });
}

function takeKey(app: AppWindow, press: KeyboardEvent) {
  const { trace } = app.get(openTrace);
  const { key, target, ctrlKey, altKey } = press;
  if (!trace || ctrlKey || altKey || takesKeys(target) || target instanceof HTMLButtonElement || topOverlay()) return;
  const { shape } = trace;
  if (key === 'Enter') finishTrace(app);
  else if (key !== 'Backspace') return;
  else if (shape.points.length > 1) show(app, { ...trace, shape: { ...shape, points: shape.points.slice(0, -1) } });
  consume(press);
}

/** Minds the keys of an open shape, and ends it with another document or once the user takes another tool. */
export function followTrace(app: AppWindow, signal: AbortSignal) {
  const begun = app.get(documentState).edition;
  const stop = allOff(
    watch(
      app,
      documentState,
      ({ edition }) => edition,
      // A first corner may have been set by now.
      edition => edition === begun || dropTrace(app),
    ),
    during(
      app,
      openTrace,
      ({ trace }) => !!trace,
      (_, signal) => addEventListener('keydown', press => takeKey(app, press), { capture: true, signal }),
    ),
  );
  signal.addEventListener('abort', () => {
    dropTrace(app);
    stop();
  });
}
