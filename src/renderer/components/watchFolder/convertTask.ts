import { allProfiles } from '../../../core/creationProfiles/builtinProfiles';
import type { WatchLogEntry } from '../../../core/watchFolder/watchLog';
import { updateTask, type WatchTask } from '../../../core/watchFolder/watchTasks';
import { t } from '../../i18n';
import { describeLoadError } from '../../pdf/opening/describeLoadError';
import { convertWatched } from '../../pdf/watchFolder/convertWatched';
import { type OfficeAhead, officeAhead } from '../../pdf/watchFolder/officeAhead';
import type { Platform } from '../../platform/platform';
import { batchSequences } from '../../state/batch/sequences';
import { chosenIn, loadProfiles } from '../../state/creationProfiles/profiles';
import { seriesOf, takeNumbers } from '../../state/watchFolder/arrivedNumbers';
import { changeTasks, log, noteMoved, watchFolder, watchRun } from '../../state/watchFolder/watchFolder';
import type { AppWindow } from '../../window/appWindow';
import { showStep } from './steps';
import type { Telling } from './telling';

/** One converter for all files of the tab: it converts those that wait along with the first. */
let office: OfficeAhead | undefined;
const waitingFiles = (app: AppWindow) => () => app.get(watchRun).tasks.filter(({ state }) => state === 'waiting');

/** From a file that has arrived to its results, its place in "Traités" and a line in the log. */
export async function convertTask(app: AppWindow, telling: Telling, task: WatchTask) {
  const { id, name } = task;
  const change = (changes: Partial<WatchTask>) => changeTasks(app, tasks => updateTask(tasks, id, changes));
  const fail = (
    detail: string,
    sentence: string,
    place: Partial<WatchTask> = {},
    unmoved?: WatchLogEntry['unmoved'],
  ) => {
    change({ ...place, state: 'failed', detail });
    log(app, { name, state: 'failed', detail, ...(unmoved && { unmoved }) });
    telling.failed(sentence);
  };
  const notConverted = (reason: string) =>
    t('Dossier surveillé : « {name} » non converti ({cleanError}).', { name, cleanError: reason.replace(/\.$/, '') });

  const { written, notes, missing, failure, end } = await work(app, task);
  const others = notes.filter(note => !missing.includes(note));
  const made = { detail: [...written, ...others].join(' · '), toCheck: missing.join(' · ') };
  if (end.is === 'gone' && task.stored) {
    const reason = t('« {name} » est introuvable : il a peut-être été déplacé ou supprimé.', { name });
    fail(reason, notConverted(reason));
  } else if (end.is === 'gone' || end.is === 'unfinished') {
    // Another program has taken it, or the core tells of it again once it is whole.
    changeTasks(app, tasks => tasks.filter(task => task.id !== id));
  } else if (end.is === 'held') {
    const { reason } = end;
    // Other files under way meet the same.
    if (!app.get(watchRun).closed) log(app, { name, state: 'failed', detail: reason });
    app.set(watchRun, { closed: reason });
    telling.trouble(reason);
    change({ state: 'waiting', detail: '' });
  } else if (failure !== undefined) {
    fail(failure, notConverted(failure), end.is === 'stored' ? { location: end.location, stored: true } : {});
  } else if (end.is === 'stuck') {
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
    const isKnown = task.results.length > 0 && noteMoved(app, [{ from: task.location }]);
    if (!isKnown) log(app, { name, state: 'done', ...made });
    const name2 = written.join(', ');
    telling.converted(t('Dossier surveillé : « {name} » converti en « {name2} ».', { name, name2 }));
  }
}

interface Work {
  written: readonly string[];
  notes: readonly string[];
  /** Those of the notes for which the results have to be checked. */
  missing: readonly string[];
  /** Why it is not converted. */
  failure?: string;
}

async function work(app: AppWindow, task: WatchTask) {
  const watched = await app.platform.watchFolder();
  const { location, results, missing = [] } = task;
  const none: Work = { written: results, notes: missing, missing };
  // The file was converted before, and only has to be moved.
  if (results.length) return { ...none, end: await watched.putAway(location, true) };
  const conversion = await watched.begin(location);
  if (!conversion) return { ...none, end: { is: 'gone' } as const };
  const { batch, readFile } = app.platform;
  const platform = {
    ...app.platform,
    batch: { ...batch, writeNewFile: conversion.write },
    readFile: (path: string) => (path === location ? watched.read : readFile)(path),
  };
  const made = await make(app, platform, task).catch((error): Work => ({ ...none, failure: describeLoadError(error) }));
  return { ...made, end: await conversion.end(made.failure) };
}

async function make(app: AppWindow, platform: Platform, task: WatchTask): Promise<Work> {
  const { settings } = app.get(watchFolder);
  const { read } = await app.platform.watchFolder();
  office ??= officeAhead({ ...app.platform, readFile: read }, waitingFiles(app));
  const store = await loadProfiles();
  const profiles = allProfiles(store);
  const { profileId, sequenceId } = settings;
  const profile = profileId ? (profiles.find(({ id }) => id === profileId) ?? null) : chosenIn(store);
  const sequence = (await batchSequences.load()).find(({ id }) => id === sequenceId) ?? null;
  const owner = sequence ?? profile;
  const series = owner && seriesOf(owner, (sequence?.settings ?? profile)?.headerFooter);
  return convertWatched(platform, task, settings, {
    profile,
    profiles,
    sequence,
    numberPages: async pages => (series ? takeNumbers(series, pages) : 0),
    office,
    onStep: detail => showStep(app, task.id, detail),
    signal: new AbortController().signal,
  });
}
