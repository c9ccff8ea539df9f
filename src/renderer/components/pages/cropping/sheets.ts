import type { PageRef } from '../../../../core/document/pageRef';
import {
  type CropMargins,
  cropView,
  fromPageCrop,
  rectToPageCrop,
  scaleMargins,
  validateCrop,
} from '../../../../core/geometry/crop';
import type { Rect } from '../../../../core/geometry/geometry';
import { type PageSize, totalRotation } from '../../../../core/geometry/pageSize';
import { createPauses } from '../../../pdf/drawing/inTurn';
import { type DocumentSource, editableDoc, sizeIn, unitIn } from '../../../pdf/opening/source';
import { measureUnit } from '../../../state/viewer/viewAids';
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
  /** How many points one unit of the page is. Its boxes are in units, margins that the user sees in points. */
  unit: number;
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
    const rotation = totalRotation(shown, page.rotation);
    sheets.push({ page, source, inFile, shown, surface, rotation, unit: unitIn(source, page) });
    const wait = pause();
    if (wait) await wait;
    signal?.throwIfAborted();
  }
  return sheets;
}

/** As seen, around a part of the page. */
export const marginsAround = ({ surface, rotation, unit }: PageToCrop, part: Rect): CropMargins =>
  scaleMargins(fromPageCrop(rectToPageCrop(surface, part), rotation), unit);

/** What such margins leave of the page, in page space, and why they can't be. */
export function cropSheet({ surface, rotation, unit }: PageToCrop, margins: CropMargins) {
  const inUnits = scaleMargins(margins, 1 / unit);
  return {
    kept: cropView(surface, inUnits, rotation),
    problem: validateCrop(surface, inUnits, rotation, measureUnit(), unit),
  };
}

/** What is hidden of the page, or will be. */
export const presentMargins = (sheet: PageToCrop): CropMargins =>
  marginsAround(sheet, sheet.page.crop ? cropView(sheet.shown.view, sheet.page.crop, 0) : sheet.shown.view);
