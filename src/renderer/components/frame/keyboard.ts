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
  addEventListener('keydown', takeKey);
  return () => removeEventListener('keydown', takeKey);
}
