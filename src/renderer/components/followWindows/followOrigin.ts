import type { FollowState } from '../../../bridge/followWindows';
import { createQueue } from '../../../shared/queue';
import { t } from '../../i18n';
import { describeLoadError } from '../../pdf/opening/describeLoadError';
import { binaries } from '../../state/comments/comments';
import { type DocumentSnapshot, documentState, hasDoc } from '../../state/document/document';
import { windowNumber } from '../../state/frame/frame';
import { setStatus } from '../../state/frame/status';
import { redactionTraces } from '../../state/redaction/redactionTraces';
import type { AppWindow } from '../../window/appWindow';
import { showTab } from '../files/opening/openDocuments';
import { showView } from '../files/opening/openingView';
import { receivedExtras } from './followExtras';
import { followPages } from './followMessages';

/** Makes this window show the document of the tab that it was opened for. */
export function followOrigin(app: AppWindow) {
  const { follow } = app.platform;
  const inTurn = createQueue();
  /** Null while it waits for the whole document. */
  let known: DocumentSnapshot | null = null;

  async function askForAll() {
    known = null;
    const answer = await follow.start().catch(() => null);
    if (answer) app.set(windowNumber, { number: answer.copy });
    else follow.close();
  }

  async function apply(sent: FollowState) {
    const { full, sources, title, view } = sent;
    for (const [id, bytes] of sent.binaries ?? []) binaries.put(id, bytes);
    if (!full && !known) return;
    const [pages, extras] = [followPages(known?.pages ?? [], sent.pages), receivedExtras(sent) ?? known?.extras];
    if (!pages || !extras) return askForAll();
    const isFirst = !app.get(hasDoc);
    try {
      await app.doc.mirror({ sources, pages, extras, title });
      app.set(redactionTraces, { removed: sent.removedTexts ?? [] });
      known = { pages, extras };
      if (isFirst && view) showView(app, view);
      if (isFirst) void showTab(app);
    } catch (error) {
      known = null;
      setStatus(app, t('Document de la fenêtre d’origine non affiché : {x}', { x: describeLoadError(error) }));
      // The whole document that can't be shown would only fail again.
      if (!full) await askForAll();
    }
  }

  app.set(documentState, { following: true });
  const stop = follow.onState(state => void inTurn(() => apply(state)));
  void askForAll();
  return stop;
}
