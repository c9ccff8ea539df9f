import { focusedElement, tabStops, topOverlay } from '../keys/focus';

/**
 * A button may go with what it does, and the focus with it. The next control in the dialog's body then gets it, as if
 * Tab had been pressed; after the last one that before. Its footer is left out: there, Enter would end the dialog.
 */
export function replaceLostFocus(box: HTMLElement) {
  let last: Element | null = null;
  /** Stays where the control was when that goes. */
  const place = new Range();

  function remember(focused: EventTarget | null) {
    last = focused instanceof Element && focused !== box && focused.closest('[data-overlay]') === box ? focused : null;
    if (last) place.setStartBefore(last);
    place.collapse(true);
  }
  function replace() {
    if (focusedElement() || box !== topOverlay()) return;
    const stops = tabStops(box).filter(stop => stop.closest('.dialog-body'));
    const next = stops.find(stop => place.comparePoint(stop, 0) >= 0) ?? stops.at(-1) ?? box;
    next.focus();
  }

  const changes = new MutationObserver(() => {
    if (!last || last.isConnected) return;
    last = null;
    // What the dialog holds may have a better place for it, and says so once it is drawn.
    setTimeout(replace);
  });
  const onFocus = ({ target }: FocusEvent) => remember(target);
  remember(document.activeElement);
  box.addEventListener('focusin', onFocus);
  changes.observe(box, { childList: true, subtree: true });
  return () => {
    changes.disconnect();
    box.removeEventListener('focusin', onFocus);
  };
}
