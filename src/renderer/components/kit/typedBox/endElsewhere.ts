import { finishTyping } from '../../../state/typing/typing';
import type { AppWindow } from '../../../window/appWindow';
import { during, type Readable } from '../../../window/slices';
import { BESIDE_TYPING } from './takeFocus';

const isScrollbar = ({ target, offsetX, offsetY }: MouseEvent) =>
  target instanceof Element &&
  target.matches('.viewer') &&
  (offsetX >= target.clientWidth || offsetY >= target.clientHeight);

/**
 * The typing ends where the user turns to something else. `openText` gives what is the same for as long as one text is
 * typed, null when there is none; `fields` selects what belongs to it.
 */
export const endElsewhere = <Value>(
  app: AppWindow,
  readable: Readable<Value>,
  openText: (value: Value) => object | null | undefined,
  fields: string,
) =>
  during(
    app,
    readable,
    value => openText(value) ?? null,
    (text, signal) => {
      const isElsewhere = ({ target }: Event) =>
        target instanceof Element && !target.closest(`${fields}, ${BESIDE_TYPING}`);
      function press(event: MouseEvent) {
        const isTouch = event instanceof PointerEvent && event.pointerType === 'touch';
        if (isTouch || !isElsewhere(event)) return;
        // Who scrolls goes on typing: the press would take the focus.
        if (isScrollbar(event)) return event.preventDefault();
        // What is pressed still finds that a text was being typed: a drawing tool then begins nothing.
        setTimeout(() => openText(app.get(readable)) === text && finishTyping(app));
      }
      const options = { capture: true, signal };
      addEventListener('pointerdown', press, options);
      addEventListener('mousedown', press, options);
      addEventListener('focusin', event => isElsewhere(event) && finishTyping(app), options);
    },
  );
