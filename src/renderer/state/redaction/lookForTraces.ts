// Looks for what the redactions have removed in what is written. Loaded with the first file for which that matters.
import { pageSpans } from '../../../core/document/pageSpans';
import { nothingSought, type TraceReport } from '../../../core/redaction/traces/trace';
import { t } from '../../i18n';
import { reportError } from '../../startUp';
import type { AppWindow } from '../../window/appWindow';
import { until } from '../../window/slices';
import { type DocumentSnapshot, documentState, documentTitle } from '../document/document';
import { openedBy } from '../document/encryption';
import { setNotice, setStatus, status } from '../frame/status';
import { redactionNote } from './redaction';
import { allRemoved, isSought, redactionTraces, type ToldCopy } from './redactionTraces';

/** The document was made of one that was redacted in another tab: the user is told here, where the places are. */
export function lookInSource(app: AppWindow) {
  const { snapshot, sources } = app.get(documentState);
  const [source] = sources;
  if (source) void followTraces(app, { bytes: source.bytes, removedTexts: [] }, snapshot);
}

/**
 * Looks in the file that was written of the state `at` for what this redaction and those before it have removed. It takes a
 * while in a long document, so nobody waits for it: the sentence that says what was done gets longer, or a window opens.
 * With `isNewFile`, the user is told again: another one leaves than the one he has read of.
 */
export async function followTraces(
  app: AppWindow,
  { bytes, removedTexts }: { bytes: Uint8Array; removedTexts: readonly string[] },
  at: DocumentSnapshot,
  { isNewFile = false } = {},
) {
  const before = app.get(redactionTraces);
  const removed = [...before.removed, ...removedTexts];
  // After a save without a redaction, only those that are still shown are looked at again, or those of a copy in their place.
  const isSeen = before.traces.length > 0 && (!before.copy || before.areLeft);
  if (!removedTexts.length && !isSeen && !before.areNew && !(isNewFile && removed.length)) return;
  before.looking?.abort();
  const looking = new AbortController();
  app.set(redactionTraces, { removed, areNew: false, looking });
  const { message } = app.get(status);
  try {
    const { tracesInWorker } = await import('../../pdf/building/tracesInWorker');
    const file = { bytes, fileName: app.get(documentTitle), password: await openedBy(app, at.extras) };
    const report = await tracesInWorker(file, removed, looking.signal);
    if (looking.signal.aborted) return;
    const { traces } = report;
    if (traces.length) app.set(redactionNote, { isTold: true });
    app.set(redactionTraces, { traces, copy: null, areLeft: traces.length > 0, looking: null });
    addToStatus(app, message, outcome(report));
  } catch (error) {
    if (looking.signal.aborted) return;
    app.set(redactionTraces, { looking: null });
    noteFailure(error);
  }
}

/** Nothing once the user has gone on. */
function addToStatus(app: AppWindow, message: string, sentence: string) {
  if (sentence && app.get(status).message === message) setStatus(app, [message, sentence].filter(Boolean).join(' — '));
}

/** Of the document, or of the copy with this name. */
function outcome({ traces, isClean, unreadPages, hasAttachments }: TraceReport, copy?: string) {
  if (traces.length) return t('Des mots caviardés se lisent encore ailleurs : la liste les montre.');
  if (isClean)
    return copy === undefined
      ? t('Les mots caviardés ne se lisent plus nulle part dans le document.')
      : t('Les mots caviardés ne se lisent nulle part dans « {copy} ».', { copy });
  const unread = [
    unreadPages.length &&
      t('ce qui n’est pas lisible page(s) {pages}', { pages: pageSpans(unreadPages.map(index => index + 1)) }),
    hasAttachments && t('les fichiers joints'),
  ].filter(Boolean);
  return unread.length ? t('À vérifier vous-même : {list}.', { list: unread.join(', ') }) : '';
}

/** What it says may hold one of the words. */
const noteFailure = (error: unknown) =>
  reportError(t('recherche des mots caviardés'), error instanceof Error ? error.name : 'Error');

export interface LeavingFile {
  /** With its ending. */
  name: string;
  bytes: Uint8Array;
  /** What its own redactions have taken out: the document may still have that under its marks. */
  removedTexts: readonly string[];
  /** Its pages are those of the document, in their order. */
  isWhole?: boolean;
}

/**
 * What a file that leaves still tells of what was redacted, in it or in the document before. Null when that can't be found
 * out.
 */
export async function tracesIn(
  app: AppWindow,
  { name: fileName, bytes, removedTexts }: LeavingFile,
  signal?: AbortSignal,
): Promise<TraceReport | null> {
  if (!isSought(app, removedTexts)) return nothingSought;
  try {
    const { tracesInWorker } = await import('../../pdf/building/tracesInWorker');
    const password = await openedBy(app, app.get(documentState).extras);
    return await tracesInWorker({ bytes, fileName, password }, allRemoved(app, removedTexts), signal);
  } catch (error) {
    signal?.throwIfAborted();
    noteFailure(error);
    return null;
  }
}

/** Shows what a copy tells, once it is written and has been looked through. Nobody waits for that. */
export async function tellTraces(app: AppWindow, copy: ToldCopy, search: Promise<TraceReport | null>) {
  const { edition } = app.get(documentState);
  const { message } = app.get(status);
  const count = (change: number) =>
    app.set(redactionTraces, { copiesLooked: app.get(redactionTraces).copiesLooked + change });
  count(1);
  try {
    const report = await search;
    // A save of the document may be looked through, too: what is said last stays.
    await until(app, redactionTraces, ({ looking }) => !looking);
    if (app.get(documentState).edition !== edition) return;
    if (!report) return setNotice(app, uncheckedText(copy.name));
    if (report.traces.length) app.set(redactionTraces, { traces: report.traces, copy });
    addToStatus(app, message, outcome(report, copy.name));
  } finally {
    count(-1);
  }
}

export const uncheckedText = (name: string) =>
  t('Les mots caviardés n’ont pas pu être recherchés dans « {name} » : vérifiez ce fichier vous-même.', { name });
