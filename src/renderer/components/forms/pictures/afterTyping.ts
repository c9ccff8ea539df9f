import type { Off } from '../../../../shared/signal';
import { focusedElement } from '../../kit/focus';

/** Whoever fills in a form leaves no longer pause between two keys. */
const PAUSE_MS = 400;

/**
 * For what a field that is being left can do without for a moment: while someone types on in the next one, drawing would
 * hold up his letters, and many answers are drawn together almost as fast as one.
 */
export function afterTyping(work: () => void): Off {
  if (!focusedElement()?.matches('.field-control')) {
    work();
    return () => {};
  }
  const stop = () => {
    clearTimeout(timer);
    removeEventListener('keydown', wait, true);
  };
  const end = () => {
    stop();
    work();
  };
  let timer = setTimeout(end, PAUSE_MS);
  function wait() {
    clearTimeout(timer);
    timer = setTimeout(end, PAUSE_MS);
  }
  addEventListener('keydown', wait, true);
  return stop;
}
