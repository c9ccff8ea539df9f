import { type CSSProperties, type SyntheticEvent, useState } from 'react';
import { t } from '../../i18n';
import { Button } from '../kit/Button';
import { Field, Row } from '../kit/fields';

interface ProposalEntryProps {
  label: string;
  /** The key that has opened it. */
  typed: string;
  className?: string;
  style?: CSSProperties;
  onPropose(text: string): void;
  onCancel(): void;
}

const keepInside = (event: SyntheticEvent) => event.stopPropagation();

/** Where a reviewer types a correction. */
export function ProposalEntry({ label, typed, onPropose, onCancel, ...look }: ProposalEntryProps) {
  const [text, setText] = useState(typed);
  return (
    <form
      {...look}
      onSubmit={event => {
        event.preventDefault();
        if (text.trim()) onPropose(text.trim());
      }}
      onKeyDown={press => {
        keepInside(press);
        if (press.key === 'Escape') onCancel();
      }}
      onPointerDown={keepInside}
      onClick={keepInside}
    >
      <Field label={label}>
        {/* biome-ignore lint/a11y/noAutofocus: the user is typing already */}
        <input autoFocus value={text} onChange={event => setText(event.target.value)} />
      </Field>
      <Row>
        <Button type="submit" kind="primary" disabled={!text.trim()}>
          {t('Proposer')}
        </Button>
        <Button onClick={onCancel}>{t('Annuler')}</Button>
      </Row>
    </form>
  );
}
