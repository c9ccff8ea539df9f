import { t } from '../../i18n';
import type { FileReference } from '../../platform/batch';
import { setStatus } from '../../state/frame/status';
import { INBOX_EXTENSIONS } from '../../state/ocr/inbox';
import type { AppWindow } from '../../window/appWindow';
import { whole } from './whole';

const EVERY_MS = 15_000;

/** Tells of the files that come into the folder. Of all tabs, one does; what is there at the start is known already. */
export async function watchInbox(app: AppWindow, folder: string, signal: AbortSignal) {
  const { batch, tabs } = app.platform;
  let known: ReadonlySet<string> | undefined;

  async function look() {
    if (!(await tabs.isPrimary())) return;
    const files = await batch.listFolder(folder, INBOX_EXTENSIONS);
    const before = known;
    const fresh = before ? files.filter(({ location }) => !before.has(location)) : [];
    // One that the scanner is still writing is told of next time.
    const complete = fresh.length ? await whole(app, fresh) : [];
    if (signal.aborted) return;
    const unfinished = new Set(fresh.filter(file => !complete.includes(file)));
    known = new Set(files.flatMap(file => (unfinished.has(file) ? [] : file.location)));
    if (complete.length) announce(app, complete);
  }

  while (!signal.aborted) {
    // A folder that can't be reached now may be there next time: the dialog says why.
    await look().catch(() => {});
    await new Promise(resolve => setTimeout(resolve, EVERY_MS));
  }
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
}
