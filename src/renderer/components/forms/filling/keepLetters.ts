import { writtenAnswer } from '../../kit/keys/focus';

/** What the browser tells of a letter beside the new text of its field. */
const EVENTS = ['keydown', 'keypress', 'textInput', 'keyup'] as const;

/**
 * A letter that is written into a field concerns nobody else, but each event would have React ask every component above
 * the field, twice. Those who hear all keys first, for shortcuts, still do.
 */
export function keepLetters(signal: AbortSignal) {
  for (const type of EVENTS)
    addEventListener(type, event => isLetter(event) && event.stopPropagation(), { capture: true, signal });
}

function isLetter(event: Event) {
  const isWritten = !!writtenAnswer(event.target);
  if (!isWritten || !(event instanceof KeyboardEvent)) return isWritten;
  return event.key.length === 1 && !event.ctrlKey && !event.altKey && !event.metaKey;
}
