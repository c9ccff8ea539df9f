import type { KeyboardEvent, MouseEvent } from 'react';
import { type Direction, focusedElement, stepFor, takesKeys, usableControls } from '../keys/focus';

function moveAmongButtons(press: KeyboardEvent, direction: Direction) {
  const { key, altKey, ctrlKey, metaKey, shiftKey, defaultPrevented, currentTarget } = press;
  const isOnButton = focusedElement()?.matches('button') && currentTarget.contains(focusedElement());
  if (altKey || ctrlKey || metaKey || shiftKey || defaultPrevented || !isOnButton) return;
  const next = stepFor(key, direction, usableControls(currentTarget, 'button'));
  if (!next) return;
  press.preventDefault();
  next.focus();
}

/** After a click on a button of a bar, the keys still go to the document. A field is left, so that it counts. */
export function keepFocus(press: MouseEvent) {
  if (!(press.target as Element).closest('button')) return;
  press.preventDefault();
  const focused = focusedElement();
  if (takesKeys(focused)) focused?.blur();
}

/** The listeners of a bar of buttons around the document. */
export const buttonBar = (direction: Direction) => ({
  onKeyDown: (press: KeyboardEvent) => moveAmongButtons(press, direction),
  onMouseDown: keepFocus,
});

/** With `disabled`, a button would lose the focus for good each time the window is busy. */
export const pressable = <Click>(enabled: boolean, onClick: Click) =>
  enabled ? { onClick } : { 'aria-disabled': true, tabIndex: -1 };
