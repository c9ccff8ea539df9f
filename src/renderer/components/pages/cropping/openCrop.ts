import type { Rect } from '../../../../core/document/geometry';
import type { PageRef } from '../../../../core/document/pageRef';
import type { CropMargins } from '../../../../core/pages/crop';
import type { PageChoice } from '../../../../core/pages/pageChoice';
import { documentState } from '../../../state/document/document';
import { selection } from '../../../state/selection';
import { viewPosition } from '../../../state/viewer/viewer';
import type { AppWindow } from '../../../window/appWindow';
import { defineSlice } from '../../../window/slices';
import type { Sheet } from './sheets';

export interface CropOpening {
  /** The page that is shown and measured. */
  sheet: Sheet;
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
  const { pages } = app.get(documentState);
  const selected = app.get(selection).pages;
  const current = pages[app.get(viewPosition).current];
  const isMeant = ({ id }: PageRef) => target !== 'selection' || selected.has(id);
  const page = current && isMeant(current) ? current : pages.find(isMeant);
  const which = target || selected.size > 1 ? 'selected' : 'current';
  if (page) await showCrop(app, page.id, { selected, target: { which, range: '', parity: 'all' } });
}

/** With the margins that the page has, or those around a part of it. */
export async function showCrop(
  app: AppWindow,
  pageId: string,
  choice: Pick<CropOpening, 'target' | 'selected'>,
  part?: Rect,
) {
  const { loadSheets, marginsAround, presentMargins } = await import('./sheets');
  const [sheet] = await loadSheets(app, new Set([pageId]));
  if (!sheet) return;
  const margins = part ? marginsAround(sheet, part) : presentMargins(sheet);
  app.set(cropUi, { opening: { ...choice, sheet, margins } });
}
