import { allOff } from '../../../../shared/signal';
import { t } from '../../../i18n';
import { commentClipboard, shareClipboard } from '../../../state/comments/commentClipboard';
import { commentsUi, removeComments, selectedComment, selectedComments } from '../../../state/comments/comments';
import { documentState } from '../../../state/document/document';
import { setStatus } from '../../../state/frame/status';
import { selection } from '../../../state/selection';
import { viewPosition } from '../../../state/viewer/viewer';
import type { AppWindow } from '../../../window/appWindow';
import type { ClipboardAction, Feature } from '../../../window/feature';
import { followSelection } from './group';

/** What knows the shapes of comments is loaded at its first use. */
const clipboard = () => import('./clipboard');

function useClipboard(app: AppWindow, action: ClipboardAction) {
  const selected = app.get(selectedComment);
  const page = app.get(documentState).pages[app.get(viewPosition).current];
  if (action === 'paste') {
    if (!page || !app.get(commentClipboard).comments.length) return false;
    return clipboard().then(async ({ paste }) => void (await paste(app, page.id)));
  }
  if (!selected) return false;
  const comments = app.get(selectedComments);
  return clipboard().then(async ({ copy, cut }) => {
    await (action === 'cut' ? cut(app, selected.page.id, comments) : copy(app, comments));
  });
}

function toggleNoteWindows(app: AppWindow) {
  const { popups } = app.get(commentsUi);
  app.set(commentsUi, { popups: !popups, hidden: false });
  setStatus(
    app,
    popups
      ? t('Fenêtres des notes fermées : les icônes restent sur les pages.')
      : t('Fenêtres des notes ouvertes sur les pages.'),
  );
}

/** What is done with the comments that are on the pages. */
export const commentSelectionFeature: Feature = {
  commands: { notePopups: toggleNoteWindows },
  clipboards: { comments: useClipboard },
  deletions: {
    comment: {
      description: t('Supprimer le commentaire sélectionné.'),
      run(app) {
        const { comment } = app.get(selection);
        if (comment) removeComments(app, comment.pageId, app.get(selectedComments));
      },
    },
  },
  start: app => allOff(followSelection(app), shareClipboard(app)),
};
