import { allProfiles } from '../../../core/creationProfiles/builtinProfiles';
import { watchCandidate } from '../../../core/watchFolder/watchCandidate';
import { isWatching } from '../../../core/watchFolder/watchSettings';
import { watchExtensions } from '../../../core/watchFolder/watchSources';
import { addTasks, tasksToStart, updateTask, type WatchTask } from '../../../core/watchFolder/watchTasks';
import { t } from '../../i18n';
import { describeLoadError } from '../../pdf/opening/describeLoadError';
import { convertWatched } from '../../pdf/watchFolder/convertWatched';
import { batchSequences } from '../../state/batch/sequences';
import { loadProfiles, profileById } from '../../state/creationProfiles/profiles';
import { setStatus } from '../../state/frame/status';
import { changeTasks, log, watchFolder, watchRun } from '../../state/watchFolder/watchFolder';
import type { AppWindow } from '../../window/appWindow';
import { watch } from '../../window/slices';
import { whole } from '../inbox/whole';

const EVERY_MS = 5000;

/** Converts what arrives in the watched folder, in the one tab that does it for all. */
export async function runWatchFolder(app: AppWindow, signal: AbortSignal) {
  const { batch, tabs } = app.platform;
  signal.addEventListener(
    'abort',
    watch(
      app,
      watchRun,
      run => run,
      () => pump(app),
    ),
  );

  async function look() {
    app.set(watchRun, { isPrimary: await tabs.isPrimary() });
    const { settings } = app.get(watchFolder);
    const { isPrimary, isPaused } = app.get(watchRun);
    if (!isPrimary || isPaused || !isWatching(settings)) return;
    const listed = await batch.listFolder(settings.input, [...watchExtensions(settings.source)], settings.subfolders);
    const fresh = listed.filter(({ location }) => watchCandidate(location, settings));
    const complete = fresh.length ? await whole(app, fresh) : [];
    if (complete.length && !signal.aborted) changeTasks(app, tasks => addTasks(tasks, complete));
  }

  while (!signal.aborted) {
    await look().catch(error =>
      setStatus(app, t('Dossier surveillé : {cleanError}', { cleanError: describeLoadError(error) })),
    );
    await new Promise(resolve => setTimeout(resolve, EVERY_MS));
  }
}

function pump(app: AppWindow) {
  const { settings } = app.get(watchFolder);
  const { tasks, isPaused, isPrimary } = app.get(watchRun);
  if (!isPrimary || isPaused || !isWatching(settings)) return;
  for (const task of tasksToStart(tasks, settings.processes)) void convert(app, task);
}

async function convert(app: AppWindow, task: WatchTask) {
  const { id, name } = task;
  const change = (changes: Partial<WatchTask>) => changeTasks(app, tasks => updateTask(tasks, id, changes));
  change({ state: 'running', detail: t('Préparation…') });
  const { settings } = app.get(watchFolder);
  try {
    const { written, notes } = await convertWatched(app.platform, task, settings, {
      profile: await profileById(settings.profileId),
      profiles: allProfiles(await loadProfiles()),
      sequence: (await batchSequences.load()).find(({ id }) => id === settings.sequenceId) ?? null,
      onStep: detail => change({ detail }),
      signal: new AbortController().signal,
    });
    const location = task.stored ? task.location : await app.platform.batch.moveToProcessed(task.location);
    change({ state: 'done', detail: notes.join(' · '), results: written, location, stored: true });
    log(app, { name, state: 'done', detail: [...written, ...notes].join(' · ') });
    setStatus(app, t('Dossier surveillé : « {name} » converti en « {name2} ».', { name, name2: written.join(', ') }));
  } catch (error) {
    const detail = describeLoadError(error);
    change({ state: 'failed', detail });
    log(app, { name, state: 'failed', detail });
    setStatus(app, t('Dossier surveillé : « {name} » non converti ({cleanError}).', { name, cleanError: detail }));
  }
}
