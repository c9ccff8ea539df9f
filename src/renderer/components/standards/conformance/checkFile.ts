import type { ConformanceTarget } from '../../../../core/standards/reports/conformance';
import { fileName } from '../../../../shared/fileName';
import { t } from '../../../i18n';
import { openToCheck } from '../../../pdf/conformance/openToCheck';
import { unlessAborted } from '../../../pdf/workers/unlessAborted';
import { documentState } from '../../../state/document/document';
import { openedBy } from '../../../state/document/encryption';
import { standardsUi } from '../../../state/standards/standardsUi';
import type { AppWindow } from '../../../window/appWindow';

/** Measures the document's file as it is on the disk, whatever was changed since. */
export const checkFileConformance = (app: AppWindow) =>
  app.run(
    t('vérification de conformité'),
    async app => {
      // A long one is read for some seconds before its first page is checked.
      app.track(() => t('Lecture du fichier…'))(0, 1);
      const found = await storedFile(app);
      if (!found) return;
      const { signal } = app;
      const tellPage = app.track(t('Vérification des pages'));
      const onPage = (done: number, total: number) => signal.aborted || tellPage(done, total);
      const opened = await openToCheck(found.bytes, await passwordsOf(app), { signal, onPage });
      const report = await unlessAborted(signal, opened.check('auto'));
      closeCheck(app);
      app.set(standardsUi, { checked: { name: found.name, opened, target: 'auto', report, isBusy: false } });
    },
    { isBrief: true },
  );

/** What was never saved, or is no longer there, is as it was opened. */
async function storedFile(app: AppWindow) {
  const { file, sources } = app.get(documentState);
  const [source] = sources;
  const location = file?.location;
  const read = location ? await app.platform.readFile(location).catch(() => undefined) : undefined;
  return read ? { name: fileName(location as string), bytes: read.bytes } : source;
}

/** The passwords by which the file was opened or saved. */
async function passwordsOf(app: AppWindow) {
  const { sources, extras } = app.get(documentState);
  const [source] = sources;
  const known = [source?.password, source?.ownerPassword, await openedBy(app, extras), extras.security?.ownerPassword];
  return [...new Set([...known.filter(password => password !== undefined), ''])];
}

/** Checks the same file by another standard. */
export async function checkBy(app: AppWindow, target: ConformanceTarget) {
  const { checked } = app.get(standardsUi);
  if (!checked) return;
  const { opened } = checked;
  app.set(standardsUi, { checked: { ...checked, target, isBusy: true } });
  const report = await opened.check(target).catch(error => {
    // The worker has broken down, and knows the file no more.
    closeCheck(app);
    void app.run(t('vérification de conformité'), () => Promise.reject(error));
  });
  const now = app.get(standardsUi).checked;
  // The user may have gone on to another one, or closed the dialog.
  if (report && now?.opened === opened && now.target === target)
    app.set(standardsUi, { checked: { ...now, report, isBusy: false } });
}

export function closeCheck(app: AppWindow) {
  app.get(standardsUi).checked?.opened.end();
  app.set(standardsUi, { checked: null });
}
