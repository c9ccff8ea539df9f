/*
 * Runs one batch from the checked files and the settings, from its first record to the mail with
 * its results. Callbacks from runBatch feed two places: the gathered statuses, from which the
 * dialog's state and the final journal entry are made, and the record of the open run, from which
 * a broken one can be resumed. That record is begun before runBatch is called and removed only
 * after the journal entry has been tried. Mail comes last, when the batch already counts as
 * finished.
 */
import { addJournalEntry, type BatchJournalEntry, type JournalFile } from '../../../core/batch/journal';
import { batchRangeEmpty } from '../../../core/batch/range';
import type { SequenceSettings } from '../../../core/batch/sequence';
import { sequenceBatchOptions } from '../../../core/batch/sequenceBatchOptions';
import { describeFailure } from '../../../core/bates/journal';
import { allProfiles } from '../../../core/creationProfiles/builtinProfiles';
import { batesRange } from '../../../core/decorations/bates';
import { compact } from '../../../shared/compact';
import { isNamedPdf } from '../../../shared/fileName';
import { t } from '../../i18n';
import {
  type BatchFile,
  type BatchFileStatus,
  type BatchTarget,
  type ProducedFile,
  runBatch,
} from '../../pdf/batch/runBatch';
import { describeLoadError } from '../../pdf/opening/describeLoadError';
import type { AppWindow } from '../../window/appWindow';
import { CancelledError } from '../../window/runner';
import { loadProfiles } from '../creationProfiles/profiles';
import { setNotice } from '../frame/status';
import { batchChoices, batchFiles, batchOriginals, batchRun, changesPdfs, toRun } from './batch';
import { batchJournal } from './batchJournal';
import { numbersOfRun } from './batchNumbers';
import { keyOf } from './fileList';
import { gatherStatuses } from './fileWork';
import { noteRun } from './openRuns';

/** In ms. Who hasn't answered by then has gone home, and the others must not wait for him. */
const PATIENCE = 300_000;

/** Works on the checked files, and keeps a record of what came of each. */
export async function startBatch(app: AppWindow) {
  const { ranges } = app.get(batchFiles);
  const files = app.get(toRun).map((file): BatchFile => {
    const range = ranges.get(keyOf(file));
    // An empty range is left off altogether, because a file with a range can't be kept as it is
    // further down.
    return range && !batchRangeEmpty(range) ? { ...file, range } : file;
  });
  const choices = app.get(batchChoices);
  const { settings, ...own } = choices;
  const target = targetOf(settings);
  // Without a target nothing has been touched yet: no state, no record, no lock.
  if (!target) return;

  const ending = new AbortController();
  const { signal } = ending;
  function stop() {
    app.set(batchRun, { stop: null });
    // An open question doesn't listen to the signal. Unanswered, it would hold up its file until
    // the patience runs out.
    app.get(batchRun).question?.answer(null);
    ending.abort(new CancelledError());
  }
  const run = { phase: 'running', statuses: new Map(), count: files.length, stop } as const;
  app.set(batchRun, { ...run, warnings: null, combined: null, mailNote: '', message: '' });
  app.platform.tabs.setInBatch(true);
  const statuses = gatherStatuses(statuses => app.set(batchRun, { statuses }));
  let combined: BatchFileStatus | undefined;
  let produced: readonly ProducedFile[] | undefined;
  const tell = (error: unknown) => app.set(batchRun, { message: describeLoadError(error) });
  const about = { output: settings.output, folder: targetText(target) };
  const entryNow = (toFile: (file: BatchFile) => JournalFile): BatchJournalEntry => ({
    ...about,
    date: new Date().toISOString(),
    files: files.map(toFile),
  });
  const numbers = numbersOfRun(app);
  // Awaited before any work, so that a run which breaks off at its first file can already be
  // found.
  const noted = await noteRun(
    app,
    entryNow(file => ({ ...file, state: 'begun' })),
    choices,
  );
  try {
    const keepsPdfs = !changesPdfs(choices);
    // A PDF passes through untouched only if no setting changes PDFs and it has no range of its
    // own, since taking some of its pages would change it too.
    const toDo = files.map(file => (keepsPdfs && !file.range && isNamedPdf(file) ? { ...file, isKept: true } : file));
    const options = sequenceBatchOptions(settings, allProfiles(await loadProfiles()), own);
    // For mail or a combined file, a file that is done exists only in memory. It is then not noted
    // as done in the open-run record, so a resumed run works on it again; failures are noted
    // either way.
    const isWrittenAtOnce = target !== 'mail' && !options.combine;
    produced = await runBatch(app.platform, toDo, options, target, {
      signal,
      originals: app.get(batchOriginals),
      onStatus(index, given) {
        const file = files[index] as BatchFile;
        // The lost numbers are added here, once, so that dialog, open-run record and journal all
        // give the same reason.
        const status = withLost(given, settings);
        statuses.note(keyOf(file), status);
        if (status.state === 'failed' || (status.state === 'done' && isWrittenAtOnce))
          noted.note(index, journalFile(file, status, settings));
      },
      ...(numbers && { claimNumbers: numbers.claimNumbers }),
      ...(isWrittenAtOnce && { onNumbered: (_index, { before, pages }) => noted.noteNumbers(before + pages) }),
      onCombined(status) {
        combined = status;
        app.set(batchRun, { combined });
      },
      askPassword: askPasswords(app, signal),
    });
    // Of a run that failed as a whole it is not known what it has written.
    await numbers?.end(statuses.known.values());
  } catch (error) {
    // A stop that was asked for is no error to report.
    if (!signal.aborted) tell(error);
  }
  // Shows the last statuses now; a pending timer could bring them up to a second after the run is
  // shown as finished.
  statuses.end();
  app.platform.tabs.setInBatch(false);
  const failed = files.find(file => statuses.known.get(keyOf(file))?.state === 'failed');
  if (failed) app.set(batchFiles, { selected: keyOf(failed) });
  app.set(batchRun, { phase: 'finished', stop: null });
  // Built anew, so its date is that of the end, while the open-run record keeps the date of the
  // beginning as its key. Files without a status become 'skipped'.
  const entry = {
    ...entryNow(file => journalFile(file, statuses.known.get(keyOf(file)), settings)),
    // When it fails, so does each of the files.
    ...(combined?.state === 'done' && { combined: journalFile({ name: combined.name }, combined, settings) }),
  };
  // A journal that can't be written is told in the dialog, but neither the clean-up nor the mail
  // is given up for it.
  await batchJournal.change(journal => addJournalEntry(journal, entry)).catch(tell);
  await noted.end();
  if (target === 'mail' && produced) await sendResults(app, produced, signal);
}

