import type { PageViewport } from 'pdfjs-dist';
import type { Matrix } from '../../../core/geometry/geometry';
import type { RenderPrefs } from '../../state/viewer/renderPrefs';
import type { ContentConfig, EnginePage } from '../opening/engine';
import { AnnotationMode } from '../opening/engineLibrary';
import { contextOf, createCanvas, releaseCanvas } from './canvas';
import { type AnnotationChoice, annotationFilter, type OperationFilter } from './operationFilters';
import { passOverFrames } from './passOverFrames';
import { tuneContext } from './tuneContext';
import type { Underlay } from './underlay';

/** One picture of a page, which may take the engine several passes. */
export interface Drawing {
  page: EnginePage;
  viewport: PageViewport;
  contentConfig?: Promise<ContentConfig>;
  prefs: RenderPrefs;
  /** Which annotations are drawn; absent for all. */
  annotations?: AnnotationChoice | undefined;
  underlay?: Underlay | undefined;
  /** The canvas has its size already. */
  target: CanvasRenderingContext2D;
  signal: AbortSignal;
}

export interface Pass {
  filter?: OperationFilter;
  /** On no ground, instead of white. */
  transparent?: boolean;
  /** How many times as wide the picture is drawn. */
  stretch?: number;
}

/** Has the engine draw into a canvas. It fails once the drawing is aborted. */
export async function paint(drawing: Drawing, context = drawing.target, { filter, transparent, stretch }: Pass = {}) {
  const { page, viewport, contentConfig, prefs, annotations, signal } = drawing;
  signal.throwIfAborted();
  tuneContext(context, prefs);
  if (!transparent && drawing.underlay) {
    context.fillStyle = 'white';
    context.fillRect(0, 0, context.canvas.width, context.canvas.height);
    await layUnder(context, drawing, stretch);
  }
  const task = page.render({
    canvas: null,
    canvasContext: context,
    viewport,
    annotationMode: AnnotationMode.ENABLE_STORAGE,
    optionalContentConfigPromise: contentConfig,
    background: transparent || drawing.underlay ? 'rgba(0, 0, 0, 0)' : undefined,
    transform: stretch ? [stretch, 0, 0, 1, 0, 0] : undefined,
    operationsFilter: both(filter, annotations && annotationFilter(annotations)),
  });
  passOverFrames(task);
  const cancel = () => task.cancel();
  signal.addEventListener('abort', cancel);
  await task.promise.finally(() => signal.removeEventListener('abort', cancel));
}

/** The engine draws over it what the page has. */
export async function layUnder(context: CanvasRenderingContext2D, { underlay, viewport }: Drawing, stretch = 1) {
  if (!underlay) return;
  const [a, b, c, d, e, f] = viewport.transform as unknown as Matrix;
  const { paintUnderlay } = await import('./paintUnderlay');
  await paintUnderlay(context, underlay, [a * stretch, b, c * stretch, d, e * stretch, f]);
}

const both = (filter?: OperationFilter, other?: OperationFilter): OperationFilter | undefined =>
  filter && other ? (index, list) => filter(index, list) && other(index, list) : (filter ?? other);

/** A pass on a canvas of its own, which lasts no longer. */
export async function pixelsOf(drawing: Drawing, pass: Pass = {}) {
  const { width, height } = drawing.target.canvas;
  const canvas = createCanvas(width * (pass.stretch ?? 1), height);
  try {
    const context = contextOf(canvas);
    await paint(drawing, context, pass);
    return context.getImageData(0, 0, canvas.width, height).data;
  } finally {
    releaseCanvas(canvas);
  }
}
