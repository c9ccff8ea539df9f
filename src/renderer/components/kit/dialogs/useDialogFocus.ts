import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { withholdFromBrowser } from '../../../shell/browserKeys';
import { consume, focusedElement, topOverlay } from '../keys/focus';
import { keepUndoInside } from './keepUndoInside';
import { replaceLostFocus } from './replaceLostFocus';

/** Gives a dialog's box the keyboard for as long as it is the topmost, and hands the focus back afterwards. */
export function useDialogFocus(onEscape: () => void) {
  const box = useRef<HTMLDivElement>(null);
  // Before the first drawing, in which a field may take the focus by itself.
  const [opener] = useState(openerOfDialog);
  const leave = useEffectEvent(onEscape);

  useEffect(() => {
    const own = box.current;
    const takeStrayKey = (press: KeyboardEvent) => {
      if (!own || own !== topOverlay() || own.contains(press.target as Node)) return;
      // The focus has got lost, as when the button that had it is disabled. Nothing behind the veil gets the key.
      own.focus();
      withholdFromBrowser(press);
      if (press.key !== 'Escape') return press.stopPropagation();
      consume(press);
      if (!press.repeat) leave();
    };
    addEventListener('keydown', takeStrayKey, true);
    const stopReplacing = own && replaceLostFocus(own);
    const freeUndo = own && keepUndoInside(own);
    focusTopDialog(opener);

    return () => {
      removeEventListener('keydown', takeStrayKey, true);
      stopReplacing?.();
      freeUndo?.();
      if (!focusedElement()) opener?.focus({ preventScroll: true });
      focusTopDialog();
    };
  }, [opener]);

  return box;
}

/**
 * What gets the focus back: a control of another dialog, one that was reached by keyboard, or what lies on a page. A
 * button that was clicked does not, or the next Space or Enter, meant for the document, would press it again.
 */
function openerOfDialog() {
  const focused = focusedElement();
  return focused?.matches('[role="dialog"], [role="dialog"] *, :focus-visible, .viewer :not(button)') ? focused : null;
}

/** A dialog that opens below another leaves the focus where it was. */
function focusTopDialog(before?: HTMLElement | null) {
  const top = topOverlay();
  if (top?.getAttribute('role') !== 'dialog' || top.contains(document.activeElement)) return;
  (before && top.contains(before) ? before : top).focus({ preventScroll: true });
}
