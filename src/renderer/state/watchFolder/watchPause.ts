import type { AppWindow } from '../../window/appWindow';
import { onSessionChoice, sessionWord, setSessionChoice } from '../storage/sessionChoices';
import { watchRun } from './watchFolder';

const PAUSE = 'watchFolder';

export const watchIsPaused = () => sessionWord(PAUSE) === 'paused';

/** In all tabs, until the program ends: the one that watches may close meanwhile. */
export const pauseWatching = (isPaused: boolean) => setSessionChoice(PAUSE, isPaused ? 'paused' : 'active');

export function followPause(app: AppWindow, signal: AbortSignal) {
  const follow = () => app.set(watchRun, { isPaused: watchIsPaused() });
  follow();
  signal.addEventListener('abort', onSessionChoice(follow));
}
