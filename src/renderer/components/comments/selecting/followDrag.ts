import type { AppWindow } from '../../../window/appWindow';
import { consume } from '../../kit/focus';
import { followPointer } from '../../kit/followPointer';
import { pointing } from './pointing';

/** In pixels. Less is a click. */
const LEAST_DRAG = 4;

interface Drag {
  of?: 'handle';
  begin?(): unknown;
  move?(event: PointerEvent): void;
  /** Without an event when it was given up: by Escape, or because the system has taken the pointer away. */
  end?(release?: PointerEvent): void;
  click?(): void;
}

/** What follows a press on a comment, or on one of its handles. */
export function followDrag(app: AppWindow, press: PointerEvent, { of, begin, move, end, click }: Drag) {
  const keys = new AbortController();
  let isDrag = false;
  const giveUp = followPointer(press, {
    move(event, dx, dy) {
      if (!isDrag) {
        if (Math.hypot(dx, dy) < LEAST_DRAG) return;
        isDrag = true;
        app.set(pointing, { dragged: of ?? 'comment' });
        begin?.();
      }
      move?.(event);
    },
    end(release) {
      keys.abort();
      app.set(pointing, { dragged: null });
      end?.(isDrag ? release : undefined);
      if (release && !isDrag) click?.();
    },
  });
  function takeKey(key: KeyboardEvent) {
    if (key.key !== 'Escape') return;
    consume(key);
    giveUp();
  }
  addEventListener('keydown', takeKey, { capture: true, signal: keys.signal });
}
