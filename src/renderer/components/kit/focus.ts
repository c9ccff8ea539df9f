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

/** The key is used up: neither the browser nor any other listener acts on it. */
export function consume(press: KeyboardEvent) {
  press.preventDefault();
  press.stopImmediatePropagation();
}

/** Where Tab stops within an element, in order. */
export function tabStops(within: HTMLElement): HTMLElement[] {
  const candidates = within.querySelectorAll<HTMLElement>(
    'a[href], button, input, select, textarea, summary, [tabindex], [contenteditable="true"]',
  );
  const isPassedOver = (element: HTMLElement) =>
    element instanceof HTMLInputElement &&
    element.type === 'radio' &&
    !element.checked &&
    !!within.querySelector(`input[name="${CSS.escape(element.name)}"]:checked`);
  return [...candidates].filter(
    element =>
      !element.matches(':disabled, [tabindex="-1"], [inert] *') && element.checkVisibility() && !isPassedOver(element),
  );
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
