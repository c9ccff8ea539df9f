import type { KeepChanges } from '../../bridge/tabs';
import { t } from '../i18n';
import { tellPage } from '../shell/serve';
import type { MessageBox } from '../shell/shell';
import { allTabs, type Frame, frameOf, type OpenWindows, type Tab } from './records';
import { activate } from './showing';
import { titleOf } from './strip';

/** In ms. The user waits for his question, and the system that ends the session not for long. */
const LONGEST_JOINING = 2000;
const LONGEST_COPYING = 3000;

/**
 * Lets pages save their documents, one after the other, each in front: it may ask the user something. False as soon as one
 * is not saved; null when its page no longer answers and the user asks to close once more.
 */
export async function saveAll(windows: OpenWindows, tabs: readonly Tab[]): Promise<boolean | null> {
  for (const tab of tabs) {
    const frame = frameOf(windows, tab);
    if (!frame) continue;
    // The tab has failed meanwhile, and brings its document back from the recovery copy.
    if (!tab.hasDoc) return false;
    if (!tab.dirty) continue;
    if (frame.active !== tab) activate(windows, frame, tab);
    const kept = await keepChanges(windows, tab, 'save');
    if (!kept) return kept;
  }
  return true;
}

/**
 * What the user has typed a moment ago counts, too. Answers whether the tabs stay: one has just told him something about its
 * document, and comes to the front, or one doesn't answer, and he would rather wait for it.
 */
export async function joinTyped(windows: OpenWindows, { win }: Frame, tabs: readonly Tab[]): Promise<boolean> {
  const asked = tabs.filter(({ hasDoc, follows, guard }) => hasDoc && !follows && !guard.hang?.onDialog);
  const answers = new Map<Tab, boolean>();
  const joining = asked.map(async tab => {
    const kept = await keepChanges(windows, tab, 'join');
    if (kept !== null) answers.set(tab, kept);
  });
  // Nobody has to wait for a page that hangs.
  await inTime(Promise.all(joining.filter((_, index) => !asked[index]?.guard.hang)), LONGEST_JOINING);
  for (const [index, tab] of asked.entries()) {
    const isSilent = () => tab.hasDoc && !answers.has(tab);
    // Where changes are known, the user is asked about them anyway.
    if (!isSilent() || tab.dirty) continue;
    const over = new AbortController();
    void joining[index]?.then(() => isSilent() || over.abort());
    const box = { ...silentBox(titleOf(windows, tab)), settled: over.signal };
    if ((await windows.shell.dialogs.message(win, box)) !== 0 && !over.signal.aborted) return true;
  }
  const told = asked.find(tab => answers.get(tab) === false && tab.hasDoc && !tab.dirty);
  const frame = told && frameOf(windows, told);
  if (!frame) return false;
  if (frame.active !== told) activate(windows, frame, told);
  return true;
}

const silentBox = (title: string): MessageBox => ({
  kind: 'warning',
  title: t('Modifications non enregistrées'),
  message: t(
    '« {title} » est encore occupé : si vous fermez maintenant, ce que vous venez d’y taper peut être perdu.',
    { title },
  ),
  buttons: [t('Fermer sans attendre'), t('Annuler')],
  main: 1,
  cancel: 1,
});

/** The program ends without a question, as at the end of the user's session: the next start offers the copies. */
export function keepCopies(windows: OpenWindows) {
  const unsaved = allTabs(windows).filter(({ tab }) => tab.dirty);
  return inTime(Promise.all(unsaved.map(({ tab }) => keepChanges(windows, tab, 'copy'))), LONGEST_COPYING);
}

const inTime = (done: Promise<unknown>, longest: number) =>
  Promise.race([done, new Promise<void>(resolve => setTimeout(resolve, longest).unref())]);

/** Answers whether the page may close now: without changes, it may still have something to tell. */
function keepChanges({ documentLost }: OpenWindows, tab: Tab, how: KeepChanges): Promise<boolean | null> {
  tab.keeping?.end(null);
  return new Promise(resolve => {
    const off = documentLost.on(page => page === tab.view && tab.keeping?.end(false));
    tab.keeping = {
      how,
      end(kept) {
        off();
        tab.keeping = undefined;
        resolve(kept);
      },
    };
    tellPage(tab.view, 'onKeepChanges', how);
  });
}
