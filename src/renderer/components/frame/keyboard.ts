import { withholdFromBrowser } from '../../shell/browserKeys';
import type { AppWindow } from '../../window/appWindow';
import { cancelActions } from '../../window/runner';
import { commandForShortcut } from '../../window/shortcuts';
import { takesKeys } from '../kit/focus';

/** The keys that no control, menu or dialog has taken. */
export function followKeyboard(app: AppWindow) {
  function takeKey(press: KeyboardEvent) {
    if (press.defaultPrevented) return;
    if (press.key === 'Escape') return cancelActions(app);
    const id = !takesKeys(press.target) && commandForShortcut(press);
    if (!id) return withholdFromBrowser(press);
    press.preventDefault();
    app.command(id);
  }
  const listening = new AbortController();
  const { signal } = listening;
  addEventListener('keydown', takeKey, { signal });
  // Beside the pages, the browser would zoom the whole window.
  addEventListener('wheel', wheel => wheel.ctrlKey && wheel.preventDefault(), { passive: false, signal });
  return () => listening.abort();
}
