import './useDialogWork.css';
import { type ReactNode, type RefObject, useLayoutEffect, useRef, useState } from 'react';
import { capitalised } from '../../../../shared/capitalised';
import { describeLoadError } from '../../../pdf/opening/describeLoadError';
import { setStatus, status, statusLine } from '../../../state/frame/status';
import type { ActionWindow } from '../../../window/appWindow';
import { useAppWindow, useSlice } from '../../../window/hooks';
import { CancelledError, cancelActions } from '../../../window/runner';
import { classes } from '../classes';
import { Trouble } from '../controls/fields';
import { focusedElement } from '../keys/focus';

export interface DialogWork {
  running: boolean;
  /** What had the focus when it began. */
  opener: RefObject<HTMLElement | null>;
  /** Why the last attempt failed. */
  trouble: string;
  /** What else is to be known of it, such as a file that was left out. */
  said: string;
  /** All that in a line of the dialog; and while it runs, how far it is. */
  line: ReactNode;
  /** Answers whether it was done: not when the action failed, was cancelled, or says false because the user left a question. */
  start(action: (app: ActionWindow, signal: AbortSignal) => Promise<unknown>): Promise<boolean>;
  cancel(): void;
  /** The user has seen to what was wrong. */
  forgetTrouble(): void;
}

/**
 * Work that a dialog starts and outlives: the dialog stays, with all its choices, until the work is done. As its `work`,
 * it also shows how far that is or why it failed.
 */
export function useDialogWork(label: string, onDone: () => void): DialogWork {
  const app = useAppWindow();
  const ending = useRef<AbortController>(undefined);
  const opener = useRef<HTMLElement>(null);
  const [running, setRunning] = useState(false);
  const [trouble, setTrouble] = useState('');
  const [said, setSaid] = useState('');

  return {
    running,
    opener,
    trouble,
    said,
    line: <WorkLine running={running} trouble={trouble} said={said} />,
    async start(action) {
      if (ending.current) return false;
      const own = new AbortController();
      const { signal } = own;
      ending.current = own;
      // Before a file dialog takes it.
      opener.current = focusedElement();
      setRunning(true);
      setTrouble('');
      setStatus(app, '');
      let isDone = false;
      try {
        await app.run(label, async inner => {
          try {
            isDone = (await action(inner, signal)) !== false;
            // The status bar, which says why a file stays out, lies behind the dialog.
            const { message, stays } = app.get(status);
            if (!isDone && stays) setTrouble(message);
          } catch (failure) {
            // What is broken off may fail in its own words.
            const error = signal.aborted ? signal.reason : failure;
            if (!(error instanceof CancelledError)) setTrouble(describeLoadError(error));
            throw error;
          }
        });
      } finally {
        ending.current = undefined;
        // The status bar lies behind the dialog.
        setSaid(app.get(status).message);
        setRunning(false);
      }
      if (isDone) onDone();
      return isDone;
    },
    cancel() {
      ending.current?.abort(new CancelledError());
      cancelActions(app);
    },
    forgetTrouble() {
      setTrouble('');
      setSaid('');
    },
  };
}

interface WorkFieldsProps {
  work: DialogWork;
  /** Lays the fields out; without it they stand in the dialog as if each were there by itself. */
  className?: string;
  children: ReactNode;
}

/** What the user chooses for the work: it can't be changed while that is done by it, and has the focus back afterwards. */
export function WorkFields({ work: { running, opener }, className = 'in-place', children }: WorkFieldsProps) {
  const box = useRef<HTMLDivElement>(null);
  useLayoutEffect(() => {
    // Nothing else has the focus.
    const isFree = !running && document.activeElement?.contains(box.current);
    if (isFree && box.current?.contains(opener.current)) opener.current?.focus();
  }, [running, opener]);
  return (
    <div ref={box} className={classes('work-fields', className)} inert={running}>
      {children}
    </div>
  );
}

function WorkLine({ running, trouble, said }: Pick<DialogWork, 'running' | 'trouble' | 'said'>) {
  const line = useSlice(statusLine);
  // After the status bar's « Erreur : » it goes on in small letters.
  if (trouble && !running) return <Trouble>{capitalised(trouble)}</Trouble>;
  const sentence = running ? line : said;
  return sentence ? <p role="status">{sentence}</p> : null;
}
