import { invertMatrix, type Matrix } from '../../../core/geometry/geometry';
import { toGray } from '../../../core/ocr/picture/grayImage';
import { createQueue } from '../../../shared/queue';
import { type PageView, visibleLayers } from '../editing/pageView';
import { holdPreview } from '../editing/previews';
import { drawContent } from './drawContent';
import { holdPage } from './holdPage';

const canvas = new OffscreenCanvas(1, 1);
/** A0 has fewer. */
const MAX_PIXELS = 16_000_000;

/** One page after the other: they share the canvas. */
const inTurn = createQueue();

interface GrayDrawing {
  dpi: number;
  /** What is added to the page's own turn. Without it, the page is drawn as it is stored. */
  turn?: number;
  signal?: AbortSignal | undefined;
}

/**
 * What a page draws itself, in shades of grey. The engine of its document draws it, which knows its fonts: to start another
 * one in a worker takes as long as to draw thirty pages.
 */
export const drawGray = (view: PageView, { signal, ...how }: GrayDrawing) =>
  inTurn(async () => {
    signal?.throwIfAborted();
    const { pdf, pageIndex, box } = view;
    const releases = [holdPage(view), holdPreview(view)];
    try {
      const layers = await visibleLayers(view);
      const drawing = { canvas, pageIndex, box, layers, maxPixels: MAX_PIXELS, ...how };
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
  });
