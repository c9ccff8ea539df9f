import type { PageShapes } from '../../../core/forms/detection/detectOnPage';
import { DETECTION_DPI } from '../../../core/forms/detection/detectShapes';
import { invertMatrix, type Matrix } from '../../../core/geometry/geometry';
import { toGray } from '../../../core/ocr/picture/grayImage';
import { createQueue } from '../../../shared/queue';
import { drawContent } from '../drawing/drawContent';
import { holdPage } from '../drawing/holdPage';
import { type PageView, visibleLayers } from '../editing/pageView';
import { holdPreview } from '../editing/previews';
import { shapesOn } from '../ocr/recognize';

const canvas = new OffscreenCanvas(1, 1);
/** A0 has fewer. */
const MAX_PIXELS = 16_000_000;

/** One page after the other: they share the canvas. */
const inTurn = createQueue();

/**
 * What a page that is no scan shows to be filled in. The engine of its document draws it, which knows its fonts: to start
 * another one in a worker takes as long as to draw thirty pages.
 */
export async function drawnShapes(view: PageView, turn: number, signal?: AbortSignal): Promise<PageShapes> {
  const { image, dpi, toPage } = await inTurn(() => {
    signal?.throwIfAborted();
    return draw(view, turn);
  });
  return { shapes: await shapesOn(image, dpi, signal), dpi, toPage };
}

async function draw(view: PageView, turn: number) {
  const { pdf, pageIndex, box } = view;
  const releases = [holdPage(view), holdPreview(view)];
  try {
    const layers = await visibleLayers(view);
    const drawing = { canvas, pageIndex, box, layers, turn, dpi: DETECTION_DPI, maxPixels: MAX_PIXELS };
    const { context, viewport, dpi } = await drawContent(pdf, drawing);
    const { width, height } = canvas;
    return {
      image: toGray(context.getImageData(0, 0, width, height).data, width, height),
      dpi,
      toPage: invertMatrix(viewport.transform as unknown as Matrix),
    };
  } finally {
    for (const release of releases) release();
  }
}
