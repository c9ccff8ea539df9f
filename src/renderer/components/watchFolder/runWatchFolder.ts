import { isWatching, type WatchSettings } from '../../../core/watchFolder/watchSettings';
import { watchExtensions } from '../../../core/watchFolder/watchSources';
import { watchTakes } from '../../../core/watchFolder/watchTakes';
import { addTasks, tasksMoved, type WatchTask } from '../../../core/watchFolder/watchTasks';
import { clamp } from '../../../shared/clamp';
import { fileName } from '../../../shared/fileName';
import { allOff } from '../../../shared/signal';
import { t } from '../../i18n';
import { describeLoadError } from '../../pdf/opening/describeLoadError';
import type { WatchedFiles } from '../../platform/watchFolder';
import { tellIcon } from '../../state/automation/tellIcon';
import { onStored } from '../../state/storage/storage';
import { changeTasks, loadWatchFolder, noteMoved, watchFolder, watchRun } from '../../state/watchFolder/watchFolder';
import { followPause } from '../../state/watchFolder/watchPause';
import { WATCH_KEY } from '../../state/watchFolder/watchUi';
import type { AppWindow } from '../../window/appWindow';
import { during } from '../../window/slices';
import { keepConverting } from './keepConverting';
import { recallFailures } from './recallFailures';
import { createTelling, type Telling } from './telling';

const EVERY_MS = 5000;
/** A folder whose listing takes long is looked at less often. */
const MOST_OF_TIME = 0.1;
/** Yet it may have been slow only once: while its server woke up, or the computer started. */
const LONGEST_PAUSE_MS = 60_000;
/** After that its user hears that the folder doesn't answer. */
const SILENT_MS = 20_000;

/** Converts what arrives in the watched folder, in the one tab that does it for all. */
export function runWatchFolder(app: AppWindow, signal: AbortSignal) {
  if (signal.aborted) return;
  followPause(app, signal);
  tellIcon(app);
  const telling = createTelling(app);
  const readSettings = () => app.set(watchFolder, { settings: loadWatchFolder() });
  // Another tab may have switched it on since this one has read them.
  readSettings();
  const stop = allOff(
    onStored(WATCH_KEY, readSettings),
    keepConverting(app, telling),
    // As text: other settings may change without a new beginning.
    during(
      app,
      watchFolder,
      ({ settings }) => isWatching(settings) && JSON.stringify(filesOf(settings)),
      (files, signal) => {
        const { settings } = app.get(watchFolder);
        // Whoever corrects a wrong folder doesn't want its files converted.
        changeTasks(app, tasks =>
          tasks.filter(task => !isYetToDo(task) || task.stored || watchTakes(task.location, settings)),
        );
        void findFiles(app, telling, JSON.parse(files), signal);
      },
    ),
  );
  signal.addEventListener('abort', stop);
}

const isYetToDo = ({ state }: WatchTask) => state === 'waiting' || state === 'suspended';

const filesOf = ({ input, output, source, subfolders }: WatchSettings): WatchedFiles => ({
  input,
  output,
  subfolders: !!subfolders,
  extensions: watchExtensions(source),
});

async function findFiles(app: AppWindow, telling: Telling, files: WatchedFiles, signal: AbortSignal) {
  const { tabs, watchFolder } = app.platform;
  const findArrivals = (await watchFolder()).watch(files);

  /** Answers how long it took. */
  async function look() {
    const isPrimary = await tabs.isPrimary();
    app.set(watchRun, { isPrimary });
    if (!isPrimary || app.get(watchRun).isPaused || signal.aborted) return 0;
    const begun = performance.now();
    const silence = setTimeout(() => {
      if (!signal.aborted) telling.trouble(t('« {name} » ne répond pas', { name: fileName(files.input) }));
    }, SILENT_MS);
    try {
      const { arrived, barred, moved, failed, closed } = await findArrivals(signal);
      if (signal.aborted) return 0;
      app.set(watchRun, { closed });
      recallFailures(app, failed);
      changeTasks(app, tasks => addTasks(tasksMoved(tasks, moved), arrived));
      if (moved.length) noteMoved(app, moved);
      telling.trouble(closed);
      for (const name of barred) telling.barred(name);
    } finally {
      clearTimeout(silence);
    }
    return performance.now() - begun;
  }

  for (let took = 0; !signal.aborted; ) {
    const pause = clamp(took / MOST_OF_TIME, EVERY_MS, LONGEST_PAUSE_MS);
    await new Promise(resolve => setTimeout(resolve, pause));
    if (signal.aborted) return;
    took = await look().catch(error => {
      if (!signal.aborted) telling.trouble(describeLoadError(error));
      return 0;
    });
  }
}
