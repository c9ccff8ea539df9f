import './EarlyPress.css';
import { type PointerEvent as Press, type SyntheticEvent, useEffect, useRef } from 'react';
import { followPointer } from '../gestures/followPointer';
import { swallowClick } from '../gestures/swallowClick';
import { holdKeys } from '../keys/heldKeys';

/** Covers a page until the layer of a tool is there: that gets the press that came too early. */
export function EarlyPress({ title }: { title?: string }) {
  const isLeft = useRef(false);
  const held = useRef<() => void>(null);
  useEffect(
    () => () => {
      isLeft.current = true;
      held.current?.();
    },
    [],
  );

  function hold(press: Press) {
    press.stopPropagation();
    if (press.button !== 0 || held.current) return;
    const keys = holdKeys();
    followPointer(press.nativeEvent, {
      move() {},
      end(release) {
        held.current = () => {
          if (release) pressAgain(press.nativeEvent, release);
          // In a task of its own: the press may open a dialog, for which they are.
          setTimeout(keys.release);
        };
        if (!isLeft.current) return;
        held.current();
        // The browser reports the click to the page, since the cover is gone.
        swallowClick();
      },
    });
  }
  const stop = (event: SyntheticEvent) => event.stopPropagation();
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions lint/a11y/useKeyWithClickEvents: the keyboard has what comes in its place
    <div className="early-press" aria-busy title={title} onPointerDown={hold} onMouseDown={stop} onClick={stop} />
  );
}

/** On what lies there now. */
function pressAgain(press: PointerEvent, release: PointerEvent) {
  const send = (event: PointerEvent, ...types: string[]) => {
    const place = document.elementFromPoint(event.clientX, event.clientY);
    for (const type of types) {
      const Kind = type.startsWith('pointer') ? PointerEvent : MouseEvent;
      place?.dispatchEvent(new Kind(type, event));
    }
  };
  send(press, 'pointerdown', 'mousedown');
  send(release, 'pointermove', 'pointerup', 'mouseup');
  if (Math.hypot(release.clientX - press.clientX, release.clientY - press.clientY) < 4) send(release, 'click');
}
