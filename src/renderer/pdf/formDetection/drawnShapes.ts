import type { PageShapes } from '../../../core/forms/detection/detectOnPage';
import { DETECTION_DPI } from '../../../core/forms/detection/detectShapes';
import { drawGray } from '../drawing/drawGray';
import type { PageView } from '../editing/pageView';
import { shapesOn } from '../ocr/recognize';

/** What a page that is no scan shows to be filled in. */
export async function drawnShapes(view: PageView, turn: number, signal?: AbortSignal): Promise<PageShapes> {
  const { image, dpi, toPage } = await drawGray(view, { turn, dpi: DETECTION_DPI, signal });
  return { shapes: await shapesOn(image, dpi, signal), dpi, toPage };
}
