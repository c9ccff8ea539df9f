import type { DocumentElsewhere, DocumentToOpen } from '../../bridge/documents';
import { t } from '../i18n';
import { tellPage } from '../shell/serve';
import type { View } from '../shell/shell';
import { addTab, createFrame } from './opening';
import { allTabs, type OpenWindows, ownerOf, type PendingDocuments } from './records';
import { whenVisible } from './showing';

/** What waits for a tab's page, once. From now on the page gets everything at once. */
export function takePending(windows: OpenWindows, page: View): PendingDocuments | null {
  const tab = ownerOf(windows, page)?.tab;
  if (!tab) return null;
  const { pending } = tab;
  tab.pending = { paths: [], documents: [], commands: [] };
  tab.page = 'started';
  return pending;
}

/** The documents that a page starts with. Files that cannot be read are reported, the others open. */
export async function initialDocuments(windows: OpenWindows, page: View): Promise<DocumentToOpen[]> {
  const pending = takePending(windows, page);
  if (!pending) return [];
  for (const command of pending.commands) tellPage(page, 'onRunCommand', command);

  const read = await Promise.allSettled(pending.paths.map(path => windows.readPdf(path)));
  const failures = read.filter(result => result.status === 'rejected').map(({ reason }) => reason);
  if (failures.length) void reportUnreadable(windows, page, failures);
  const files = read.filter(result => result.status === 'fulfilled').map(({ value }) => value);
  return [...pending.documents, ...files.map(({ name, bytes, path }) => [{ name, bytes, location: path }])];
}

async function reportUnreadable(windows: OpenWindows, page: View, failures: Error[]) {
  const frame = ownerOf(windows, page)?.frame;
  if (frame) await whenVisible(frame);
  await windows.shell.dialogs.message(page.window, {
    kind: 'error',
    title: t('Ouverture impossible'),
    message: failures.map(({ message }) => message).join('\n'),
    buttons: [t('OK')],
  });
}

/** Files given to the running program. Without any, a window only comes forward. */
export function openFromExplorer(windows: OpenWindows, paths: readonly string[]) {
  const frame = frontFrame(windows);
  // A window still hidden comes by itself once its page has loaded.
  if (frame?.win.visible) frame.win.raise();
  if (paths.length || !frame) handOver(windows, { paths });
}

/** Runs a command in the tab in front. */
export const sendCommand = (windows: OpenWindows, command: string) => handOver(windows, { commands: [command] });

const frontFrame = ({ focused, frames }: OpenWindows) => focused ?? frames.at(-1);

/** To the tab in front; what comes while its page loads waits there. Instead of a dead page, a new tab gets it. */
function handOver(windows: OpenWindows, { paths = [], commands = [] }: Partial<PendingDocuments>) {
  const frame = frontFrame(windows);
  const tab = frame?.active;
  if (!frame) {
    createFrame(windows, { paths, commands });
  } else if (!tab || tab.page === 'failed') {
    addTab(windows, frame, { paths, commands });
  } else if (tab.page === 'loading') {
    const { pending } = tab;
    tab.pending = {
      ...pending,
      paths: [...pending.paths, ...paths],
      commands: [...pending.commands, ...commands],
    };
  } else {
    if (paths.length) tellPage(tab.view, 'onOpenPaths', [...paths]);
    for (const command of commands) tellPage(tab.view, 'onRunCommand', command);
  }
}

/** Each document in a tab after the one shown, the last one then shown, or in a window of its own. */
export function openElsewhere(windows: OpenWindows, page: View, documents: DocumentToOpen[], mode: 'windows' | 'tabs') {
  for (const document of documents.filter(files => files.length)) {
    const frame = mode === 'tabs' && ownerOf(windows, page)?.frame;
    if (frame) addTab(windows, frame, { documents: [document] });
    else createFrame(windows, { documents: [document] });
  }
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
