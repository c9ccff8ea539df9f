import { t } from '../../i18n';
import { busy, setNotice } from '../../state/frame/status';
import type { AppWindow } from '../../window/appWindow';
import { until } from '../../window/slices';
import { consume, isModal, takesKeys } from '../kit/keys/focus';

const EDITING = new Set(['Enter', 'Backspace', 'Delete']);
const HELD = new Set(['Shift', 'CapsLock', 'Dead']);

/**
 * Ctrl+S closes the editor, and who was typing may go on without looking. Such keys change nothing, least of all what is
 * selected in the window, and the status bar says so, until one presses anything else. The answer is to be called once the
 * save has begun, which has its own words at its end, or where the editor stays.
 */
export function tellOfKeysAfterSave(app: AppWindow) {
  const listening = new AbortController();
  const options = { capture: true, signal: listening.signal };
  const stop = () => listening.abort();
  let isLost = false;
  let isOver = false;
  const tell = () =>
    setNotice(
      app,
      t('L’éditeur avancé s’est fermé à l’enregistrement : ces lettres ne sont pas entrées dans le texte.'),
    );
  addEventListener('pointerdown', stop, options);
  addEventListener(
    'keydown',
    press => {
      const { key, ctrlKey, altKey, metaKey, target } = press;
      if (HELD.has(key)) return;
      const isTyped = (key.length === 1 || EDITING.has(key)) && !(ctrlKey || altKey || metaKey);
      if (!isTyped || takesKeys(target) || isModal()) return stop();
      consume(press);
      isLost = true;
      if (isOver) tell();
    },
    options,
  );
  return async (isSaving: boolean) => {
    if (!isSaving) return stop();
    await until(app, busy, busy => !busy);
    isOver = true;
    if (isLost) tell();
  };
}
