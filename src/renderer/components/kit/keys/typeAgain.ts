import { focusedElement, takesKeys } from './focus';

/** Text, another key, or what was pasted. */
export type Typed = string | KeyboardEvent | DataTransfer;

const SENT = { bubbles: true, cancelable: true };

/** What a browser does in a text: what it announces, and the command for it. */
const EDITS: Readonly<Record<string, readonly [inputType: string, command: string]>> = {
  Enter: ['insertLineBreak', 'insertLineBreak'],
  Backspace: ['deleteContentBackward', 'delete'],
  Delete: ['deleteContentForward', 'forwardDelete'],
};
const MOVES: Readonly<Record<string, readonly [direction: string, by: string, withCtrl: string]>> = {
  ArrowLeft: ['backward', 'character', 'word'],
  ArrowRight: ['forward', 'character', 'word'],
  ArrowUp: ['backward', 'line', 'paragraph'],
  ArrowDown: ['forward', 'line', 'paragraph'],
  Home: ['backward', 'lineboundary', 'documentboundary'],
  End: ['forward', 'lineboundary', 'documentboundary'],
};
const WITH_CTRL: Readonly<Record<string, string>> = { a: 'selectAll', c: 'copy', x: 'cut', y: 'redo', z: 'undo' };

/** A shortcut that means no text. */
export const isForWindow = ({ key, ctrlKey, altKey }: KeyboardEvent) =>
  /^F\d/.test(key) || (ctrlKey && !altKey && /^[^abciuvxyz]$/i.test(key));

/** Where the focus is now, the page and the browser do what they would have done when it was typed. */
export function typeAgain(typed: Typed) {
  const place = focusedElement();
  if (typed instanceof KeyboardEvent) return pressAgain(typed);
  if (!place || !takesKeys(place)) return;
  const text = typeof typed === 'string' ? typed : typed.getData('text/plain');
  if (place instanceof HTMLSelectElement && text.trim()) choose(place, text);
  else if (!isWritten(place)) for (const key of text) pressAgain(new KeyboardEvent('keydown', { key }));
  else if (
    typeof typed === 'string' ||
    place.dispatchEvent(new ClipboardEvent('paste', { ...SENT, clipboardData: typed }))
  )
    edit(place, 'insertText', 'insertText', text);
}

const isWritten = (place: Element) => !place.matches('select, [type=checkbox], [type=radio]');

function pressAgain(press: KeyboardEvent) {
  const { key, code, ctrlKey, shiftKey, altKey, metaKey } = press;
  const place = focusedElement() ?? document.body;
  // No page is deleted by what was meant for a text.
  if (!takesKeys(place) && !place.closest('[role="dialog"]') && !isForWindow(press)) return;
  const again = new KeyboardEvent('keydown', { ...SENT, key, code, ctrlKey, shiftKey, altKey, metaKey });
  if (!place.dispatchEvent(again)) return;

  const command = ctrlKey && WITH_CTRL[key.toLowerCase()];
  const [direction, by, withCtrl] = MOVES[key] ?? [];
  if (place instanceof HTMLButtonElement) key === 'Enter' && place.click();
  else if (place instanceof HTMLSelectElement) step(place, { ArrowUp: -1, ArrowDown: 1 }[key]);
  else if (!isWritten(place)) key === ' ' && place.click();
  else if (EDITS[key]) edit(place, ...EDITS[key]);
  else if (command) document.execCommand(command);
  else if (direction) getSelection()?.modify(shiftKey ? 'extend' : 'move', direction, ctrlKey ? withCtrl : by);
}

function edit(place: Element, inputType: string, command: string, data?: string) {
  const isFree = place.dispatchEvent(new InputEvent('beforeinput', { ...SENT, inputType, data: data ?? null }));
  if (isFree) document.execCommand(command, false, data);
}

function choose(list: HTMLSelectElement, name: string) {
  const typed = name.trim().toLowerCase();
  step(list, [...list.options].findIndex(({ label }) => label.toLowerCase().startsWith(typed)) - list.selectedIndex);
}

function step(list: HTMLSelectElement, by = 0) {
  const option = list.options[list.selectedIndex + by];
  if (!by || !option) return;
  list.value = option.value;
  list.dispatchEvent(new Event('change', { bubbles: true }));
}
