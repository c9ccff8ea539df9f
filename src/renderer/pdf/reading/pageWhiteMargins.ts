import { annotationBounds } from '../../../core/comments/shape/bounds';
import type { PageRef } from '../../../core/document/pageRef';
import { type CropMargins, whiteMargins } from '../../../core/geometry/crop';
import { type Rect, transformRect } from '../../../core/geometry/geometry';
import { displaySize, displayTransform, totalRotation } from '../../../core/geometry/pageSize';
import { contextOf, createCanvas, releaseCanvas } from '../drawing/canvas';
import { drawPage } from '../drawing/drawPage';
import { holdPage } from '../drawing/holdPage';
import { PLAIN_LOOK } from '../drawing/look';
import { stripsOf } from '../drawing/stripsOf';
import { pageViewFor } from '../editing/pageView';
import { holdPreview } from '../editing/previews';
import { type DocumentSource, sizeIn } from '../opening/source';

/** Pixels per point. */
const SCALE = 1.5;
/** A plan is measured more coarsely: more would hold up the page. */
const MOST_PIXELS = 2_000_000;
/** In points, around the content. */
const AIR = 4;

/**
 * The margins without ink, in points, of a page as it is shown; null for a blank one. `more` is what lies on it, in page
 * space, beside its comments and what its file draws. Who measures many pages gives a canvas for all of them: the
 * memory of a new one for each would hold up the window.
 */
export async function pageWhiteMargins(
  page: PageRef,
  source: DocumentSource,
  signal: AbortSignal,
  more: readonly Rect[] = [],
  shared?: HTMLCanvasElement,
): Promise<CropMargins | null> {
  const size = sizeIn(source, page);
  if (!size) return null;
  const shown = displaySize(size, page.rotation);
  const scale = Math.min(SCALE, Math.sqrt(MOST_PIXELS / (shown.width * shown.height)));
  const view = await pageViewFor(page, source);
  const releases = [holdPage(view), holdPreview(view)];
  const canvas = shared ?? createCanvas(0, 0);
  canvas.width = Math.ceil(shown.width * scale);
  canvas.height = Math.ceil(shown.height * scale);
  try {
    const without = page.takenComments?.map(({ annotationId }) => annotationId);
    const rotation = totalRotation(size, page.rotation);
    await drawPage(canvas, { view, rotation, scale, pixelRatio: 1, look: PLAIN_LOOK, without }, signal);
    const context = contextOf(canvas);
    const toPixels = displayTransform(size, page.rotation, scale);
    const added = [...page.annotations.map(annotationBounds), ...page.objects.map(({ rect }) => rect)];
    for (const rect of [...added, ...more]) {
      const [x1, y1, x2, y2] = transformRect(toPixels, rect);
      context.fillRect(x1, y1, x2 - x1, y2 - y1);
    }
    const white = await marginsOf(canvas, signal);
    if (!white) return null;
    const inPoints = (pixels: number) => Math.max(0, pixels / scale - AIR);
    return {
      left: inPoints(white.left),
      bottom: inPoints(white.bottom),
      right: inPoints(white.right),
      top: inPoints(white.top),
    };
  } finally {
    if (!shared) releaseCanvas(canvas);
    for (const release of releases) release();
  }
}

async function marginsOf(canvas: HTMLCanvasElement, signal: AbortSignal) {
  const { width, height } = canvas;
  let found = null as CropMargins | null;
  for await (const { top, rows, pixels } of stripsOf(canvas)) {
    signal.throwIfAborted();
    const white = whiteMargins(pixels, width, rows);
    if (!white) continue;
    found = {
      left: Math.min(white.left, found?.left ?? width),
      right: Math.min(white.right, found?.right ?? width),
      top: found?.top ?? top + white.top,
      bottom: height - top - rows + white.bottom,
    };
  }
  return found;
}
