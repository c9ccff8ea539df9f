import { useRef, useState } from 'react';
import { t } from '../../i18n';
import { describeLoadError } from '../../pdf/describeLoadError';
import { statusLine } from '../../state/status';
import type { ActionWindow } from '../../window/appWindow';
import { useAppWindow, useSlice } from '../../window/hooks';
import { CancelledError, cancelActions } from '../../window/runner';
import { Button } from './Button';
import { Trouble } from './fields';

export interface DialogWork {
  running: boolean;
  /** Why the last attempt failed. */
  trouble: string;
  /** Answers whether it was done: not when the action failed, was cancelled, or says false because the user left a question. */
  start(action: (app: ActionWindow, signal: AbortSignal) => Promise<unknown>): Promise<boolean>;
  cancel(): void;
}

/**
 * Work that a dialog starts and outlives: the dialog stays, with all its choices, until the work is done. `WorkLine`
 * shows how far it is or why it failed, `CancelButton` ends first the work and then the dialog.
 */
export function useDialogWork(label: string, onDone: () => void): DialogWork {
  const app = useAppWindow();
  const ending = useRef<AbortController>(undefined);
  const [running, setRunning] = useState(false);
  const [trouble, setTrouble] = useState('');

  function startEnding() {
    ending.current = new AbortController();
    return ending.current;
  }

  return {
    running,
    trouble,
    async start(action) {
      if (ending.current) return false;
      const { signal } = startEnding();
      setRunning(true);
      setTrouble('');
      let isDone = false;
      try {
        await app.run(label, async inner => {
          try {
            isDone = (await action(inner, signal)) !== false;
          } catch (failure) {
            // What is broken off may fail in its own words.
            const error = signal.aborted ? signal.reason : failure;
            if (!(error instanceof CancelledError)) setTrouble(describeLoadError(error));
            throw error;
          }
        });
      } finally {
        ending.current = undefined;
        setRunning(false);
      }
      if (isDone) onDone();
      return isDone;
    },
    cancel() {
      ending.current?.abort(new CancelledError());
      cancelActions(app);
    },
  };
}

export function WorkLine({ work: { running, trouble } }: { work: DialogWork }) {
  const line = useSlice(statusLine);
  return running ? <p role="status">{line}</p> : <Trouble>{trouble}</Trouble>;
}

/** The dialog's `onClose` does the same: `closing(work, onClose)`. */
export const CancelButton = ({ work, onClose }: { work: DialogWork; onClose(): void }) => (
  <Button onClick={closing(work, onClose)}>{t('Annuler')}</Button>
);

export const closing = (work: DialogWork, onClose: () => void) => () => (work.running ? work.cancel() : onClose());
