/*
 * Takes one watched file through conversion and turns the outcome into a task state, a line in the
 * log and a spoken sentence. The inner steps do not decide about the task: they return what was
 * written, why it failed and where the source ended up, and the outcome is judged from these
 * together. The list of Bates numbers is made at the top and filled during conversion, so that
 * numbers already taken can be given back when it fails. The converter for Office files outlives
 * the single file and is shared by later ones.
 */
import { describeFailure } from '../../../core/bates/journal';
import { allProfiles } from '../../../core/creationProfiles/builtinProfiles';
import { batesRange, hasBates } from '../../../core/decorations/bates';
import type { HeaderFooterSettings } from '../../../core/decorations/headerFooter';
import type { WatchLogEntry } from '../../../core/watchFolder/watchLog';
import { updateTask, type WatchTask } from '../../../core/watchFolder/watchTasks';
import { t } from '../../i18n';
import { describeLoadError } from '../../pdf/opening/describeLoadError';
import { convertWatched } from '../../pdf/watchFolder/convertWatched';
import { type OfficeAhead, officeAhead } from '../../pdf/watchFolder/officeAhead';
import type { Platform } from '../../platform/platform';
import { batchSequences } from '../../state/batch/sequences';
import { chosenIn, loadProfiles } from '../../state/creationProfiles/profiles';
import { giveBackNumbers, seriesOf, takeNumbers } from '../../state/watchFolder/arrivedNumbers';
import { changeTasks, log, noteMoved, watchFolder, watchRun } from '../../state/watchFolder/watchFolder';
import type { AppWindow } from '../../window/appWindow';
import { showStep } from './steps';
import type { Telling } from './telling';

/** One converter for all files of the tab: it converts those that wait along with the first. */
let office: OfficeAhead | undefined;
/**
 * A function and not a list: the waiting tasks are looked up at each call, so files that arrive
 * later are found too.
 */
const waitingFiles = (app: AppWindow) => () => app.get(watchRun).tasks.filter(({ state }) => state === 'waiting');

/** From a file that has arrived to its results, its place in "Traités" and a line in the log. */
export async function convertTask(app: AppWindow, telling: Telling, task: WatchTask) {
  const { id, name, location } = task;
  // Passed down and filled there, so that it still tells what was taken when the conversion
  // throws.
  const numbers: TakenNumbers[] = [];
  const change = (changes: Partial<WatchTask>) => changeTasks(app, tasks => updateTask(tasks, id, changes));
  const fail = (
    detail: string,
    sentence: string,
    place: Partial<WatchTask> = {},
    unmoved?: WatchLogEntry['unmoved'],
  ) => {
    change({ ...place, state: 'failed', detail });
    // Numbers go into the line only for a file that is converted but not moved. For the other
    // failures, lost numbers are already part of the detail.
    log(app, { name, location, state: 'failed', detail, ...(unmoved && { unmoved, ...numbersOf(numbers) }) });
    telling.failed(sentence);
  };
  // The reason loses its full stop, as it stands in brackets within a sentence that has its own.
  const notConverted = (reason: string) =>
    t('Dossier surveillé : « {name} » non converti ({cleanError}).', { name, cleanError: reason.replace(/\.$/, '') });

  const { written, notes, missing, failure: error, end } = await work(app, task, numbers);
  // A source that is stuck is converted all the same: its results exist, so its numbers must not
  // be given back.
  const isMade = error === undefined && (end.is === 'stored' || end.is === 'stuck');
  // Comes before the branches, since their messages name the numbers that are lost.
  const lost = isMade ? undefined : await lostNumbers(numbers);
  const withLost = (error: string) => describeFailure({ error, ...(lost && { lost }) });
  const failure = error === undefined ? undefined : withLost(error);
  // Notes that call for a check appear under that heading only, not twice.
  const others = notes.filter(note => !missing.includes(note));
  const made = { detail: [...written, ...others].join(' · '), toCheck: missing.join(' · ') };
  const gone = () => t('« {name} » est introuvable : il a peut-être été déplacé ou supprimé.', { name });
  // A task whose source was already put away stays in the list as failed. Other tasks whose file
  // is gone are dropped further down.
  if (end.is === 'gone' && task.stored) {
    fail(withLost(gone()), notConverted(gone()));
  } else if (end.is === 'gone' || end.is === 'unfinished') {
    // The task leaves the list, so a gap in the numbers can be explained only in the log.
    const reason = end.is === 'gone' ? gone() : t('« {name} » est encore en cours d’écriture.', { name });
    if (lost) log(app, { name, location, state: 'failed', detail: withLost(reason) });
    // Another program has taken it, or the core tells of it again once it is whole.
    changeTasks(app, tasks => tasks.filter(task => task.id !== id));
  } else if (end.is === 'held') {
    const { reason } = end;
    // Other files under way meet the same.
    if (lost || !app.get(watchRun).closed) log(app, { name, location, state: 'failed', detail: withLost(reason) });
    // The reason is kept for the whole run, and the task goes back to waiting instead of failing:
    // the obstacle is not the file's own.
    app.set(watchRun, { closed: reason });
    telling.trouble(reason);
    change({ state: 'waiting', detail: '' });
  } else if (failure !== undefined) {
    // A file that failed may still have been put away. Its new location has to be kept, or the
    // task would point to where it no longer is.
    fail(failure, notConverted(failure), end.is === 'stored' ? { location: end.location, stored: true } : {});
  } else if (end.is === 'stuck') {
    // The task is failed, but keeps its results: on the next attempt they tell that only the move
    // is left to do.
    const values = { names: written.join(', '), reason: end.reason };
    const detail = t('converti en « {names} », mais resté dans le dossier surveillé : {reason}', values);
    const sentence = t('Dossier surveillé : « {name} » {detail}.', { name, detail: detail.replace(/\.$/, '') });
    fail(
      [detail, ...missing].join(' · '),
      sentence,
      { results: written, missing },
      { task: id, location: task.location, ...made },
    );
  } else {
    change({ state: 'done', detail: notes.join(' · '), results: written, location: end.location, stored: true });
    // A task that came with results may have a line about the file that stayed behind. That one is
    // brought up to date, and a new line is written only if this does not succeed.
    const isKnown = task.results.length > 0 && noteMoved(app, [{ from: task.location }]);
    if (!isKnown) log(app, { name, location, state: 'done', ...made, ...numbersOf(numbers) });
    const name2 = written.join(', ');
    telling.converted(t('Dossier surveillé : « {name} » converti en « {name2} ».', { name, name2 }));
  }
}

