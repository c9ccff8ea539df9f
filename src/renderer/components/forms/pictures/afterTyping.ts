import type { Off } from '../../../../shared/signal';
import { focusedElement } from '../../kit/focus';

/** Whoever fills in a form leaves no longer pause between two keys. */
const PAUSE_MS = 400;

/** Dozens wait at a time: they share what is done with each key. */
const waiting = new Set<{ work(): void }>();
let isWatching = false;
let lastKey = 0;

/**
 * For what a field that is being left can do without for a moment: while someone types on in the next one, drawing would
 * hold up his letters, and many answers are drawn together almost as fast as one.
 */
export function afterTyping(work: () => void): Off {
  if (!focusedElement()?.matches('.field-control')) {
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
  for (const task of [...waiting]) if (waiting.delete(task)) task.work();
}
