import { BESIDE_TYPING } from './takeFocus';

interface Typing {
  /** A selector of what belongs to the text that is typed. */
  fields: string;
  isOpen(): boolean;
  end(): void;
}

const isScrollbar = ({ target, offsetX, offsetY }: MouseEvent) =>
  target instanceof Element &&
  target.matches('.viewer') &&
  (offsetX >= target.clientWidth || offsetY >= target.clientHeight);

/** The typing ends where the user turns to something else. */
export function endElsewhere({ fields, isOpen, end }: Typing, signal: AbortSignal) {
  const isElsewhere = ({ target }: Event) =>
    target instanceof Element && !target.closest(`${fields}, ${BESIDE_TYPING}`);
  function press(event: MouseEvent) {
    const isTouch = event instanceof PointerEvent && event.pointerType === 'touch';
    if (isTouch || !isElsewhere(event)) return;
    // Who scrolls goes on typing: the press would take the focus.
    if (isScrollbar(event)) return event.preventDefault();
    // What is pressed still finds that a text was being typed: a drawing tool then begins nothing.
    setTimeout(() => isOpen() && end());
  }
  const options = { capture: true, signal };
  addEventListener('pointerdown', press, options);
  addEventListener('mousedown', press, options);
  addEventListener('focusin', event => isElsewhere(event) && end(), options);
}
