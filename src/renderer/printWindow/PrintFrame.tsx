import './PrintFrame.css';
import { type ReactNode, useEffect } from 'react';
import { isModal } from '../components/kit/focus';
import { core } from './core';

interface PrintFrameProps {
  title: ReactNode;
  children?: ReactNode;
  /** What has happened last. */
  status?: string;
  buttons?: ReactNode;
  /** By Escape, or by the window's own close button. */
  onLeave(): void;
}

/** All that the print window shows: its buttons stay in sight, whatever its size. */
export function PrintFrame({ title, children, status, buttons, onLeave }: PrintFrameProps) {
  useEffect(core.guardPrintWindow, []);
  useEffect(() => {
    function takeKey(press: KeyboardEvent) {
      if (press.key !== 'Escape' || press.defaultPrevented || press.repeat || press.isComposing || isModal()) return;
      press.preventDefault();
      onLeave();
    }
    addEventListener('keydown', takeKey);
    const off = core.onPrintCloseAsked(onLeave);
    return () => {
      removeEventListener('keydown', takeKey);
      off();
    };
  }, [onLeave]);

  return (
    <main className="print-window">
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
