import { withoutPage } from '../../../../core/advancedEditor/additions/advancedExtras';
import { deletePages } from '../../../../core/document/pageList';
import { t } from '../../../i18n';
import { additions, changeDraft } from '../../../state/advancedEditor/editorUi';
import { documentState } from '../../../state/document/document';
import { finishTyping } from '../../../state/typing/typing';
import type { AppWindow } from '../../../window/appWindow';
import { askConfirm } from '../../kit/prompts';

/** One that the editor has added. What lies on it goes too: a page break may have moved text there. */
export async function removeAddedPage(app: AppWindow, pageId: string) {
  finishTyping(app);
  const { pages, boxes } = app.get(additions);
  if (!pages.some(({ id }) => id === pageId)) return;
  const number = app.get(documentState).pages.findIndex(({ id }) => id === pageId) + 1;
  const isSure =
    !boxes.some(({ page }) => page === pageId) ||
    (await askConfirm({
      title: t('Retirer la page {n}', { n: number }),
      message: t('Le texte et les objets placés sur cette page seront retirés avec elle.'),
      confirm: t('Retirer la page'),
    }));
  if (!isSure) return;
  changeDraft(app, (pages, extras) => ({
    pages: deletePages(pages, new Set([pageId])),
    additions: withoutPage(extras, pageId),
  }));
}
