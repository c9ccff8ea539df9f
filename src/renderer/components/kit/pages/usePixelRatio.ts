import { useSyncExternalStore } from 'react';
import { Signal } from '../../../../shared/signal';

const changed = new Signal();

function followScreen() {
  matchMedia(`(resolution: ${devicePixelRatio}dppx)`).addEventListener('change', followScreen, { once: true });
  changed.emit();
}
followScreen();

/** Pixels of the screen per pixel of the window. It changes when the window moves to another screen. */
export const usePixelRatio = () => useSyncExternalStore(changed.on, () => devicePixelRatio || 1);
