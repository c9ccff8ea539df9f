import { t } from '../../i18n';
import { batchDialog } from '../../state/batch/batchDialog';
import { setNotice, setStatus, status } from '../../state/frame/status';
import type { AppWindow } from '../../window/appWindow';
import type { Feature } from '../../window/feature';
import { useSlice } from '../../window/hooks';
import { until } from '../../window/slices';
import { isAtRest } from '../files/opening/openDocuments';
import { lateDialog } from '../kit/dialogs/lateDialog';

const BatchDialog = lateDialog(() => import('./BatchDialog'));
const BatchHost = () => useSlice(batchDialog).open && <BatchDialog />;

/** After a power cut, the dialog says what was done, and what is left. */
async function tellBrokenRun(app: AppWindow) {
  if (!(await app.platform.tabs.isPrimary())) return;
  await until(app, isAtRest, atRest => atRest);
  const { brokenRun } = await import('../../state/batch/openRuns');
  if (!(await brokenRun())) return;
  const notice = t('Un traitement par lots s’est interrompu : ouvrez « Traitement par lots » pour voir ce qui reste.');
  setNotice(app, notice);
  const { freeMoment } = await import('../files/opening/freeMoment');
  await freeMoment(app);
  if (await brokenRun()) app.set(batchDialog, { open: true });
  // The dialog says it now, and it would stay once that has gone on with the rest.
  if (app.get(status).message === notice) setStatus(app, '');
}

/** The same work on many files. */
export const batchFeature: Feature = {
  commands: { batch: app => app.set(batchDialog, { open: true }) },
  dialogs: { batch: BatchHost },
  start(app) {
    void tellBrokenRun(app).catch(() => {});
    return undefined;
  },
};
