import { newPageId } from '../../../core/document/pageRef';
import type { CommandId } from '../../commands';
import { t } from '../../i18n';
import { additions } from '../../state/advancedEditor/editorUi';
import { textFlow } from '../../state/advancedEditor/textFlow';
import { documentState } from '../../state/document/document';
import { advancedEditor } from '../../state/frame/frame';
import { setStatus } from '../../state/frame/status';
import { finishTyping } from '../../state/typing/typing';
import type { AppWindow } from '../../window/appWindow';
import { until } from '../../window/slices';
import { askConfirm } from '../kit/prompts';
import { writeOut } from './layout/laidOutPages';
import { whatWasWritten } from './layout/whatWasWritten';

export function close(app: AppWindow) {
  app.get(textFlow).follower?.stop();
  app.set(advancedEditor, { editor: null, draft: null });
  app.set(textFlow, textFlow.load());
}

/** Until it is known where all text stands, and what lies on it. Nothing when that is so already. */
function prepare(app: AppWindow): Promise<void> | undefined {
  finishTyping(app);
  const { follower, pages } = app.get(textFlow);
  const settling = follower?.settle();
  const needsComments = pages.size > 0 && !app.get(documentState).commentsRead;
  if (!settling && !needsComments) return undefined;
  return (async () => {
    await settling;
    if (needsComments) await until(app, documentState, ({ commentsRead }) => commentsRead);
    // One may have gone on typing.
    await prepare(app);
  })();
}

/** All in one change: one undo takes it back. */
function end(app: AppWindow) {
  const { beforeDraft, extras, pages: present } = app.get(documentState);
  if (!beforeDraft) return;
  const pages = app.get(writeOut)(present, newPageId);
  const written = whatWasWritten(beforeDraft.pages, present, pages, app.get(additions));
  const isChanged = written !== null || extras !== beforeDraft.extras;
  app.doc.endDraft(isChanged ? { pages, extras } : beforeDraft);
  close(app);
  setStatus(app, written ?? t('Aucune modification dans l’éditeur avancé.'));
}

/** The same for a save that asks for the document. It fails where something can't be prepared. */
export function finishForSave(app: AppWindow): void | Promise<void> {
  const coming = prepare(app);
  return coming ? coming.then(() => end(app)) : end(app);
}

/**
 * The document takes over all that was done, as one step. Then the command runs. Where something can't be prepared, the
 * editor stays, and all that was done in it.
 */
export async function finish(app: AppWindow, then?: CommandId) {
  const coming = prepare(app);
  if (coming && !(await app.run(t('éditeur avancé'), () => coming))) return;
  end(app);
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
