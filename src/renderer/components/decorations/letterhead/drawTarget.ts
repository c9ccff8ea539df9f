import { totalRotation } from '../../../../core/geometry/pageSize';
import { drawOnNothing, type PaperlessPage } from '../../../pdf/drawing/drawOnNothing';
import { pageViewFor } from '../../../pdf/editing/pageView';
import { sizeIn } from '../../../pdf/opening/source';
import { documentState } from '../../../state/document/document';
import type { AppWindow } from '../../../window/appWindow';

/** A page of the document, counted from 1, for the preview of what is laid under it or over it. */
export async function drawTarget(app: AppWindow, number: number): Promise<PaperlessPage | null> {
  const page = app.get(documentState).pages[number - 1];
  const source = page && app.doc.source(page.sourceId);
  const size = page && sizeIn(source, page);
  if (!source || !size) return null;
  return drawOnNothing(await pageViewFor(page, source), totalRotation(size, page.rotation), 1.5);
}
