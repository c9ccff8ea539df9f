import { jobRepeated } from '../../../core/bates/jobRepeated';
import { type BatesResume, type BatesResumes, resumed, seriesKey } from '../../../core/bates/resume';
import { batesNumber, hasBates } from '../../../core/decorations/bates';
import type { HeaderFooterSettings } from '../../../core/decorations/headerFooter';
import { isPdfOutput } from '../../../core/document/outputs';
import { pagesNumbered } from '../../pdf/batch/numberInOrder';
import type { BatchFileStatus } from '../../pdf/batch/runBatch';
import type { AppWindow } from '../../window/appWindow';
import { defineSlice } from '../../window/slices';
import { claimNumbers } from '../bates/claimNumbers';
import { loadResume } from '../bates/resume';
import { batchChoices, changeSettings } from './batch';

/** What other jobs had given when the user chose where the numbers begin. */
const knownNumbers = defineSlice({ jobs: new Map() as BatesResumes });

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
  if (!settings) return true;
  const jobs = await loadResume();
  app.set(knownNumbers, { jobs });
  const [, previous] = jobRepeated(settings, jobs) ?? [];
  if (!previous) return true;
  const answer = await ask(settings, previous);
  if (answer === 'goOn') changeSettings(app, { headerFooter: resumed(settings, previous) });
  return answer !== null;
}

/** For a run that begins: its numbers, if it gives any. */
export function numbersOfRun(app: AppWindow) {
  const settings = numbering(app);
  if (!settings) return undefined;
  const { claim, end } = claimNumbers([seriesKey(settings)], settings, app.get(knownNumbers).jobs);
  return {
    /** Where they can't be kept, the files are made all the same. */
    claimNumbers: (from: number, pages: number) => claim(from, pages).catch(() => from),
    /** When all files were to become one, and that has failed, none has any. */
    end(statuses: Iterable<BatchFileStatus>) {
      const used = pagesNumbered(statuses);
      return end(used, batesNumber(settings.bates, used));
    },
  };
}