/**
 * What a conversion leaves behind, apart from the fate of the source file. Without a failure it
 * counts as converted.
 */
interface Work {
  written: readonly string[];
  notes: readonly string[];
  /** Those of the notes for which the results have to be checked. */
  missing: readonly string[];
  /** Why it is not converted. */
  failure?: string;
}

/** Bates numbers that a file has got. */
interface TakenNumbers {
  series: string;
  settings: HeaderFooterSettings | null | undefined;
  before: number;
  pages: number;
}

/** Of a file that is converted, for the log. */
function numbersOf([taken]: readonly TakenNumbers[]) {
  // Only the first entry counts, and an empty list gives no numbers. A start of 0 is valid, hence
  // the comparison with undefined.
  const { settings, before, pages } = taken ?? {};
  return settings && hasBates(settings) && before !== undefined && pages
    ? { numbers: batesRange(settings, before, pages) }
    : {};
}

/** Those of a file that was not converted, unless the next one gets them: whoever finds a gap looks for its reason. */
async function lostNumbers(taken: readonly TakenNumbers[]) {
  // The latest go back first: after 5 pages from 10 and 3 pages from 15, those from 15 are offered
  // before those from 10. The first refusal ends the loop, and an error counts as one.
  for (const { series, settings, before, pages } of taken.toReversed()) {
    const areFree = await giveBackNumbers(series, before, pages, settings).catch(() => false);
    // Without settings the numbers cannot be written out, so none are named.
    if (!areFree) return settings ? batesRange(settings, before, pages) : undefined;
  }
  return undefined;
}

async function work(app: AppWindow, task: WatchTask, numbers: TakenNumbers[]) {
  const watched = await app.platform.watchFolder();
  const { location, results, missing = [] } = task;
  // The base for ends without a new conversion: it carries over what an earlier attempt has
  // written.
  const none: Work = { written: results, notes: missing, missing };
  // The file was converted before, and only has to be moved.
  if (results.length) return { ...none, end: await watched.putAway(location, true) };
  const conversion = await watched.begin(location);
  // Nothing to begin with means that the file is no longer there.
  if (!conversion) return { ...none, end: { is: 'gone' } as const };
  const { batch, readFile } = app.platform;
  // Only the writing of new files and the reading of this one source are redirected. Other paths
  // are read as usual.
  const platform = {
    ...app.platform,
    batch: { ...batch, writeNewFile: conversion.write },
    readFile: (path: string) => (path === location ? watched.read : readFile)(path),
  };
  // An error becomes a failure here instead of leaving the function, because the conversion has to
  // be ended in either case and told how it went.
  const made = await make(app, platform, task, numbers).catch(
    (error): Work => ({ ...none, failure: describeLoadError(error) }),
  );
  return { ...made, end: await conversion.end(made.failure) };
}

async function make(app: AppWindow, platform: Platform, task: WatchTask, numbers: TakenNumbers[]): Promise<Work> {
  const { settings } = app.get(watchFolder);
  const { read } = await app.platform.watchFolder();
  // Made with the first file and kept. It reads through the watched folder, where the waiting
  // files lie.
  office ??= officeAhead({ ...app.platform, readFile: read }, waitingFiles(app));
  const store = await loadProfiles();
  const profiles = allProfiles(store);
  const { profileId, sequenceId } = settings;
  // A chosen profile that no longer exists gives null and not the default one; the default applies
  // only where none is chosen.
  const profile = profileId ? (profiles.find(({ id }) => id === profileId) ?? null) : chosenIn(store);
  const sequence = (await batchSequences.load()).find(({ id }) => id === sequenceId) ?? null;
  // The sequence comes before the profile, so the numbers run on in the sequence's series when
  // there is one.
  const owner = sequence ?? profile;
  const own = (sequence?.settings ?? profile)?.headerFooter;
  const ofProfile = profiles.find(({ id }) => id === sequence?.settings.profileId)?.headerFooter;
  // Without an owner there is no series: counting starts at 0 and nothing is taken. A sequence
  // without its own header and footer uses those of the profile it names.
  async function numberPages(pages: number) {
    if (!owner) return 0;
    const series = seriesOf(owner, own);
    const settings = own ?? ofProfile;
    const before = await takeNumbers(series, pages, settings);
    // Noted only after the numbers have really been taken, so a failed request is never given
    // back.
    numbers.push({ series, settings, before, pages });
    return before;
  }
  return convertWatched(platform, task, settings, {
    profile,
    profiles,
    sequence,
    numberPages,
    office,
    onStep: detail => showStep(app, task.id, detail),
    signal: new AbortController().signal,
  });
}
