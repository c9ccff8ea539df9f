/*
 * Gathers the commands, dialog, ribbon, panel, options and typing handler of comments in one
 * feature object. The panel's code has a single loader, used by lazy and by loadPanelAhead, so
 * selecting a comment can fetch it before the panel is first drawn.
 */
import { lazy } from 'react';
import { t } from '../../i18n';
import { commentsUi, endHiding } from '../../state/comments/comments';
import { togglePanel } from '../../state/frame/panels';
import { setStatus } from '../../state/frame/status';
import { selection } from '../../state/selection';
import type { AppWindow } from '../../window/appWindow';
import type { Feature } from '../../window/feature';
import { watch } from '../../window/slices';
import { commentRibbon } from './formatting/ribbon';
import { replyTyping } from './panel/replyTyping';
import { PropertiesHost } from './properties/PropertiesHost';

/**
 * Only hiding sets a status message, since it has to say how the comments come back.
 */
function toggleHidden(app: AppWindow) {
  if (app.get(commentsUi).hidden) return endHiding(app);
  app.set(commentsUi, { hidden: true });
  setStatus(
    app,
    t(
      'Commentaires masqués à l’écran (ils restent dans le document). Commentaire › Masquer les commentaires pour les réafficher.',
    ),
  );
}

/**
 * A module that has been imported is not loaded again, so calling this for one selection after
 * another costs little.
 */
const loadPanel = () => import('./panel/CommentsPanel');

/** Who selects a comment may answer it next: what he types then must not come before its field. */
export const loadPanelAhead = (app: AppWindow) =>
  watch(
    app,
    selection,
    ({ comment }) => !!comment,
    isSelected => {
      // Only the loading matters here, so the promise is dropped.
      if (isSelected) void loadPanel();
    },
  );

/** Everything about comments that stands beside the page. */
export const besidePage = {
  commands: {
    toggleComments: app => togglePanel(app, 'comments'),
    hideComments: toggleHidden,
  },
  dialogs: { commentProperties: PropertiesHost },
  ribbon: commentRibbon,
  panels: { comments: lazy(loadPanel) },
  options: {
    // Imported when asked for, so this module does not pull in the options itself.
    author: async () => (await import('./options/CommentOptions')).AuthorOption,
    comments: async () => (await import('./options/CommentOptions')).CommentOptions,
  },
  typing: replyTyping,
} satisfies Feature;
