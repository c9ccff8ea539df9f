import type { BatchOptions } from '../../../core/batch/options';
import { jobRepeated } from '../../../core/bates/jobRepeated';
import { batesJournalCsv, batesJournalName } from '../../../core/bates/journal';
import { type BatesOutcome, type BatesReport, batesReport } from '../../../core/bates/report';
import { type BatesResume, type BatesResumes, resumeAfter, resumed, seriesKey } from '../../../core/bates/resume';
import type { HeaderFooterSettings } from '../../../core/decorations/headerFooter';
import { folderOf, pathIn } from '../../../shared/fileName';
import { createQueue } from '../../../shared/queue';
import { t } from '../../i18n';
import { pagesNumbered } from '../../pdf/batch/numberInOrder';
import { runBatch } from '../../pdf/batch/runBatch';
import { describeLoadError } from '../../pdf/opening/describeLoadError';
import { unlessAborted } from '../../pdf/workers/unlessAborted';
import type { Platform } from '../../platform/platform';
import { afterOtherJobs } from './afterOtherJobs';
import type { BatesJob, BatesWatch, RunBatesJob } from './batesJob';
import { loadResume, saveResume } from './resume';

/** A network folder that doesn't answer must not hold back the report. */
const JOURNAL_PATIENCE_MS = 30_000;

export const runBatesJob: RunBatesJob = async (platform, job, watch) => {
  const wait = () => watch.onStatus(0, { state: 'running', detail: t('Attend la fin d’une autre numérotation…') });
  platform.tabs.setInBatch(true);
  try {
    const known = await loadResume();
    return await afterOtherJobs(watch.signal, wait, async () =>
      numberFiles(platform, { ...job, settings: await settingsNow(job, known) }, watch),
    );
  } catch (error) {
    // The job failed before its first file.
    const { aborted } = watch.signal;
    if (aborted) watch.onStatus(0, { state: 'stopped' });
    return batesReport(job.settings, job.files, new Map(), aborted ? undefined : describeLoadError(error));
  } finally {
    platform.tabs.setInBatch(false);
  }
};

async function numberFiles(platform: Platform, job: BatesJob, { signal, onStatus }: BatesWatch): Promise<BatesReport> {
  const { files, plan, folder, settings } = job;
  const outcomes = new Map<number, BatesOutcome>();
  const given = await keepGiven(plan, settings);
  let failure: string | undefined;
  try {
    await runBatch(platform, files, batchOptions(job), folder === null ? 'sameFolder' : { folder }, {
      signal,
      onStatus(index, status) {
        if (status.state !== 'running') outcomes.set(index, status);
        onStatus(index, status);
      },
      onNumbered: (_index, { before, pages }) => given.keep(before + pages),
    });
  } catch (error) {
    if (!signal.aborted) failure = describeLoadError(error);
  }
  const report = batesReport(settings, files, outcomes, failure);
  // Of an engine that failed it is not known what it has written.
  if (failure === undefined) await given.end(pagesNumbered(outcomes.values()), report.last);
  return job.journalFolder === null ? report : { ...report, ...(await writeJournal(platform, job, report)) };
}

/** Since the user has chosen where to begin, other jobs may have given these numbers. `known` is what he could know of. */
async function settingsNow({ goesOn, plan, settings }: BatesJob, known: BatesResumes) {
  const now = await loadResume();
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

/**
 * The next start is kept before a file has its numbers, so that no later job gives them again, even when this one ends with a
 * crash.
 */
async function keepGiven(plan: string, settings: HeaderFooterSettings) {
  const inTurn = createQueue();
  const names = plan ? [plan] : [plan, seriesKey(settings)];
  const before = await loadResume();
  let [given, kept] = [0, 0];
  async function save(resumeOf: (name: string) => BatesResume | undefined) {
    for (const name of names) await saveResume(name, resumeOf(name));
  }
  return {
    keep(pages: number) {
      given = Math.max(given, pages);
      return inTurn(async () => {
        if (kept >= pages) return;
        const next = given;
        await save(() => resumeAfter(settings, next));
        kept = next;
      });
    },
    /** After a stop, the last ones may be free again. `last` stands on a page; without any, that of the job before does. */
    end: (used: number, last?: string) =>
      inTurn(async () => {
        if (kept === 0) return;
        // A failure leaves what is kept, which no job gives again.
        await save(name => {
          const previous = before.get(name);
          return used ? resumeAfter(settings, used, last ?? previous?.last ?? '') : previous;
        }).catch(() => {});
      }),
  };
}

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
