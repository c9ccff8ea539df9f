import type { DocumentElsewhere, DocumentToOpen, PlatformFile } from '../../bridge/documents';
import { extensionOf } from '../../core/document/canOpenAttachment';
import { t } from '../i18n';
import { tellPage } from '../shell/serve';
import type { View } from '../shell/shell';
import { openedNothing } from './arrivals';
import { notOpened } from './notOpened';
import { showWhereOpen } from './openFiles';
import { addTab, createFrame, newFrame, placeForNext } from './opening';
import {
  allTabs,
  frontFrame,
  type OpenWindows,
  ownerOf,
  type PendingDocuments,
  type ReturningDocument,
  type Tab,
} from './records';
import { showTab } from './showing';

/** The page makes a PDF of it first, or says why it can't. */
const isToConvert = (path: string) => !['', 'pdf'].includes(extensionOf(path));

/** What waits for a tab's page, once. From now on the page gets everything at once. */
export function takePending(windows: OpenWindows, page: View): PendingDocuments | null {
  const tab = ownerOf(windows, page)?.tab;
  if (!tab) return null;
  const { pending, errand } = tab;
  if (errand) errand.taken = pending;
  tab.pending = { paths: [], documents: [], commands: [] };
  tab.page = 'started';
  return pending;
}

/** The page of the spare tab waits here until it is needed. */
export const whenTaken = async ({ spare }: OpenWindows, page: View) => spare?.tab.view === page && spare.taken;

/**
 * The documents that a page starts with: of several PDF files the first that can be read. It sends the others elsewhere
 * by itself, and makes PDFs of those that are none. Those that can't be read are reported.
 */
export async function initialDocuments(windows: OpenWindows, page: View): Promise<DocumentToOpen[]> {
  await whenTaken(windows, page);
  const pending = takePending(windows, page);
  if (!pending) return [];
  for (const command of pending.commands) tellPage(page, 'onRunCommand', command);

  const paths = pending.paths.filter(path => !isToConvert(path));
  const toConvert = pending.paths.filter(isToConvert);
  const failures: string[] = [];
  const returned = pending.returning && (await returnDocument(windows, page, pending.returning, failures));
  const documents = [...(returned ? [[returned]] : []), ...pending.documents];
  while (!documents.length && paths.length) {
    const path = paths.shift() ?? '';
    if (await showWhereOpen(windows, page, path)) continue;
    await windows.readPdf(path).then(
      ({ path: location, ...file }) => documents.push([{ ...file, location }]),
      ({ message }) => failures.push(message),
    );
  }
  const tab = ownerOf(windows, page)?.tab;
  if (tab?.errand) tab.errand.taken = { ...pending, paths: pending.paths.filter(path => !paths.includes(path)) };
  // Conversions take a while: the tab does not go because nothing has opened in it yet.
  if (tab && toConvert.length) tab.errand = undefined;
  if (paths.length || toConvert.length) tellPage(page, 'onOpenPaths', [...paths, ...toConvert]);
  if (failures.length) notOpened(windows, failures);
  if (tab && failures.length && !documents.length) openedNothing(windows, tab);
  return documents;
}

/** From the recovery copy of the page that the browser has closed, or else as it is on disk. */
async function returnDocument(
  { copyOf, readPdf }: OpenWindows,
  page: View,
  { name, location, dirty }: ReturningDocument,
  failures: string[],
): Promise<PlatformFile | undefined> {
  const copy = await copyOf(page).catch(() => undefined);
  if (copy) return { ...copy, ...(location && { interrupted: { location, dirty: false } }) };
  if (!location) {
    failures.push(
      t('« {name} » n’a jamais été enregistré : le navigateur a fermé son onglet, et il n’en reste aucune copie.', {
        name,
      }),
    );
    return undefined;
  }
  return readPdf(location).then(
    ({ path: _, ...file }) => ({ ...file, location, interrupted: { location, dirty } }),
    ({ message }) => void failures.push(message),
  );
}

/** Files given to the running program. Without any, a window only comes forward. */
export function openFromExplorer(windows: OpenWindows, paths: readonly string[]) {
  const frame = frontFrame(windows);
  // A window still hidden comes by itself once its page has loaded.
  if (frame?.win.visible) frame.win.raise();
  if (paths.length || !frame) handOver(windows, { paths });
}

/** What the core itself has for the user: in a tab of its own, but for a window that is just opening. Returns its page. */
export function openDocument(windows: OpenWindows, file: PlatformFile): View {
  const frame = frontFrame(windows) ?? newFrame(windows);
  let tab = frame.active;
  if (tab?.page === 'loading') tab.pending = { ...tab.pending, documents: [...tab.pending.documents, [file]] };
  else tab = addTab(windows, frame, { documents: [[file]] });
  if (frame.win.visible) frame.win.raise();
  return tab.view;
}

/** Runs a command in the tab in front. */
export const sendCommand = (windows: OpenWindows, command: string) => handOver(windows, { commands: [command] });

/** Runs it in the tab of this page, which comes to the front. */
export async function sendCommandTo(windows: OpenWindows, page: View, command: string) {
  await showTab(windows, page);
  const tab = ownerOf(windows, page)?.tab;
  if (tab && tab.page !== 'failed') giveTo(tab, { commands: [command] });
}

/** To the tab in front. Instead of a dead page, a new tab gets it. */
function handOver(windows: OpenWindows, given: Partial<PendingDocuments>) {
  const frame = frontFrame(windows);
  const tab = frame?.active;
  if (!frame) createFrame(windows, given);
  else if (!tab || tab.page === 'failed') addTab(windows, frame, given);
  else giveTo(tab, given);
}

/** What comes while its page loads waits there. */
function giveTo(tab: Tab, { paths = [], commands = [] }: Partial<PendingDocuments>) {
  const { pending, view } = tab;
  if (tab.page === 'loading') {
    tab.pending = {
      ...pending,
      paths: [...pending.paths, ...paths],
      commands: [...pending.commands, ...commands],
    };
    return;
  }
  if (paths.length) tellPage(view, 'onOpenPaths', [...paths]);
  for (const command of commands) tellPage(view, 'onRunCommand', command);
}

/** Each in a tab after the one shown, the last one then shown, or in a window of its own. */
export function openElsewhere(
  windows: OpenWindows,
  page: View,
  wanted: readonly Partial<PendingDocuments>[],
  mode: 'windows' | 'tabs',
) {
  const frame = mode === 'tabs' && ownerOf(windows, page)?.frame;
  if (!frame) {
    for (const pending of wanted) createFrame(windows, pending);
    return;
  }
  const at = placeForNext(frame);
  // The last one is waited for: it is the first to load.
  for (const pending of wanted.toReversed()) addTab(windows, frame, pending, undefined, at);
}

const documentsBesides = (windows: OpenWindows, page: View) =>
  allTabs(windows)
    .map(({ tab }) => tab)
    .filter(tab => tab.hasDoc && !tab.follows && tab.view !== page);

export const openDocumentsBesides = (windows: OpenWindows, page: View): DocumentElsewhere[] =>
  documentsBesides(windows, page).map(({ title, location, dirty }) => ({
    title,
    ...(location && { location }),
    dirty,
  }));

/** Runs a command in every other tab that holds a document; how many were told. */
export function broadcastCommand(windows: OpenWindows, page: View, command: string): number {
  const tabs = documentsBesides(windows, page);
  for (const { view } of tabs) tellPage(view, 'onRunCommand', command);
  return tabs.length;
}
