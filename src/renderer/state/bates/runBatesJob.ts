import type { BatchOptions } from '../../../core/batch/options';
import { jobRepeated } from '../../../core/bates/jobRepeated';
import { batesJournalCsv, batesJournalName } from '../../../core/bates/journal';
import { type BatesOutcome, type BatesReport, batesReport } from '../../../core/bates/report';
import { type BatesResumes, resumed, seriesKey } from '../../../core/bates/resume';
import { folderOf, pathIn } from '../../../shared/fileName';
import { t } from '../../i18n';
import { pagesNumbered } from '../../pdf/batch/numberInOrder';
import { runBatch } from '../../pdf/batch/runBatch';
import { describeLoadError } from '../../pdf/opening/describeLoadError';
import { unlessAborted } from '../../pdf/workers/unlessAborted';
import type { Platform } from '../../platform/platform';
import { afterOtherJobs } from './afterOtherJobs';
import type { BatesJob, BatesWatch, RunBatesJob } from './batesJob';
import { claimNumbers } from './claimNumbers';
import { loadResume } from './resume';

/** A network folder that doesn't answer must not hold back the report. */
const JOURNAL_PATIENCE_MS = 30_000;

export const runBatesJob: RunBatesJob = async (platform, job, watch) => {
  const wait = () => watch.onStatus(0, { state: 'running', detail: t('Attend la fin d’une autre numérotation…') });
  platform.tabs.setInBatch(true);
  try {
    const known = await loadResume();
    return await afterOtherJobs(watch.signal, wait, async () => {
      const now = await loadResume();
      return numberFiles(platform, { ...job, settings: settingsNow(job, known, now) }, watch, now);
    });
  } catch (error) {
    // The job failed before its first file.
    const { aborted } = watch.signal;
    if (aborted) watch.onStatus(0, { state: 'stopped' });
    return batesReport(job.settings, job.files, new Map(), aborted ? undefined : describeLoadError(error));
  } finally {
    platform.tabs.setInBatch(false);
  }
};

async function numberFiles(
  platform: Platform,
  job: BatesJob,
  { signal, onStatus }: BatesWatch,
  known: BatesResumes,
): Promise<BatesReport> {
  const { files, plan, folder, settings } = job;
  const outcomes = new Map<number, BatesOutcome>();
  // No later job gives them again, even when this one ends with a crash.
  const names = plan ? [plan] : [plan, seriesKey(settings)];
  const numbers = claimNumbers(names, settings, known);
  let failure: string | undefined;
  try {
    await runBatch(platform, files, batchOptions(job), folder === null ? 'sameFolder' : { folder }, {
      signal,
      onStatus(index, status) {
        if (status.state !== 'running') outcomes.set(index, status);
        onStatus(index, status);
      },
      claimNumbers: numbers.claim,
    });
  } catch (error) {
    if (!signal.aborted) failure = describeLoadError(error);
  }
  const report = batesReport(settings, files, outcomes, failure);
  // Of an engine that failed it is not known what it has written.
  if (failure === undefined) await numbers.end(pagesNumbered(outcomes.values()), report.last);
  return job.journalFolder === null ? report : { ...report, ...(await writeJournal(platform, job, report)) };
}

/** Since the user has chosen where to begin, other jobs may have given these numbers. `known` is what he could know of. */
function settingsNow({ goesOn, plan, settings }: BatesJob, known: BatesResumes, now: BatesResumes) {
  const last = goesOn && now.get(plan);
  const chosen = last ? resumed(settings, last) : settings;
  const meanwhile = new Map([...now].filter(([name, { date }]) => known.get(name)?.date !== date));
  const [, repeated] = jobRepeated(chosen, meanwhile) ?? [];
  return repeated ? resumed(chosen, repeated) : chosen;
}

const batchOptions = (job: BatesJob): BatchOptions => ({
  output: 'pdf',
  headerFooter: job.settings,
  shrink: job.shrink,
  portfolios: job.portfolios,
  batesNames: job.naming === 'bates',
  ...(job.naming === 'affix' && { prefix: job.prefix, suffix: job.suffix }),
  overwrite: job.overwrite && !(job.folder === null && job.naming === 'keep'),
});

/** When its disk is full or gone, it lies beside the originals: somebody will ask which numbers are given. */
async function writeJournal({ batch }: Platform, job: BatesJob, { lines }: BatesReport): Promise<Partial<BatesReport>> {
  const now = new Date();
  const bytes = new TextEncoder().encode(batesJournalCsv(now, lines));
  const places = [job.journalFolder, job.folder, folderOf(job.files[0]?.location ?? '')];
  let journalError: string | undefined;
  for (const folder of new Set(places.flatMap(place => place || []))) {
    const writing = batch.writeNewFile(folder, batesJournalName(now), bytes);
    try {
      return { journal: pathIn(folder, await soon(folder, writing)) };
    } catch (error) {
      journalError ??= describeLoadError(error);
    }
  }
  return journalError === undefined ? {} : { journalError };
}

async function soon(folder: string, writing: Promise<string>) {
  const tooLate = new AbortController();
  const timer = setTimeout(
    () => tooLate.abort(new Error(t('le dossier « {folder} » ne répond plus', { folder }))),
    JOURNAL_PATIENCE_MS,
  );
  try {
    return await unlessAborted(tooLate.signal, writing);
  } finally {
    clearTimeout(timer);
  }
}
