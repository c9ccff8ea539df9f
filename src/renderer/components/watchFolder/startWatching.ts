import { followPause } from '../../state/watchFolder/watchPause';
import type { AppWindow } from '../../window/appWindow';
import { runWatchFolder } from './runWatchFolder';

export function startWatching(app: AppWindow, signal: AbortSignal) {
  // It may have been switched off while this was loaded.
  if (signal.aborted) return;
  followPause(app, signal);
  runWatchFolder(app, signal);
}
