import { t } from '../../i18n';
import { describeLoadError } from '../../pdf/opening/describeLoadError';
import type { AppWindow } from '../../window/appWindow';
import { CancelledError } from '../../window/runner';
import { keyOf } from '../batch/fileList';
import { gatherStatuses } from '../batch/fileWork';
import { batesRun } from './batesDialog';
import type { BatesJob } from './batesJob';
import { runBatesJob } from './runBatesJob';

/**
 * Numbers the files of the dialog, and shows what came of them. `settlePortfolios` may wait and ask first; null leaves the
 * job.
 */
export async function startBates(
  app: AppWindow,
  job: Omit<BatesJob, 'portfolios'>,
  settlePortfolios: (signal: AbortSignal) => Promise<boolean | null>,
) {
  const ending = new AbortController();
  function stop() {
    app.set(batesRun, { stop: null });
    ending.abort(new CancelledError());
  }
  const run = { phase: 'running', statuses: new Map(), count: job.files.length, stop } as const;
  app.set(batesRun, { ...run, report: null, message: t('Lecture…') });
  const statuses = gatherStatuses(statuses => app.set(batesRun, { statuses }));
  let message = '';
  try {
    const portfolios = await settlePortfolios(ending.signal);
    app.set(batesRun, { message });
    if (portfolios !== null) {
      const report = await runBatesJob(
        app.platform,
        { ...job, portfolios },
        {
          signal: ending.signal,
          onStatus(index, status) {
            const file = job.files[index];
            if (file) statuses.note(keyOf(file), status);
          },
        },
      );
      app.set(batesRun, { report, isReportShown: true });
    }
  } catch (error) {
    if (!ending.signal.aborted) message = describeLoadError(error);
  }
  statuses.end();
  app.set(batesRun, { phase: 'finished', stop: null, message });
}
