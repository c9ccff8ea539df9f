import type { Color } from '../../../core/viewer/pixels/pixels';
import { composeInk } from '../../../core/viewer/pixels/readingColors';
import { inkLayerFilter } from './operationFilters';
import { type Drawing, layUnder, paint, pixelsOf } from './pass';

/** The paper takes the background colour and dark ink the text colour. Images and colours stay as they are. */
export async function renderInkColors(drawing: Drawing, text: Color, background: Color, lines: boolean) {
  const { target, signal } = drawing;
  const { width, height } = target.canvas;
  const [ink] = await Promise.all([
    pixelsOf(drawing, { transparent: true, filter: inkLayerFilter(lines) }),
    paint(drawing, target, { transparent: true }),
  ]);
  signal.throwIfAborted();

  // The paper goes under the page afterwards: a highlight that is multiplied with black would not be seen.
  target.globalCompositeOperation = 'destination-over';
  await layUnder(target, drawing);
  target.fillStyle = `rgb(${background})`;
  target.fillRect(0, 0, width, height);
  const page = target.getImageData(0, 0, width, height);
  composeInk(page.data, ink, width, text);
  target.putImageData(page, 0, 0);
}
