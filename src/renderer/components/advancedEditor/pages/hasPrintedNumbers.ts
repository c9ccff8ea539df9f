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
  const around = pages.slice(Math.max(0, at - AROUND), at + AROUND + 1);
  return printedNumbers(await Promise.all(around.map(page => numberedPage(app, page)))).some(Boolean);
}
