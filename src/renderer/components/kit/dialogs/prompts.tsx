import { type ReactNode, useId, useState } from 'react';
import { flushSync } from 'react-dom';
import { createRoot } from 'react-dom/client';
import { withoutTurns } from '../../../../shared/plainName';
import { t } from '../../../i18n';
import { Button } from '../controls/Button';
import { Field } from '../controls/fields';
import { focusedElement, selectOnEntry } from '../keys/focus';
import { Dialog } from './Dialog';

export interface TextQuestion {
  title: string;
  label: string;
  value?: string;
  password?: boolean;
}

export interface Confirmation {
  title: string;
  /** Line breaks of the message are kept. */
  message: string;
  confirm: string;
  cancel?: string;
  /** What is lost can't be had back: who presses Enter unread loses nothing. */
  loses?: boolean;
  /** Takes the question away as if cancelled: there is nothing left to ask. */
  settled?: AbortSignal | undefined;
}

/** The text exactly as typed, which may be empty; null when the user gives none. */
export const askText = (question: TextQuestion) =>
  showPrompt<string | null>(done => <TextPrompt {...question} done={done} />);

export const askConfirm = ({ settled, ...question }: Confirmation) =>
  showPrompt<boolean>(done => {
    settled?.addEventListener('abort', () => done(false));
    return <ConfirmPrompt {...question} done={done} />;
  });

/** What must not be missed: it stays until it has been read. */
export const showMessage = (message: Pick<Confirmation, 'title' | 'message'>) =>
  showPrompt<void>(done => <MessagePrompt {...message} done={done} />);

/** Draws a question above everything else, for any code of the page. Only its first answer counts. */
export function showPrompt<Answer>(render: (done: (answer: Answer) => void) => ReactNode): Promise<Answer> {
  return new Promise((resolve, reject) => {
    const asker = focusedElement();
    const host = document.createElement('div');
    host.className = 'prompt-host';
    document.body.append(host);

    const end = (settle: () => void) => {
      if (!host.isConnected) return;
      host.remove();
      asker?.focus({ preventScroll: true });
      settle();
      // React can't take the dialog away from within one of its own events.
      setTimeout(() => root.unmount());
    };
    // Who waits for a prompt that can't be drawn would keep the window busy for ever.
    const root = createRoot(host, { onUncaughtError: error => end(() => reject(error)) });
    const prompt = render(answer => end(() => resolve(answer)));
    // Before the next key arrives; but not here, where React may be at work.
    queueMicrotask(() => flushSync(() => root.render(prompt)));
  });
}

function TextPrompt({ title, label, value = '', password, done }: TextQuestion & { done(text: string | null): void }) {
  const [text, setText] = useState(value);
  return (
    <Dialog title={title} size="small" onClose={() => done(null)} answer={{ label: t('OK'), give: () => done(text) }}>
      <Field label={label}>
        <input
          autoFocus
          type={password ? 'password' : 'text'}
          autoComplete="off"
          value={text}
          onChange={event => setText(event.target.value)}
          onFocus={selectOnEntry}
        />
      </Field>
    </Dialog>
  );
}

function MessagePrompt({ title, message, done }: Pick<Confirmation, 'title' | 'message'> & { done(): void }) {
  const messageId = useId();
  const footer = (
    <Button autoFocus kind="primary" aria-describedby={messageId} onClick={() => done()}>
      {t('OK')}
    </Button>
  );
  return (
    <Dialog title={title} size="small" footer={footer} onClose={() => done()} onEnter={() => done()}>
      <p id={messageId} className="prompt-message">
        {message}
      </p>
    </Dialog>
  );
}

function ConfirmPrompt({ done, ...question }: Omit<Confirmation, 'settled'> & { done(confirmed: boolean): void }) {
  const { title, message, confirm, cancel, loses = false } = question;
  const messageId = useId();
  const footer = (
    <>
      <Button autoFocus={loses} aria-describedby={messageId} onClick={() => done(false)}>
        {cancel ?? t('Annuler')}
      </Button>
      <Button autoFocus={!loses} kind="primary" aria-describedby={messageId} onClick={() => done(true)}>
        {confirm}
      </Button>
    </>
  );
  return (
    <Dialog title={title} size="small" footer={footer} onClose={() => done(false)} onEnter={() => done(!loses)}>
      <p id={messageId} className="prompt-message">
        {withoutTurns(message)}
      </p>
    </Dialog>
  );
}
