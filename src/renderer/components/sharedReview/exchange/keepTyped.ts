import type { Pages } from '../../../../core/document/pageList';
import { authorOf, type LiveState } from '../../../../core/sharedReview/livePages';
import { t } from '../../../i18n';
import { documentState } from '../../../state/document/document';
import { commentTyping, typing } from '../../../state/typing/commentTyping';
import type { AppWindow } from '../../../window/appWindow';
import { askConfirm } from '../../kit/prompts';

/** Others may have deleted the page on which a comment is being written: its words can go elsewhere. */
export async function keepTyped(app: AppWindow, before: Pages, gone: LiveState['gone']) {
  const { typed } = app.get(typing);
  const isItsPage = ({ id }: Pages[number]) => id === typed?.editor.pageId;
  const page = before.find(isItsPage);
  if (!typed || !page || app.get(documentState).pages.some(isItsPage)) return;
  commentTyping.drop?.(app);
  const { contents } = typed.history.present.comment;
  if (!contents.trim()) return;
  const name = authorOf(gone[page.reviewName ?? ''] ?? '');
  const copies = await askConfirm({
    title: t('Page supprimée'),
    message: t('{name} a supprimé la page où vous écriviez ce commentaire :\n\n{contents}', { name, contents }),
    confirm: t('Copier le texte'),
  });
  if (copies) await navigator.clipboard.writeText(contents);
}
