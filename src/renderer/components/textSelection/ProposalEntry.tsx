/*
 * A small form for one line of text that passes every change on to the shared typing state.
 * Submitting and Ctrl+Enter finish the typing, Escape and the second button give it up, and each
 * of these ways then gives the focus back to the viewer.
 */
import { type CSSProperties, type SyntheticEvent, useState } from 'react';
import { t } from '../../i18n';
import { typing, writeApart } from '../../state/typing/commentTyping';
import { finishTyping, giveUpTyping } from '../../state/typing/typing';
import { useAppWindow } from '../../window/hooks';
import { Button } from '../kit/controls/Button';
import { Field, Row } from '../kit/controls/fields';
import { focusViewer } from '../kit/keys/viewerKeys';

interface ProposalEntryProps {
  label: string;
  className?: string;
  style?: CSSProperties;
}

/**
 * React passes these events on to the parent components, so without this a click in the form would
 * also count for them.
 */
const keepInside = (event: SyntheticEvent) => event.stopPropagation();

/** Where a reviewer types a correction. Like every text that is typed, it is kept unless he gives it up. */
export function ProposalEntry({ label, ...look }: ProposalEntryProps) {
  const app = useAppWindow();
  // Read once, on mount: the field starts with what the typed comment already holds, and rules its
  // own text from then on.
  const [text, setText] = useState(() => app.get(typing).typed?.history.present.comment.contents ?? '');
  function write(text: string) {
    setText(text);
    // Only the stored text is trimmed. Trimming the field as well would swallow the space typed
    // between two words.
    writeApart(app, text.trim());
  }
  function leaveBy(end: typeof finishTyping) {
    end(app);
    focusViewer();
  }
  return (
    <form
      {...look}
      onSubmit={event => {
        event.preventDefault();
        if (text.trim()) leaveBy(finishTyping);
      }}
      onKeyDown={press => {
        const { key, ctrlKey, nativeEvent } = press;
        const end = key === 'Escape' ? giveUpTyping : key === 'Enter' && ctrlKey && finishTyping;
        // While letters are being composed, Enter and Escape belong to the composition. A plain
        // Enter gives no `end` and goes on to submit the form.
        if (!end || nativeEvent.isComposing) return;
        press.preventDefault();
        leaveBy(end);
      }}
      onPointerDown={keepInside}
      onClick={keepInside}
    >
      <Field label={label}>
        {/* biome-ignore lint/a11y/noAutofocus: the user is typing already */}
        <input autoFocus value={text} onChange={event => write(event.target.value)} />
      </Field>
      <Row>
        <Button type="submit" kind="primary" disabled={!text.trim()}>
          {t('Proposer')}
        </Button>
        <Button onClick={() => leaveBy(giveUpTyping)}>{t('Annuler')}</Button>
      </Row>
    </form>
  );
}
