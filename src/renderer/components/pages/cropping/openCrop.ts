import type { PageRef } from '../../../../core/document/pageRef';
import type { CropMargins } from '../../../../core/geometry/crop';
import type { Rect } from '../../../../core/geometry/geometry';
import type { PageChoice } from '../../../../core/pages/pageChoice';
import { selection } from '../../../state/selection';
import { displayPages, viewPosition } from '../../../state/viewer/viewer';
import type { AppWindow } from '../../../window/appWindow';
import { defineSlice } from '../../../window/slices';
import type { PageToCrop } from './sheets';

export interface CropOpening {
  /** The page that is shown and measured. */
  sheet: PageToCrop;
  /** As seen, of its whole surface. */
  margins: CropMargins;
  /** The page shown counts as the current one. */
  target: PageChoice;
  /** On all sides. */
  isSame?: boolean;
  /** The pages that were selected when it all began. */
  selected: ReadonlySet<string>;
}

export const cropUi = defineSlice({ opening: null as CropOpening | null });

/** By default for the selected pages, where there are several, else for the current one. */
export async function openCrop(app: AppWindow, target?: 'selection') {
  const selected = app.get(selection).pages;
  const which = target || selected.size > 1 ? 'selected' : 'current';
  function pageInView() {
    const pages = app.get(displayPages);
    const current = pages[app.get(viewPosition).current];
    const isMeant = ({ id }: PageRef) => target !== 'selection' || selected.has(id);
    return current && isMeant(current) ? current : pages.find(isMeant);
  }
  await showCrop(app, pageInView, { selected, target: { which, range: '', parity: 'all' } });
}

/** With the margins that the page has, or those around a part of it. */
export async function showCrop(
  app: AppWindow,
  pageToShow: () => PageRef | undefined,
  choice: Pick<CropOpening, 'target' | 'selected'>,
  part?: Rect,
) {
  const { loadSheets, marginsAround, presentMargins } = await import('./sheets');
  // A large file takes a while to read: the user may scroll on meanwhile, or turn the page.
  for (let page = pageToShow(); page; ) {
    const [sheet] = await loadSheets(app, new Set([page.id]));
    page = pageToShow();
    if (!sheet) return;
    if (sheet.page !== page) continue;
    const margins = part ? marginsAround(sheet, part) : presentMargins(sheet);
    return app.set(cropUi, { opening: { ...choice, sheet, margins } });
  }
}
