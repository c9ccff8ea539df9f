import { t } from '../i18n';
import type { MessageBox } from '../shell/shell';
import { unopened } from './guard';
import { joinTyped, saveAll } from './keepChanges';
import type { Frame, OpenWindows, Tab } from './records';
import { titleOf } from './strip';
import { maySkipCleaning } from './uncleaned';

/** Tabs with unsaved changes, at least one. */
export type Unsaved = readonly [Tab, ...Tab[]];

interface Closing {
  frame: Frame;
  tabs(): readonly Tab[];
  question(unsaved: Unsaved): MessageBox;
  /** Only the document goes: its page stays, and prints on. */
  pageStays?: boolean;
}

/** Between two looks whether a print still needs its page. */
const PRINT_LOOK_MS = 300;
const SAVE = 0;
const GO_ON = 1;

/**
 * Whether tabs may close: asks about their unsaved changes, saves them if the user likes, and asks about prints and
 * batches that would be lost. The program goes on meanwhile, so the answer counts for the tabs that were named; one that
 * has changed since is asked about too. False also while the window's question is open.
 */
export async function mayClose(windows: OpenWindows, { frame, tabs, question, pageStays }: Closing): Promise<boolean> {
  const { shell, documentAbandoned, isPrinting } = windows;
  if (frame.asking) {
    // Nobody has to wait for a page that hangs: the question comes again.
    for (const { guard, keeping } of frame.tabs) if (guard.hang) keeping?.end(null);
    frame.win.raise();
    return false;
  }
  frame.asking = true;
  try {
    if (await joinTyped(windows, frame, tabs())) return false;
    const [unsaved, uncleaned] = [new Set<Tab>(), new Set<Tab>()];
    const [unprinted, unfinished] = [new Set<Tab>(), new Set<Tab>()];
    for (;;) {
      const [first, ...others] = tabs().filter(tab => isUnsaved(tab) && !unsaved.has(tab));
      // The document of a page that hangs could not be cleaned.
      const redacted = tabs().filter(tab => leavesTraces(tab, unsaved) && !tab.guard.hang && !uncleaned.has(tab));
      const inBatch = !pageStays && tabs().find(tab => tab.isInBatch && !tab.guard.hang && !unfinished.has(tab));
      const printing = !pageStays && tabs().find(tab => isPrinting(tab.view) && !unprinted.has(tab));
      if (first) {
        const answer = await shell.dialogs.message(frame.win, question([first, ...others]));
        if (answer === SAVE && (await saveAll(windows, [first, ...others])) === false) return false;
        if (answer === GO_ON) for (const tab of [first, ...others]) unsaved.add(tab);
        if (answer > GO_ON) return false;
      } else if (redacted.length) {
        if (!(await maySkipCleaning(windows, frame, redacted))) return false;
        for (const tab of redacted) uncleaned.add(tab);
      } else if (printing) {
        if (!(await mayLosePrint(windows, frame, printing))) return false;
        unprinted.add(printing);
      } else if (inBatch) {
        if ((await shell.dialogs.message(frame.win, batchBox())) !== 0) return false;
        unfinished.add(inBatch);
      } else {
        for (const { view } of tabs()) documentAbandoned.emit(view);
        return true;
      }
    }
  } finally {
    frame.asking = false;
  }
}

/** Also while the page has not opened its document yet, as it may with a print that lies nowhere else. */
const isUnsaved = (tab: Tab) =>
  tab.dirty ||
  (!tab.hasDoc &&
    unopened(tab)
      .documents.flat()
      .some(({ unsaved }) => unsaved));

/** A redaction that goes with the changes leaves the file as it was. */
const leavesTraces = (tab: Tab, unsaved: ReadonlySet<Tab>) =>
  tab.hasDoc && !!tab.uncleaned && !(tab.uncleaned === 'unsaved' && unsaved.has(tab));

export const unsavedBox = (goOn: string, message: string, detail?: string): MessageBox => ({
  kind: 'warning',
  title: t('Modifications non enregistrées'),
  message,
  ...(detail && { detail }),
  buttons: [t('Enregistrer'), goOn, t('Annuler')],
});

export const titlesOf = (windows: OpenWindows, unsaved: Unsaved) =>
  unsaved.map(tab => titleOf(windows, tab)).join('\n');

/** True too once the printer has all sheets: the question goes by itself then. */
async function mayLosePrint(windows: OpenWindows, frame: Frame, tab: Tab): Promise<boolean> {
  const over = new AbortController();
  const timer = setInterval(() => windows.isPrinting(tab.view) || over.abort(), PRINT_LOOK_MS);
  const box = { ...printingBox(windows, tab), settled: over.signal };
  const answer = await windows.shell.dialogs.message(frame.win, box).finally(() => clearInterval(timer));
  return answer === 0 || over.signal.aborted;
}

const printingBox = (windows: OpenWindows, tab: Tab): MessageBox => ({
  kind: 'warning',
  title: t('Impression en cours'),
  message: t('« {title} » est en cours d’impression : si vous fermez maintenant, rien ne sera imprimé.', {
    title: titleOf(windows, tab),
  }),
  buttons: [t('Fermer sans imprimer'), t('Annuler')],
  main: 1,
  cancel: 1,
});

const batchBox = (): MessageBox => ({
  kind: 'warning',
  title: t('Traitement par lots en cours'),
  message: t(
    'Des fichiers sont en cours de traitement : si vous fermez maintenant, ceux qui restent ne seront pas traités.',
  ),
  buttons: [t('Fermer sans attendre'), t('Annuler')],
  main: 1,
  cancel: 1,
});
