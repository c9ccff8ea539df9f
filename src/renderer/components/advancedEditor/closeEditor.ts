import type { CommandId } from '../../commands';
import { t } from '../../i18n';
import { laidOutPages } from '../../state/advancedEditor/editorUi';
import { documentState } from '../../state/document/document';
import { advancedEditor } from '../../state/frame/frame';
import { setStatus } from '../../state/frame/status';
import { finishTyping } from '../../state/typing/typing';
import type { AppWindow } from '../../window/appWindow';
import { askConfirm } from '../kit/prompts';

const close = (app: AppWindow) => app.set(advancedEditor, { editor: null, draft: null });

/** The document takes over all that was done, as one step. Then the command runs. */
export function finish(app: AppWindow, then?: CommandId) {
  finishTyping(app);
  const { beforeDraft, extras, pages: present } = app.get(documentState);
  const pages = app.get(laidOutPages);
  const isChanged = pages !== present || present !== beforeDraft?.pages;
  app.doc.endDraft(isChanged ? { pages, extras } : beforeDraft);
  close(app);
  setStatus(app, isChanged ? '' : t('Aucune modification dans l’éditeur avancé.'));
  if (then) app.command(then);
}

/** All is again as it was when the editor was opened. */
export async function abandon(app: AppWindow) {
  finishTyping(app);
  const { beforeDraft, snapshot } = app.get(documentState);
  const isSure =
    snapshot === beforeDraft ||
    (await askConfirm({
      title: t('Abandonner les modifications'),
      message: t('Abandonner les modifications faites dans l’éditeur avancé ?'),
      confirm: t('Abandonner'),
    }));
  if (!isSure) return;
  app.doc.endDraft();
  close(app);
}
