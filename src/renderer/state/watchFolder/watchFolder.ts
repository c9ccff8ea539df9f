import { addLogEntry, logMoved, parseLog, type WatchLogEntry } from '../../../core/watchFolder/watchLog';
import { normalizeWatchSettings, type WatchSettings } from '../../../core/watchFolder/watchSettings';
import type { WatchTask } from '../../../core/watchFolder/watchTasks';
import type { AppWindow } from '../../window/appWindow';
import { defineSlice, type Slice } from '../../window/slices';
import { onStored, readStoredJson, removeStored, writeStoredJson } from '../storage/storage';
import { WATCH_KEY } from './watchUi';

const LOG_KEY = 'ostrel.dossierSurveille.journal';

export const loadWatchFolder = () => normalizeWatchSettings(readStoredJson(WATCH_KEY));
export const saveWatchFolder = (settings: WatchSettings) =>
  writeStoredJson(WATCH_KEY, normalizeWatchSettings(settings));

export const loadWatchLog = () => parseLog(readStoredJson(LOG_KEY));
const saveWatchLog = (log: readonly WatchLogEntry[]) =>
  log.length ? writeStoredJson(LOG_KEY, log) : removeStored(LOG_KEY);

export const watchFolder: Slice<{ settings: WatchSettings }> = {
  load: () => ({ settings: loadWatchFolder() }),
  save: ({ settings }) => void saveWatchFolder(settings),
};

export const watchLog: Slice<{ entries: readonly WatchLogEntry[] }> = {
  load: () => ({ entries: loadWatchLog() }),
};

export function changeWatchLog(app: AppWindow, entries: readonly WatchLogEntry[]) {
  saveWatchLog(entries);
  app.set(watchLog, { entries });
}

/** Shows what other tabs write into the log, without writing it again: an entry could be lost. */
export function followWatchLog(app: AppWindow) {
  const read = () => app.set(watchLog, { entries: loadWatchLog() });
  read();
  return onStored(LOG_KEY, read);
}

/** What this tab does for the watched folder. Where another one does it, there are no tasks. */
export const watchRun = defineSlice({
  isPrimary: false,
  /** Until the tab closes or the user goes on. */
  isPaused: false,
  /** Why the output folder takes nothing now: no conversion begins meanwhile. */
  closed: '',
  tasks: [] as readonly WatchTask[],
});

/** Whoever changes the tasks gets them as they are now: several files are worked on at a time. */
export const changeTasks = (app: AppWindow, change: (tasks: readonly WatchTask[]) => readonly WatchTask[]) =>
  app.set(watchRun, { tasks: change(app.get(watchRun).tasks) });

/** Files that were converted before, and could be moved now. Answers whether the log told of any. */
export function noteMoved(app: AppWindow, moved: readonly { from: string }[]) {
  const before = loadWatchLog();
  const after = logMoved(before, moved, app.get(watchFolder).settings.clearSuccess);
  if (after !== before) changeWatchLog(app, after);
  return after !== before;
}

export function log(app: AppWindow, entry: Omit<WatchLogEntry, 'date'>) {
  const { clearSuccess } = app.get(watchFolder).settings;
  const dated = { date: new Date().toISOString(), ...entry };
  // Another tab may have cleared it.
  changeWatchLog(app, addLogEntry(loadWatchLog(), dated, clearSuccess));
}
