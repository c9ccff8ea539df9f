import { jobRepeated } from '../../../core/bates/jobRepeated';
import { type BatesResume, resumeAfter, resumed, seriesKey } from '../../../core/bates/resume';
import { hasBates } from '../../../core/decorations/bates';
import type { HeaderFooterSettings } from '../../../core/decorations/headerFooter';
import { isPdfOutput } from '../../../core/document/outputs';
import { createQueue } from '../../../shared/queue';
import { pagesNumbered } from '../../pdf/batch/numberInOrder';
import type { AppWindow } from '../../window/appWindow';
import { watch } from '../../window/slices';
import { loadResume, saveResume } from '../bates/resume';
import { batchChoices, batchRun, changeSettings } from './batch';

/** What puts Bates numbers on the pages of the batch, if anything does. */
function numbering(app: AppWindow) {
  const { output, headerFooter } = app.get(batchChoices).settings;
  return isPdfOutput(output) && headerFooter && hasBates(headerFooter) ? headerFooter : null;
}

/**
 * Before a run whose first number another one has given, as that of last night by the same sequence: `ask` says whether this
 * one goes on after it. False when the user leaves it.
 */
export async function settleNumbers(
  app: AppWindow,
  ask: (settings: HeaderFooterSettings, previous: BatesResume) => Promise<'goOn' | 'again' | null>,
) {
  const settings = numbering(app);
  const [, previous] = (settings && jobRepeated(settings, await loadResume())) ?? [];
  if (!settings || !previous) return true;
  const answer = await ask(settings, previous);
  if (answer === 'goOn') changeSettings(app, { headerFooter: resumed(settings, previous) });
  return answer !== null;
}

/** Keeps which numbers the files of each run have got, as these end. */
export function keepNumbers(app: AppWindow) {
  const inTurn = createQueue();
  let kept = 0;
  return watch(
    app,
    batchRun,
    ({ statuses }) => statuses,
    statuses => {
      const settings = numbering(app);
      const used = pagesNumbered(statuses.values());
      // When all files were to become one, and that has failed, none has any.
      if (settings && statuses.size && used !== kept)
        void inTurn(() => saveResume(seriesKey(settings), resumeAfter(settings, used))).catch(() => {});
      kept = used;
    },
  );
}
