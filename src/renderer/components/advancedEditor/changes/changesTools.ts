import { t } from '../../../i18n';
import { editorUi, say } from '../../../state/advancedEditor/editorUi';
import { toggleFollowing } from '../../../state/advancedEditor/following';
import type { AppWindow } from '../../../window/appWindow';
import type { EditorTools } from '../tools';

function toggleTracking(app: AppWindow) {
  if (!toggleFollowing(app))
    return say(app, t('Suivi des modifications désactivé (les changements notés restent dans le volet Suivi).'));
  app.set(editorUi, { pane: 'track' });
  say(app, t('Suivi des modifications activé : les changements sont listés dans le volet Suivi.'));
}

/** What follows changes, and replaces texts. */
export const changesTools: EditorTools = {
  tracking: toggleTracking,
  replace: app => app.set(editorUi, { dialog: 'replace' }),
};
