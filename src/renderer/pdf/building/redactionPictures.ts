import type { PageRef } from '../../../core/document/pageRef';
import { type Matrix, type Rect, transformRect } from '../../../core/geometry/geometry';
import { t } from '../../i18n';
import { drawContent } from '../drawing/drawContent';
import { holdPage } from '../drawing/holdPage';
import { pageViewFor, visibleLayers } from '../editing/pageView';
import { holdPreview } from '../editing/previews';
import type { DocumentSource } from '../opening/source';

const PICTURE = { dpi: 200, maxPixels: 100_000_000 };

/**
 * What a page draws itself as the document shows it now, on white and not turned, with the zones black. Whoever asks
 * makes a file of it, which would take too long here.
 */
export async function drawWithoutZones(source: DocumentSource, page: PageRef, zones: readonly Rect[]) {
  const view = await pageViewFor(page, source);
  const { pdf, pageIndex, box } = view;
  const releases = [holdPage(view), holdPreview(view)];
  try {
    const canvas = new OffscreenCanvas(1, 1);
    const layers = await visibleLayers(view);
    const { context, viewport } = await drawContent(pdf, { canvas, pageIndex, box, layers, ...PICTURE });
    context.fillStyle = 'black';
    for (const zone of zones) {
      const [x1, y1, x2, y2] = transformRect(viewport.transform as unknown as Matrix, zone);
      const [left, top] = [Math.floor(x1), Math.floor(y1)];
      context.fillRect(left, top, Math.ceil(x2) - left, Math.ceil(y2) - top);
    }
    return canvas.transferToImageBitmap();
  } catch (cause) {
    throw new Error(t('Image de page impossible à créer'), { cause });
  } finally {
    for (const release of releases) release();
  }
}
