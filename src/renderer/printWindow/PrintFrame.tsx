import './PrintFrame.css';
import { type ReactNode, useEffect } from 'react';
import { isModal } from '../components/kit/keys/focus';
import { t } from '../i18n';
import { core } from './core';

interface PrintFrameProps {
  title: ReactNode;
  /** Stands in the title bar: of several windows, that is all one sees. */
  subject?: string;
  children?: ReactNode;
  /** The manual's section on what is shown. */
  manual?: string;
  /** What has happened last. */
  status?: string;
  buttons?: ReactNode;
  /** In a field, as in every dialog. */
  onEnter?: (() => void) | false;
  /** By Escape, or by the window's own close button. */
  onLeave(): void;
}

export const PROFILES_SECTION = 's-profils-impression';

/** All that the print window shows: its buttons stay in sight, whatever its size. */
export function PrintFrame({
  title,
  subject,
  children,
  status,
  buttons,
  manual = 's-imprimante-pdf',
  onEnter,
  onLeave,
}: PrintFrameProps) {
  useEffect(core.guardPrintWindow, []);
  useEffect(() => {
    function takeKey(press: KeyboardEvent) {
      const { key, target, defaultPrevented, repeat, isComposing } = press;
      if (defaultPrevented || repeat || isComposing || isModal()) return;
      const isInField = target instanceof HTMLInputElement && target.type !== 'color';
      const action = key === 'Escape' ? onLeave : key === 'Enter' && isInField && onEnter;
      if (!action) return;
      press.preventDefault();
      action();
    }
    addEventListener('keydown', takeKey);
    const off = core.onPrintCloseAsked(onLeave);
    return () => {
      removeEventListener('keydown', takeKey);
      off();
    };
  }, [onLeave, onEnter]);
  useEffect(() => {
    function openManual({ key, repeat }: KeyboardEvent) {
      // All dialogs set a part of the profile.
      if (key === 'F1' && !repeat) void window.desktop?.openManual(isModal() ? PROFILES_SECTION : manual);
    }
    // Dialogs keep their keys to themselves.
    addEventListener('keydown', openManual, true);
    return () => removeEventListener('keydown', openManual, true);
  }, [manual]);

  return (
    <main className="print-window">
      <header>{[subject, t('Ostrel PDF')].filter(Boolean).join(' — ')}</header>
      <h1>{title}</h1>
      <div className="dialog-body">{children}</div>
      <div className="dialog-footer">
        <p className="dialog-aside" role="status">
          {status}
        </p>
        {buttons}
      </div>
    </main>
  );
}
