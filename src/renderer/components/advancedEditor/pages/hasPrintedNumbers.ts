import { printedNumbers } from '../../../../core/advancedEditor/layout/pageNumbers';
import { anchorPage } from '../../../state/advancedEditor/editorUi';
import { documentState } from '../../../state/document/document';
import type { AppWindow } from '../../../window/appWindow';
import { numberedPage } from '../layout/sheets';

/** So far from the current page they are looked for: a title page has none. */
const AROUND = 2;

/** Whether the document numbers its pages itself, at their head or foot. */
export async function hasPrintedNumbers(app: AppWindow) {
  const { pages } = app.get(documentState);
  const at = pages.findIndex(({ id }) => id === app.get(anchorPage)?.id);
  const from = Math.max(0, at - AROUND);
  const around = await Promise.all(pages.slice(from, at + AROUND + 1).map(page => numberedPage(app, page)));
  return printedNumbers(around, { from, count: pages.length }).some(Boolean);
}
