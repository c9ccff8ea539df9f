import { freePlace, nextPlace } from '../../../../core/advancedEditor/additions/placeBox';
import { type Rect, type Size, transformRect } from '../../../../core/geometry/geometry';
import { displaySize, displayTransform } from '../../../../core/geometry/pageSize';
import { sizeIn } from '../../../pdf/opening/source';
import { laidOutPages } from '../../../state/advancedEditor/editorUi';
import { editorView } from '../../../state/advancedEditor/editorView';
import { paragraphsOf, readParagraphs } from '../../../state/advancedEditor/readParagraphs';
import { sourceLookup } from '../../../state/document/document';
import type { AppWindow } from '../../../window/appWindow';
import { boxesOn } from './changeBoxes';

/** For a new box: where it covers no text, first in what one sees of the page. One that pushes the text has no need of it. */
export function placeFor(app: AppWindow, pageId: string, box: Size, { push }: { push?: true } = {}) {
  const boxes = boxesOn(app, pageId);
  const usual = nextPlace(boxes.length);
  const pages = app.get(laidOutPages);
  const index = pages.findIndex(({ id }) => id === pageId);
  const page = pages[index];
  const size = page && sizeIn(app.get(sourceLookup)(page.sourceId), page);
  if (!size || push) return usual;

  const sheet = displaySize(size, page.rotation);
  const toSheet = displayTransform(size, page.rotation, 1);
  const taken = [
    ...(paragraphsOf(app.get(readParagraphs), page) ?? []).map(({ bbox }) => transformRect(toSheet, bbox)),
    ...boxes.map(({ x, y, width, height }): Rect => [x, y, x + width, y + height]),
  ];
  const { area } = app.get(editorView);
  const seen = area && [area, ...area.others].find(part => part.index === index);
  const top = (seen?.area[1] ?? 0) * sheet.height;
  return freePlace(box, sheet, taken, top) ?? freePlace(box, sheet, taken) ?? usual;
}
