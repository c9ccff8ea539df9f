import { consume } from '../keys/focus';
import { followPointer } from './followPointer';

/** In pixels. Less is a click. */
const LEAST_DRAG = 4;

export interface Drag {
  begin?(): unknown;
  /** `dx` and `dy` count from the press. */
  move?(event: PointerEvent, dx: number, dy: number): void;
  /** Without an event when it was given up: by Escape, or because the system has taken the pointer away. */
  end?(release?: PointerEvent): void;
  click?(release: PointerEvent): void;
}

/** What follows a press on something that can be dragged. */
export function followDrag(press: PointerEvent, { begin, move, end, click }: Drag) {
  const keys = new AbortController();
  let isDrag = false;
  const giveUp = followPointer(press, {
    move(event, dx, dy) {
      if (!isDrag) {
        if (Math.hypot(dx, dy) < LEAST_DRAG) return;
        isDrag = true;
        begin?.();
      }
      move?.(event, dx, dy);
    },
    end(release) {
      keys.abort();
      end?.(isDrag ? release : undefined);
      if (release && !isDrag) click?.(release);
    },
  });
  function takeKey(key: KeyboardEvent) {
    if (key.key !== 'Escape') return;
    consume(key);
    giveUp();
  }
  addEventListener('keydown', takeKey, { capture: true, signal: keys.signal });
}
