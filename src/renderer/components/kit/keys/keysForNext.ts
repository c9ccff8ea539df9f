import { takesKeys } from './focus';
import { holdKeys } from './heldKeys';

/** What is typed before a command has `opened` its dialog or its field goes there: the first time, its code is still loading. */
export async function keysForNext<Result>(opened: Promise<Result>): Promise<Result> {
  const keys = holdKeys();
  const listening = new AbortController();
  const { signal } = listening;
  function give() {
    if (signal.aborted) return;
    listening.abort();
    // Whoever focuses a field may still put something into it, and a dialog takes the keys once it is drawn.
    setTimeout(keys.release);
  }
  addEventListener('focusin', ({ target }) => takesKeys(target) && give(), { capture: true, signal });
  return opened.finally(give);
}
