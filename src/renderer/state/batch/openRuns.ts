// What is left of a run when the power fails, or its tab ends: what was done until then is known, and the rest can go on.
import { addJournalEntry, type BatchJournalEntry, type JournalFile } from '../../../core/batch/journal';
import type { BatchChoices, BatchSequence, SequenceSettings } from '../../../core/batch/sequence';
import { continueBates } from '../../../core/decorations/bates';
import { compact } from '../../../shared/compact';
import { createQueue } from '../../../shared/queue';
import { t } from '../../i18n';
import type { AppWindow } from '../../window/appWindow';
import { largeShelf } from '../storage/largeShelf';
import { askedAnew, batchChoices, batchFiles } from './batch';
import { batchJournal } from './batchJournal';
import { keyOf, NO_FILES, withFiles } from './fileList';

const notKept = (x: string) => t('Journal non enregistré : {x}', { x });

/** Those that are under way in any tab, and those that broke off, by their date. */
export const openRuns = largeShelf<BatchJournalEntry>({
  key: 'ostrel.lots.enCours',
  record: 'lots.enCours',
  reader: async () => (await import('../../../core/batch/journal')).readJournal,
  notKept,
});

/** What is done to their files. It stands apart: with each file, its letterheads would be written again. */
const choicesOfRuns = largeShelf<BatchSequence>({
  key: 'ostrel.lots.enCours.choix',
  record: 'lots.enCours.choix',
  reader: async () => (await import('../../../core/batch/readSequence')).readSequences,
  notKept,
});

/** Held as long as the run is under way: a tab that ends gives it back. */
const lockOf = ({ date }: BatchJournalEntry) => `ostrel.lots ${date}`;

/** In ms. Small files end many times a second. */
const BETWEEN_NOTES = 200;

type Redaction = SequenceSettings['redact'];

/** Words are never written as they are: what is deleted from the database stays in its files for a while. */
async function lockWords({ platform }: AppWindow, redact: Redaction): Promise<Redaction> {
  const lock = async (words: string) =>
    words.trim() && ((await platform.recovery?.lock(words).catch(() => null)) ?? UNKEPT);
  return { ...redact, terms: await lock(redact.terms), masks: await lock(redact.masks) };
}

/** In place of words that couldn't be protected. */
const UNKEPT = '?';

/** With nothing in place of those that have to be given again. */
async function unlockWords({ platform }: AppWindow, redact: Redaction) {
  const unlock = async (form: string) => form && (await platform.recovery?.unlock(form).catch(() => ''));
  const [terms = '', masks = ''] = [await unlock(redact.terms), await unlock(redact.masks)];
  return {
    redact: { ...redact, terms, masks },
    asked: { terms: !!redact.terms && !terms, masks: !!redact.masks && !masks },
  };
}

/** Keeps what becomes of each file, from now on. Where that can't be kept, the end of the run tells it. */
export async function noteRun(app: AppWindow, begun: BatchJournalEntry, chosen: BatchChoices) {
  const { settings, security, signature } = chosen;
  let run = begun;
  let release = () => {};
  const ended = new Promise<void>(resolve => {
    release = resolve;
  });
  void navigator.locks.request(lockOf(run), () => ended);
  const inTurn = createQueue();
  let timer: ReturnType<typeof setTimeout> | undefined;
  let waiting: Promise<void> | undefined;

  /** What is noted while another one is being written goes together. */
  function save() {
    waiting ??= inTurn(() => {
      waiting = undefined;
      return openRuns.change(runs => runs.map(each => (each.date === run.date ? run : each))).catch(() => {});
    });
    return waiting;
  }

  const { date } = run;
  const kept = { ...settings, redact: await lockWords(app, settings.redact) };
  const choices = { id: date, name: date, settings: kept, protect: !!security, sign: !!signature, saved: date };
  await choicesOfRuns.change(all => [...all, choices]).catch(() => {});
  await openRuns.change(runs => [run, ...runs]).catch(() => {});
  return {
    note(index: number, file: JournalFile) {
      run = { ...run, files: run.files.with(index, file) };
      timer ??= setTimeout(() => {
        timer = undefined;
        void save();
      }, BETWEEN_NOTES);
    },
    /** No page of another run may get these numbers, whatever happens next. */
    async noteNumbers(pages: number) {
      run = { ...run, pagesNumbered: Math.max(pages, run.pagesNumbered ?? 0) };
      await save();
    },
    async end() {
      clearTimeout(timer);
      await inTurn(() => forget(run)).catch(() => {});
      release();
    },
  };
}

async function forget({ date }: BatchJournalEntry) {
  await openRuns.change(runs => runs.filter(run => run.date !== date));
  await choicesOfRuns.change(all => all.filter(({ id }) => id !== date));
}

/** It is no longer offered, and stays in the journal. */
export async function leaveRun(run: BatchJournalEntry) {
  await batchJournal.change(journal => addJournalEntry(journal, run));
  await forget(run);
}

export const leftOver = ({ files }: BatchJournalEntry) => files.filter(({ state }) => state !== 'done');

async function brokenRuns() {
  const runs = await openRuns.load();
  if (runs.length === 0) return [];
  const { held = [] } = await navigator.locks.query();
  return runs.filter(run => !held.some(({ name }) => name === lockOf(run)));
}

/** The last one that has left files over. */
export async function brokenRun(): Promise<BatchJournalEntry | undefined> {
  for (const run of await brokenRuns()) {
    if (leftOver(run).length) return run;
    await leaveRun(run);
  }
  return undefined;
}

/** Runs that are under way stay. */
export async function clearJournal() {
  for (const run of await brokenRuns()) await forget(run);
  await batchJournal.change(() => []);
}

/** Lists what a run has left over, with all that its user had chosen but passwords and signature. */
export async function resumeRun(app: AppWindow, run: BatchJournalEntry) {
  const choices = (await choicesOfRuns.load()).find(({ id }) => id === run.date);
  if (choices) {
    const { settings, protect, sign } = choices;
    const { redact, asked } = await unlockWords(app, settings.redact);
    const { headerFooter } = settings;
    const goesOn = headerFooter && continueBates(headerFooter, run.pagesNumbered ?? 0);
    app.set(batchChoices, { settings: { ...settings, redact, headerFooter: goesOn }, security: null, signature: null });
    app.set(askedAnew, { protect, sign, ...asked });
  }
  const left = leftOver(run).flatMap(({ name, location, inside, range }) =>
    location === undefined ? [] : { file: compact({ name, location, inside }), range },
  );
  app.set(batchFiles, {
    ...withFiles(
      NO_FILES,
      left.map(({ file }) => file),
    ),
    ranges: new Map(left.flatMap(({ file, range }) => (range ? [[keyOf(file), range]] : []))),
    former: run.files.flatMap(({ location, result }) => [location ?? [], result ?? []].flat()),
  });
  await leaveRun(run);
}
