import type { Off } from '../../../../shared/signal';
import { topOverlay } from '../keys/focus';

const textOf = (field: Element) => (field as HTMLInputElement).value ?? field.textContent;

/**
 * The browser has one undo for the whole page. Beyond what was typed in a dialog, it would go on in the fields behind it
 * and take the focus there, so that the dialog no longer hears a key.
 */
export function keepUndoInside(box: HTMLElement): Off {
  const before = new Map<Element, string | null>();
  const remember = ({ target }: Event) => {
    if (target instanceof Element && !before.has(target)) before.set(target, textOf(target));
  };
  function take(press: KeyboardEvent) {
    const { key, ctrlKey, altKey, shiftKey } = press;
    if (!ctrlKey || altKey || !/^[yz]$/i.test(key) || box !== topOverlay()) return;
    const isUndo = key.toLowerCase() === 'z' && !shiftKey;
    const isOwn = isUndo ? [...before].some(([field, text]) => textOf(field) !== text) : before.size > 0;
    if (!isOwn) press.preventDefault();
  }
  box.addEventListener('beforeinput', remember, true);
  addEventListener('keydown', take, true);
  return () => {
    box.removeEventListener('beforeinput', remember, true);
    removeEventListener('keydown', take, true);
  };
}
