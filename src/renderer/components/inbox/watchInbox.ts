import { watchTakes } from '../../../core/watchFolder/watchTakes';
import { t } from '../../i18n';
import type { FileReference } from '../../platform/batch';
import { tellIcon } from '../../state/automation/tellIcon';
import { setStatus } from '../../state/frame/status';
import { INBOX_EXTENSIONS, inbox, inboxUi } from '../../state/ocr/inbox';
import { loadWatchFolder } from '../../state/watchFolder/watchFolder';
import type { AppWindow } from '../../window/appWindow';
import { whole } from './whole';

const EVERY_MS = 15_000;
/** The core looks at no more at a time. */
const MOST = 500;

/** Tells of the files that come into the folder. Of all tabs, one does; what is there at the start is known already. */
export async function watchInbox(app: AppWindow, folder: string, signal: AbortSignal) {
  const { batch, tabs } = app.platform;
  tellIcon(app);
  let known: ReadonlySet<string> | undefined;
  /** When another tab was known to do it. */
  let left: number | undefined;

  async function look() {
    const isPrimary = await tabs.isPrimary();
    if (signal.aborted) return;
    app.set(inboxUi, { isPrimary });
    if (!isPrimary) {
      left = Date.now();
      return;
    }
    const files = await batch.listFolder(folder, INBOX_EXTENSIONS);
    const before = known ?? (left === undefined ? undefined : await toldBefore(app, files, left - EVERY_MS));
    const fresh = before ? files.filter(({ location }) => !before.has(location)) : [];
    // A scan that is still being written is told of next time.
    const complete = fresh.length ? await whole(app, fresh) : [];
    if (signal.aborted) return;
    const unfinished = new Set(fresh.filter(file => !complete.includes(file)));
    known = new Set(files.flatMap(file => (unfinished.has(file) ? [] : file.location)));
    const watched = loadWatchFolder();
    const waiting = complete.filter(({ location }) => !watchTakes(location, watched));
    if (waiting.length) announce(app, waiting);
  }

  while (!signal.aborted) {
    // A folder that can't be reached now may be there next time: the dialog says why.
    await look().catch(() => {});
    await new Promise(resolve => setTimeout(resolve, EVERY_MS));
  }
}

/** The scans that the tab before has seen. It may have closed just before it would have looked again. */
async function toldBefore(app: AppWindow, files: readonly FileReference[], time: number) {
  const facts = await app.platform.fileInfo(files.slice(0, MOST).map(({ location }) => location));
  return new Set(files.flatMap(({ location }, index) => ((facts[index]?.modified ?? 0) > time ? [] : location)));
}

function announce(app: AppWindow, files: readonly FileReference[]) {
  const { length } = files;
  const name = files[0]?.name;
  const x = length > 1 ? '…' : '';
  setStatus(
    app,
    t('Boîte de réception : {length} nouvelle(s) numérisation(s) ({name}{x}) — Conversion › Boîte de réception.', {
      length,
      name,
      x,
    }),
  );
  if (app.get(inbox).notify)
    app.platform.tray.notify(
      t('Nouvelle numérisation'),
      t('{length} nouvelle(s) numérisation(s) : {name}{x}', { length, name, x }),
    );
}
