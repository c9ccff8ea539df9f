/*
 * Takes an added page out again, and asks first when something lies on it. Typing is finished
 * before the page is looked at, so that the last letters count too. The printed numbers are read
 * while the page is still there, and one draft change then removes the page and its additions
 * together.
 */
import { withoutPage } from '../../../../core/advancedEditor/additions/advancedExtras';
import { t } from '../../../i18n';
import { pageTextBlocks } from '../../../pdf/editing/pageEditing';
import { additions, changeDraft } from '../../../state/advancedEditor/editorUi';
import { documentState, sourceLookup } from '../../../state/document/document';
import { finishTyping } from '../../../state/typing/typing';
import type { AppWindow } from '../../../window/appWindow';
import { askConfirm } from '../../kit/dialogs/prompts';
import { countBack } from '../layout/countOn';
import { numbersFor } from '../layout/sheets';

/** A page that was added in the editor, with all that lies on it: text that a page break has put there, too. */
export async function removeAddedPage(app: AppWindow, pageId: string) {
  finishTyping(app);
  const page = app.get(documentState).pages.find(({ id }) => id === pageId);
  const source = page && app.get(sourceLookup)(page.sourceId);
  // Text in the page's own source counts as much as edits, objects and added boxes. A missing
  // source counts as having no text.
  const isUsed =
    (!!source && (await pageTextBlocks(source, page.pageIndex)).length > 0) ||
    !!page?.textEdits.length ||
    !!page?.objects.length ||
    app.get(additions).boxes.some(({ page }) => page === pageId);
  const isSure =
    !isUsed ||
    (await askConfirm({
      title: t('Retirer la page'),
      message: t('Le texte et les objets de cette page seront retirés avec elle. Retirer la page ?'),
      confirm: t('Retirer'),
    }));
  if (!isSure) return;
  const numbers = await numbersFor(app, [pageId]);
  changeDraft(app, (pages, extras) => ({
    pages: countBack(pages, pageId, numbers),
    additions: withoutPage(extras, pageId),
  }));
}
