import './Dialog.css';
import { type KeyboardEvent, type MouseEvent, type ReactNode, useId, useRef } from 'react';
import { withholdFromBrowser } from '../../shell/browserKeys';
import { classes } from './classes';
import { OVERLAY, tabStops } from './focus';
import { useDialogFocus } from './useDialogFocus';

export interface DialogProps {
  title: string;
  children: ReactNode;
  /** The user wants it gone, with Escape or a click beside it. It is the caller who removes it. */
  onClose(): void;
  /** Its buttons, at the right; those before a `<span className="spacer" />` at the left. */
  footer?: ReactNode;
  size?: 'small' | 'medium' | 'large';
  className?: string;
  /** A click beside it does nothing: it holds work that would be lost. */
  stays?: boolean;
  /** Enter, while the box itself has the focus. */
  onEnter?(): void;
}

/** The modal frame of every dialog. Of several, the last in the page lies on top and has the keyboard. */
export function Dialog({ title, children, onClose, footer, size, className, stays, onEnter }: DialogProps) {
  const titleId = useId();
  const box = useDialogFocus(onClose);
  const veil = useVeilClick(() => stays || onClose());

  function takeKey(press: KeyboardEvent) {
    press.stopPropagation();
    if (press.defaultPrevented || press.nativeEvent.isComposing) return;
    withholdFromBrowser(press.nativeEvent);
    const { key, target, repeat } = press;
    // A key that is still held must not answer the next question too.
    const answers =
      key === 'Escape' || (key === 'Enter' && (target === box.current || target instanceof HTMLButtonElement));
    if (answers && repeat) return press.preventDefault();

    const action = key === 'Escape' ? onClose : key === 'Enter' && target === box.current && onEnter;
    if (!action) return;
    press.preventDefault();
    action();
  }

  /** Catches Tab where it leaves the box, and sends it to the other end. */
  const goRoundTo = (end: 0 | -1) => ({
    tabIndex: 0,
    onFocus: () => box.current && (tabStops(box.current).at(end) ?? box.current).focus(),
  });

  return (
    <div className="dialog-veil" {...veil}>
      <span {...goRoundTo(-1)} />
      <div
        {...OVERLAY}
        ref={box}
        className={classes('dialog', size && `dialog-${size}`, className)}
        role="dialog"
        aria-modal="true"
        aria-labelledby={titleId}
        tabIndex={-1}
        onKeyDown={takeKey}
      >
        <h2 id={titleId}>{title}</h2>
        <div className="dialog-body">{children}</div>
        {footer && <div className="dialog-footer">{footer}</div>}
      </div>
      <span {...goRoundTo(0)} />
    </div>
  );
}

/**
 * A click that begins and ends on the veil. The browser also reports one there when a text is selected by dragging out
 * of the box, or into it; and the second half of the double click that opened the dialog lands there.
 */
function useVeilClick(onClick: () => void) {
  const onVeil = useRef(false);
  const isOnVeil = (event: MouseEvent) => event.target === event.currentTarget;
  return {
    onMouseDown(press: MouseEvent) {
      onVeil.current = isOnVeil(press) && press.detail <= 1;
      // The focus stays in the box.
      if (isOnVeil(press)) press.preventDefault();
    },
    onMouseUp(release: MouseEvent) {
      onVeil.current &&= isOnVeil(release);
    },
    onClick(click: MouseEvent) {
      if (onVeil.current && isOnVeil(click)) onClick();
    },
  };
}
