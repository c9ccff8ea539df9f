import type { MouseEvent } from 'react';
import { keepFocus } from '../controls/buttonBar';
import { focusedElement } from '../keys/focus';

const TYPED = ':is(.typed-text, .typed-paragraph)[contenteditable]';

/** What can be used while a text is being typed: it formats the text, ends the typing by what it does, or lies over the page. */
export const BESIDE_TYPING =
  '.typing-bar, .ribbon, .title-bar, .doc-tabs, .advanced-panel, .advanced-paragraphs, [data-overlay], .type-ahead, .pop-up-menu';

/** A field that appears has the focus, unless the user is busy with what belongs to it, or in another view of the page. */
export function takeFocus(field: HTMLElement | null) {
  const focused = focusedElement();
  const view = focused?.closest('.viewer');
  if (focused?.closest(BESIDE_TYPING) || (view && view !== field?.closest('.viewer'))) return;
  field?.focus({ preventScroll: true });
}

/** As `keepFocus`, and a text that is being typed on a page keeps it too. */
export function keepTextFocus(press: MouseEvent) {
  const isOnButton = (press.target as Element).closest('button');
  if (isOnButton && focusedElement()?.matches(TYPED)) press.preventDefault();
  else keepFocus(press);
}

/** After a click in the ribbon one goes on typing. Whoever came by keyboard may want to choose again. */
export function returnToText() {
  if (focusedElement()?.matches(':is(.ribbon button, .ribbon select):not(:focus-visible)') ?? true) focusText();
}

/** The text that is being typed, if any. */
export function focusText() {
  const text = document.querySelector<HTMLElement>(TYPED);
  text?.focus({ preventScroll: true });
  return !!text;
}
