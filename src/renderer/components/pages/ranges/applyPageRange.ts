/*
 * Carries out the action a user chose for a range of page numbers, counted from 1. Both functions
 * first make the range the window's selection and then work with the ids found there, so that what
 * already exists for selected pages serves a range too. Replacing stands apart because it waits
 * for files and has to tell whether anything came of it.
 */
import { pagesAt, rotatePages } from '../../../../core/document/pageList';
import { t } from '../../../i18n';
import { documentState } from '../../../state/document/document';
import { setStatus } from '../../../state/frame/status';
import { pageDialogs } from '../../../state/pages/pageDialogs';
import { selection, selectPages } from '../../../state/selection';
import { viewer } from '../../../state/viewer/viewer';
import type { ActionWindow, AppWindow } from '../../../window/appWindow';
import { askDeletePages, duplicateSelection, positionsOf } from '../arrangePages';
import { openCrop } from '../cropping/openCrop';
import { replacePages } from '../replacePages';

/**
 * The keys are action names as well: PageRangeAction takes them from here, and applyPageRange
 * handles them in its default branch.
 */
const TURNS = { rotateLeft: -90, rotateRight: 90, rotate180: 180 };

export type PageRangeAction = 'select' | 'extract' | 'delete' | keyof typeof TURNS | 'duplicate' | 'replace' | 'crop';

export function applyPageRange(
  app: AppWindow,
  numbers: readonly number[],
  action: Exclude<PageRangeAction, 'replace'>,
) {
  // Has to come before `ids` is read, and the actions that take no ids, such as 'duplicate', rely
  // on it too.
  selectPages(app, pagesAt(app.get(documentState).pages, numbers));
  const ids = app.get(selection).pages;
  const { size } = ids;
  switch (action) {
    case 'select':
      return setStatus(app, t('{size} page(s) sélectionnée(s).', { size }));
    case 'extract':
      return app.set(pageDialogs, { open: 'extract' });
    case 'delete':
      return askDeletePages(app, ids);
    case 'duplicate':
      return duplicateSelection(app);
    case 'crop':
      // showPage counts from 0: for pages 5, 2 and 3 it gets 1. `numbers` must not be empty, as
      // Math.min would then give Infinity.
      viewer(app)?.showPage(Math.min(...numbers) - 1);
      return openCrop(app, 'selection');
    default:
      app.doc.update(pages => rotatePages(pages, ids, TURNS[action]));
      setStatus(app, t('{size} page(s) tournée(s).', { size }));
  }
}

/** The user picks the files whose pages, or those of `range`, take the place of these. False when nothing came of it. */
export async function replaceRange(app: ActionWindow, numbers: readonly number[], range: string, signal: AbortSignal) {
  selectPages(app, pagesAt(app.get(documentState).pages, numbers));
  // Kept before the first wait, so that selecting other pages meanwhile doesn't change which ones
  // are replaced.
  const { pages: targets } = app.get(selection);
  const files = await app.platform.pickPdfs(t('PDF dont les pages remplacent l’étendue'), true);
  await replacePages(app, files, targets, range, signal);
  // The targets leave the document only when they are replaced. If no file was picked,
  // replacePages returns at once, they are still there, and the result is false.
  return positionsOf(app, targets).length === 0;
}
