/*
 * Zooms so that the text of the current page fills the width of the view. The outermost edges of
 * the text boxes give a rectangle as high as the page, which goes to the viewer's handle; a page
 * with too little text gets the ordinary zoom to page width instead.
 */
import { textViewFor } from '../../pdf/editing/pageView';
import { sizeIn } from '../../pdf/opening/source';
import { textBoxes } from '../../pdf/reading/pageText';
import { documentState } from '../../state/document/document';
import { viewer, viewPosition } from '../../state/viewer/viewer';
import type { AppWindow } from '../../window/appWindow';

// In points.
const MARGIN = 8;
const LEAST_WIDTH = 20;

/** To the width of the current page's text, or of the page where it has none. */
export async function zoomToVisible(app: AppWindow) {
  const { current } = app.get(viewPosition);
  const page = app.get(documentState).pages[current];
  const source = page && app.doc.source(page.sourceId);
  const box = page && sizeIn(source, page)?.view;
  if (!page || !source || !box) return;

  // Text that cannot be read counts as no text.
  const boxes = await textViewFor(page, source)
    .then(({ pdf, pageIndex }) => textBoxes(pdf, pageIndex))
    .catch(() => []);
  // Without boxes the edges stay infinite and their difference is -Infinity, which falls under the
  // least width below.
  const left = boxes.reduce((least, [x]) => Math.min(least, x), Infinity);
  const right = boxes.reduce((most, [, , x]) => Math.max(most, x), -Infinity);
  if (right - left < LEAST_WIDTH) return app.command('zoomWidth');
  // The margin stops at the page's edge: text from 5 to 300 on a page that begins at 0 is shown
  // from 0 to 308.
  viewer(app)?.zoomToRect(
    current,
    [Math.max(box[0], left - MARGIN), box[1], Math.min(box[2], right + MARGIN), box[3]],
    true,
  );
}
