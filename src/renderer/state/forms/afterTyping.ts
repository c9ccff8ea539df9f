import type { Off } from '../../../shared/signal';
import type { AppWindow } from '../../window/appWindow';

/** Whoever fills in a form leaves no longer pause between two keys. */
const PAUSE_MS = 400;

/**
 * Who never pauses is followed all the same: by other windows, and by the copy that outlives a crash. After a longer time
 * there would be so much to tell that a key had to wait for it.
 */
const LATEST_MS = 600;

/** Dozens wait at a time: they share what is done with each key. */
const waiting = new Set<{ work(): void }>();
let isWatching = false;
let lastKey = 0;

/**
 * For what a field that is being left can do without for a moment: while someone types on in the next one, drawing would
 * hold up his letters, and many answers are drawn together almost as fast as one.
 */
export function afterTyping(work: () => void): Off {
  if (!document.activeElement?.matches('.field-control')) {
    // In their order: a change of the document takes away what the status bar says.
    workOff();
    work();
    return () => {};
  }
  const task = { work };
  waiting.add(task);
  if (!isWatching) {
    isWatching = true;
    addEventListener('keydown', noteKey, true);
    setTimeout(endPause, PAUSE_MS);
  }
  return () => void waiting.delete(task);
}

function noteKey() {
  lastKey = Date.now();
}

function endPause() {
  const left = lastKey + PAUSE_MS - Date.now();
  if (left > 0) return void setTimeout(endPause, left);
  isWatching = false;
  removeEventListener('keydown', noteKey, true);
  workOff();
}

function workOff() {
  for (const task of [...waiting]) if (waiting.delete(task)) task.work();
}

/** Windows in which something was changed that not all know of yet. */
const behind = new WeakSet<AppWindow>();

/** For what a key changes in a form, and nobody sees beyond its own field: the rest of the window hears of it after typing. */
export function changeQuietly(app: AppWindow, change: () => void) {
  app.quietly(change);
  if (behind.has(app)) return;
  behind.add(app);
  let stopWaiting: Off | undefined;
  const latest = setTimeout(tell, LATEST_MS);
  function tell() {
    clearTimeout(latest);
    stopWaiting?.();
    behind.delete(app);
    app.catchUp();
  }
  // By then the next field has the focus.
  queueMicrotask(() => {
    stopWaiting = afterTyping(tell);
  });
}