/** Whoever finds a gap between the numbers of the results looks here for its reason. */
function withLost(status: BatchFileStatus, { headerFooter }: SequenceSettings): BatchFileStatus {
  if (status.state !== 'failed' || !status.numbered || !headerFooter) return status;
  // With 3 pages numbered before and 2 in this file, the fourth and fifth numbers are named as
  // lost.
  const { before, pages } = status.numbered;
  return { ...status, error: describeFailure({ error: status.error, lost: batesRange(headerFooter, before, pages) }) };
}

/** A hidden choice keeps its value, and gives way to the one above it. */
function targetOf({ mail, askEach, sameFolder, folder }: SequenceSettings): BatchTarget | null {
  if (mail) return 'mail';
  if (askEach) return 'askEach';
  if (sameFolder) return 'sameFolder';
  return folder ? { folder } : null;
}

/**
 * The journal has one text for the folder, so targets without a fixed folder get a phrase in
 * brackets instead.
 */
function targetText(target: BatchTarget) {
  if (typeof target === 'object') return target.folder;
  if (target === 'mail') return t('(joints à un nouvel e-mail)');
  return target === 'sameFolder' ? t('(dossier de chaque fichier)') : t('(demandé pour chaque fichier)');
}

/** Other files go on meanwhile, unless their numbers follow those of this one. */
function askPasswords(app: AppWindow, signal: AbortSignal) {
  // Shared by all questions of one run; the next run starts with a new one.
  let passesAll = false;
  return async (name: string, isWrong: boolean) => {
    if (passesAll || signal.aborted) return null;
    let timer: ReturnType<typeof setTimeout> | undefined;
    const password = await new Promise<string | null>(answer => {
      const passAll = () => {
        passesAll = true;
        answer(null);
      };
      // Also handed to the dialog, which can call it to start the time anew.
      function wait() {
        clearTimeout(timer);
        timer = setTimeout(passAll, PATIENCE);
      }
      wait();
      app.set(batchRun, { question: { name, isWrong, answer, passAll, wait } });
    });
    // Left running, the timer would fire after the answer and silently pass all later protected
    // files.
    clearTimeout(timer);
    app.set(batchRun, { question: null });
    return password;
  };
}

/** The batch has ended: its user writes the message as long as he likes, and may work on other files meanwhile. */
async function sendResults(app: AppWindow, produced: readonly ProducedFile[], signal: AbortSignal) {
  let said = '';
  function say(sentence: string) {
    // As long as the dialog still shows the last sentence from here, the next one replaces it. If
    // it was closed or has begun another run, the sentence goes to the status bar.
    if (app.get(batchRun).mailNote === said) app.set(batchRun, { mailNote: sentence });
    else setNotice(app, sentence);
    said = sentence;
  }
  // A stopped run mails nothing, even if some files were produced.
  if (signal.aborted) return say(t('Traitement arrêté : aucun e-mail préparé.'));
  if (produced.length === 0) return say(t('Aucun fichier produit : aucun e-mail préparé.'));
  say(t('Ouverture d’un nouveau message dans votre messagerie…'));
  try {
    const files = await Promise.all(
      produced.map(async ({ name, content }) => ({ name, bytes: new Uint8Array(await content.arrayBuffer()) })),
    );
    const { result, names } = await app.platform.mail.sendMany(files, {});
    // Counts the names that come back from the mail call, not the files handed to it.
    const count = names.length;
    if (result === 'sent') say(t('{count} fichier(s) remis à votre messagerie dans un nouveau message.', { count }));
    else if (result === 'cancelled') say(t('Envoi par e-mail annulé : les fichiers produits ne sont pas enregistrés.'));
    else
      say(
        t(
          'Aucune messagerie compatible trouvée : les {count} fichier(s) sont montrés dans l’Explorateur, glissez-les dans votre message.',
          { count },
        ),
      );
  } catch (error) {
    // Ends as a sentence, so a failed mail doesn't make startBatch reject after a finished batch.
    say(describeLoadError(error));
  }
}

function journalFile(
  source: Omit<JournalFile, 'state'>,
  status: BatchFileStatus | undefined,
  { headerFooter }: SequenceSettings,
): JournalFile {
  if (!status) return { ...source, state: 'skipped' };
  if (status.state === 'done') {
    const { location, toCheck = '', numbered } = status;
    const numbers = numbered && headerFooter ? batesRange(headerFooter, numbered.before, numbered.pages) : undefined;
    // A result without a location of its own, such as one to be mailed, is recorded by its name.
    return compact({ ...source, state: 'done', result: location || status.name, toCheck, numbers });
  }
  // Whatever is neither done nor failed by the end counts as stopped, including a file still
  // marked as running.
  return status.state === 'failed'
    ? { ...source, state: 'failed', error: status.error }
    : { ...source, state: 'stopped' };
}
