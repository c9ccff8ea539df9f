import { focusedElement } from '../focus';

/** What can have the focus while a text is being typed: it formats the text, ends the typing by what it does, or is a dialog. */
export const BESIDE_TYPING =
  '.typing-bar, .ribbon, .title-bar, .advanced-panel, .advanced-paragraphs, [data-overlay], .type-ahead';

/** A field that appears has the focus, unless the user is busy with what belongs to it, or in another view of the page. */
export function takeFocus(field: HTMLElement | null) {
  const focused = focusedElement();
  const view = focused?.closest('.viewer');
  if (focused?.closest(BESIDE_TYPING) || (view && view !== field?.closest('.viewer'))) return;
  field?.focus({ preventScroll: true });
}

/** After a click in the ribbon one goes on typing. Whoever came by keyboard may want to choose again. */
export function returnToText() {
  if (focusedElement()?.matches(':is(.ribbon button, .ribbon select):not(:focus-visible)')) focusText();
}

/** The text that is being typed, if any. */
export function focusText() {
  const text = document.querySelector<HTMLElement>(':is(.typed-text, .typed-paragraph)[contenteditable]');
  text?.focus({ preventScroll: true });
  return !!text;
}
