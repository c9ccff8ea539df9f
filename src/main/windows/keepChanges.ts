import type { KeepChanges } from '../../bridge/tabs';
import { tellPage } from '../shell/serve';
import { allTabs, frameOf, type OpenWindows, type Tab } from './records';
import { activate } from './showing';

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
 * What the user has typed a moment ago counts, too. Answers whether a tab stays to be read: it has just told him something
 * about its document, and comes to the front.
 */
export async function joinTyped(windows: OpenWindows, tabs: readonly Tab[]): Promise<boolean> {
  const asked = tabs.filter(({ hasDoc, follows, guard }) => hasDoc && !follows && !guard.hang);
  const kept = await all(windows, asked, 'join', LONGEST_JOINING);
  const told = asked.find((tab, index) => kept?.[index] === false && tab.hasDoc && !tab.dirty);
  const frame = told && frameOf(windows, told);
  if (!frame) return false;
  if (frame.active !== told) activate(windows, frame, told);
  return true;
}

/** The program ends without a question, as at the end of the user's session: the next start offers the copies. */
export const keepCopies = (windows: OpenWindows) =>
  all(
    windows,
    allTabs(windows).flatMap(({ tab }) => (tab.dirty ? tab : [])),
    'copy',
    LONGEST_COPYING,
  );

async function all(windows: OpenWindows, tabs: readonly Tab[], how: KeepChanges, longest: number) {
  const tooLate = new Promise<undefined>(resolve => setTimeout(() => resolve(undefined), longest).unref());
  return Promise.race([Promise.all(tabs.map(tab => keepChanges(windows, tab, how))), tooLate]);
}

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
