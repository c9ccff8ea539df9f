import { type RefObject, useEffect, useEffectEvent } from 'react';
import { topOverlay } from '../../kit/keys/focus';

/** Alt and a letter, wherever the focus is, as long as the dialog within `frame` lies on top. */
export function useAltKey(letter: string, frame: RefObject<HTMLElement | null>, run: () => void) {
  const takeKey = useEffectEvent((press: KeyboardEvent) => {
    const isOurs = press.altKey && !press.ctrlKey && press.key.toLowerCase() === letter;
    if (!isOurs || !frame.current?.contains(topOverlay() ?? null)) return;
    press.preventDefault();
    if (!press.repeat) run();
  });
  useEffect(() => {
    const listen = (press: KeyboardEvent) => takeKey(press);
    addEventListener('keydown', listen, true);
    return () => removeEventListener('keydown', listen, true);
  }, []);
}
