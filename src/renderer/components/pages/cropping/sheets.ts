import type { PageRef } from '../../../../core/document/pageRef';
import { type CropMargins, cropView, fromPageCrop, rectToPageCrop } from '../../../../core/geometry/crop';
import type { Rect } from '../../../../core/geometry/geometry';
import { type PageSize, totalRotation } from '../../../../core/geometry/pageSize';
import { createPauses } from '../../../pdf/drawing/inTurn';
import { type DocumentSource, editableDoc, sizeIn } from '../../../pdf/opening/source';
import { displayPages } from '../../../state/viewer/viewer';
import type { AppWindow } from '../../../window/appWindow';

/** A page with all that there is of it. */
export interface PageToCrop {
  /** As it is displayed. */
  page: PageRef;
  source: DocumentSource;
  /** What its file shows of it, and what is shown now. */
  inFile: PageSize;
  shown: PageSize;
  /** With the borders that its file hides. */
  surface: Rect;
  /** The total one. */
  rotation: number;
}

/** In the order of the document; pages that have left it are missing. */
export async function loadSheets(
  app: AppWindow,
  ids: ReadonlySet<string>,
  signal?: AbortSignal,
): Promise<PageToCrop[]> {
  const { wholeBox } = await import('../../../../core/pdf/pageBoxes');
  const pause = createPauses();
  const sheets: PageToCrop[] = [];
  for (const page of app.get(displayPages)) {
    const source = ids.has(page.id) && app.doc.source(page.sourceId);
    if (!source) continue;
    const [inFile, shown] = [source.sizes[page.pageIndex], sizeIn(source, page)];
    if (!inFile || !shown) continue;
    const inLibrary = source.damaged ? undefined : (await editableDoc(source)).getPages()[page.pageIndex];
    // What can't be read has no more than is shown.
    const surface = inLibrary ? wholeBox(inLibrary) : inFile.view;
    sheets.push({ page, source, inFile, shown, surface, rotation: totalRotation(shown, page.rotation) });
    const wait = pause();
    if (wait) await wait;
    signal?.throwIfAborted();
  }
  return sheets;
}

/** As seen, around a part of the page. */
export const marginsAround = ({ surface, rotation }: PageToCrop, part: Rect): CropMargins =>
  fromPageCrop(rectToPageCrop(surface, part), rotation);

/** What is hidden of the page, or will be. */
export const presentMargins = (sheet: PageToCrop): CropMargins =>
  marginsAround(sheet, sheet.page.crop ? cropView(sheet.shown.view, sheet.page.crop, 0) : sheet.shown.view);
