import type { FocusEvent } from 'react';

/** Marks a dialog or a menu. The last one in the page lies on top, whichever root has drawn it. */
export const OVERLAY = { 'data-overlay': '' };

/** Marks a field with `Proposals`, for screen readers and for the browser, whose own would lie over them. */
export const PROPOSING = {
  role: 'combobox',
  autoComplete: 'off',
  'aria-haspopup': 'listbox',
  'aria-expanded': false,
} as const;

export const topOverlay = () => [...document.querySelectorAll<HTMLElement>('[data-overlay]')].at(-1);

export const isModal = () => !!document.querySelector('[aria-modal]');

/** Null where the focus is nowhere. */
export function focusedElement() {
  const focused = document.activeElement;
  return focused instanceof HTMLElement && focused !== document.body ? focused : null;
}

/** Without what the File view or the advanced editor covers. */
export const reachable = (selector: string) =>
  [...document.querySelectorAll<HTMLElement>(selector)].filter(element => !element.closest('[inert]'));

/** A field, in which keys are no shortcuts. */
export const takesKeys = (target: EventTarget | null) =>
  target instanceof HTMLElement && (target.isContentEditable || target.matches('input, textarea, select'));

/** The field of a document's form that this is, if one writes into it. */
export const writtenAnswer = (target: EventTarget | null) =>
  target instanceof HTMLElement &&
  target.matches('.field-control:is(input, textarea):not([type=checkbox], [type=radio])')
    ? (target as HTMLInputElement | HTMLTextAreaElement)
    : undefined;

const leftForAnotherWindow = new WeakSet<Element>();

/** What is typed replaces the text of a field that one enters. Who only looked at another window goes on where he was. */
export function selectOnEntry({ target: field }: FocusEvent<HTMLInputElement>) {
  if (!leftForAnotherWindow.delete(field)) field.select();
  const note = () => document.activeElement === field && leftForAnotherWindow.add(field);
  field.addEventListener('blur', note, { once: true });
}

/** The key is used up: neither the browser nor any other listener acts on it. */
export function consume(press: KeyboardEvent) {
  press.preventDefault();
  press.stopImmediatePropagation();
}

const CAN_BE_STOPS = 'a[href], button, input, select, textarea, summary, [tabindex], [contenteditable="true"]';

function isStop(within: HTMLElement, element: HTMLElement) {
  const isPassedOver =
    element instanceof HTMLInputElement &&
    element.type === 'radio' &&
    !element.checked &&
    !!within.querySelector(`input[name="${CSS.escape(element.name)}"]:checked`);
  return !element.matches(':disabled, [tabindex="-1"], [inert] *') && element.checkVisibility() && !isPassedOver;
}

/** Where Tab stops within an element, in order. */
export const tabStops = (within: HTMLElement) =>
  [...within.querySelectorAll<HTMLElement>(CAN_BE_STOPS)].filter(element => isStop(within, element));

/** Where Tab leads from a stop, by the ranks of the others. Of hundreds, only those on the way are looked at. */
export function nextTabStop(
  from: HTMLElement,
  step: 1 | -1,
  within: HTMLElement,
  rankOf: (stop: HTMLElement) => number,
) {
  const rank = rankOf(from);
  return Array.from(within.querySelectorAll<HTMLElement>(CAN_BE_STOPS), element => ({ element, rank: rankOf(element) }))
    .filter(other => (other.rank - rank) * step > 0)
    .sort((a, b) => (a.rank - b.rank) * step)
    .find(({ element }) => isStop(within, element))?.element;
}

const ARROWS = { horizontal: ['ArrowLeft', 'ArrowRight'], vertical: ['ArrowUp', 'ArrowDown'] };

export type Direction = keyof typeof ARROWS;

/** The item of a row or list to which a key moves the focus, going round at the ends; none for other keys. */
export function stepFor(key: string, direction: Direction, items: readonly HTMLElement[]) {
  const [back, forth] = ARROWS[direction];
  const at = items.indexOf(document.activeElement as HTMLElement);
  if (key === forth) return items[(at + 1) % items.length];
  if (key === back) return items.at(Math.max(at, 0) - 1);
  return key === 'Home' ? items[0] : key === 'End' ? items.at(-1) : undefined;
}

const isUsable = (control: Element) =>
  !control.matches(':disabled, [aria-disabled="true"]') && control.checkVisibility({ visibilityProperty: true });

export const usableControls = (within: Element | null | undefined, selector = 'button, select, input') =>
  Array.from(within?.querySelectorAll<HTMLElement>(selector) ?? []).filter(isUsable);
