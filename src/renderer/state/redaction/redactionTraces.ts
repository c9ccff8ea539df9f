// What the last redactions have removed, and where that still stands. It is kept in memory alone, and never written down.
import type { Trace } from '../../../core/redaction/traces/trace';
import { t } from '../../i18n';
import { reportError } from '../../startUp';
import type { AppWindow } from '../../window/appWindow';
import { defineSlice, until } from '../../window/slices';
import { type DocumentSnapshot, documentTitle } from '../document/document';
import { openedBy } from '../document/encryption';
import { setStatus, status } from '../frame/status';
import { redactionNote } from './redaction';

const NOTHING = {
  removed: [] as readonly string[],
  /** Shown until the user closes their window. */
  traces: [] as readonly Trace[],
  /** While they are being looked for. */
  looking: null as AbortController | null,
};

export const redactionTraces = defineSlice(NOTHING);

export function forgetTraces(app: AppWindow) {
  app.get(redactionTraces).looking?.abort();
  app.set(redactionTraces, NOTHING);
}

/** The user has seen them. The words are looked for again after the next redaction. */
export function closeTraces(app: AppWindow) {
  app.get(redactionTraces).looking?.abort();
  app.set(redactionTraces, { traces: [], looking: null });
}

/** Once they have been looked for. */
export async function showsTraces(app: AppWindow) {
  await until(app, redactionTraces, ({ looking }) => !looking);
  return app.get(redactionTraces).traces.length > 0;
}

/**
 * Looks in the file that was written of the state `at` for what this redaction and those before it have removed. It takes a
 * while in a long document, so nobody waits for it: the sentence that says what was done gets longer, or a window opens.
 */
export async function followTraces(
  app: AppWindow,
  { bytes, removedTexts }: { bytes: Uint8Array; removedTexts: readonly string[] },
  at: DocumentSnapshot,
) {
  const before = app.get(redactionTraces);
  const removed = [...before.removed, ...removedTexts];
  // After a save without a redaction, only those that are still shown are looked at again.
  if (!removedTexts.length && !before.traces.length) return;
  before.looking?.abort();
  const looking = new AbortController();
  app.set(redactionTraces, { removed, looking });
  const { message } = app.get(status);
  try {
    const { tracesInWorker } = await import('../../pdf/building/tracesInWorker');
    const file = { bytes, fileName: app.get(documentTitle), password: await openedBy(app, at.extras) };
    const { traces, isClean, unreadPages, hasAttachments } = await tracesInWorker(file, removed, looking.signal);
    if (looking.signal.aborted) return;
    if (traces.length) app.set(redactionNote, { isTold: true });
    app.set(redactionTraces, { traces, looking: null });
    // The user has gone on meanwhile.
    if (app.get(status).message !== message) return;
    const unread = [
      unreadPages.length && t('{count} page(s) sans texte lisible', { count: unreadPages.length }),
      hasAttachments && t('les fichiers joints'),
    ].filter(Boolean);
    if (traces.length)
      setStatus(app, `${message} — ${t('Des mots caviardés se lisent encore ailleurs : la liste les montre.')}`);
    else if (isClean)
      setStatus(app, `${message} — ${t('Les mots caviardés ne se lisent plus nulle part dans le document.')}`);
    else if (unread.length)
      setStatus(app, `${message} — ${t('À vérifier vous-même : {list}.', { list: unread.join(', ') })}`);
  } catch (error) {
    if (looking.signal.aborted) return;
    app.set(redactionTraces, { looking: null });
    // What it says may hold one of them.
    reportError(t('recherche des mots caviardés'), error instanceof Error ? error.name : 'Error');
  }
}
