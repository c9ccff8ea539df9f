/*
 * Turns the state of the dialog into a job and starts it, after the questions that may stop or
 * change it. The order matters: saved files first, then a repeated job, and portfolios last, from
 * within startBates with its signal.
 */
import { useRef } from 'react';
import { jobRepeated } from '../../../core/bates/jobRepeated';
import { resumed } from '../../../core/bates/resume';
import { batesChoices, batesFiles, jobOf } from '../../state/bates/batesDialog';
import { loadResume } from '../../state/bates/resume';
import { startBates } from '../../state/bates/startBates';
import type { AppWindow } from '../../window/appWindow';
import { useAppWindow } from '../../window/hooks';
import { askRepeated } from '../batch/askRepeated';
import { takesSaved } from '../files/incoming/takesSaved';
import { settlePortfolios } from './settlePortfolios';
import type { Plan } from './usePlan';

/** Starts the job of the dialog, once whatever is to be asked before is answered. */
export function useStart(plan: Plan, hasPortfolios: boolean) {
  const app = useAppWindow();
  // A ref changes at once, whereas state would let a second click through before the next render.
  const isStarting = useRef(false);
  return async () => {
    // A double click would give each number twice.
    if (isStarting.current) return;
    isStarting.current = true;
    // Also releases the lock when a question was left unanswered or the start has failed.
    await start(app, plan, hasPortfolios).finally(() => {
      isStarting.current = false;
    });
  };
}

async function start(app: AppWindow, plan: Plan, hasPortfolios: boolean) {
  const { files } = app.get(batesFiles);
  if (!(await takesSaved(app, files))) return;
  const repeated = jobRepeated(plan.settings, await loadResume());
  if (repeated) {
    const [name, job] = repeated;
    const answer = await askRepeated(plan.settings, job);
    if (!answer) return;
    // Taken from the slice, because plan.settings may already have been moved on after another
    // job.
    const { settings } = app.get(batesChoices);
    // For the plan's own job, the tick is enough. A job of another plan is continued by writing
    // its next start into the settings, with goesOn off so that usePlan does not move them on a
    // second time.
    if (answer === 'goOn' && name === plan.name) app.set(batesChoices, { goesOn: true });
    else if (answer === 'goOn') app.set(batesChoices, { goesOn: false, settings: resumed(settings, job) });
  }
  // Reads the choices again, since the answer above may have changed them.
  const job = jobOf({ ...app.get(batesChoices), plan: plan.name }, files);
  await startBates(app, job, signal => settlePortfolios(app, files, hasPortfolios, signal));
}
