import { useState } from 'react';
import { t } from '../../../i18n';
import { optionsOf, Row, Select } from '../../kit/controls/fields';
import { Dialog } from '../../kit/dialogs/Dialog';
import { selectOnEntry } from '../../kit/keys/focus';

interface MovePagesDialogProps {
  /** Of the selected pages. */
  count: number;
  pageCount: number;
  /** Before the page that has this index now; the number of pages means the end. */
  onMove(targetIndex: number): void;
  onClose(): void;
}

const SIDES = optionsOf({ before: t('avant la page'), after: t('après la page') });

export function MovePagesDialog({ count, pageCount, onMove, onClose }: MovePagesDialogProps) {
  const [side, setSide] = useState<'before' | 'after'>('before');
  const [text, setText] = useState('1');
  const page = text.trim() ? Math.round(Number(text)) : Number.NaN;
  const isValid = page >= 1 && page <= pageCount;

  function move() {
    onMove(side === 'before' ? page - 1 : page);
    onClose();
  }
  const refusal = !isValid && t('Indiquez une page de 1 à {pageCount}.', { pageCount });
  return (
    <Dialog
      title={t('Déplacer les pages')}
      size="small"
      answer={{ label: t('Déplacer'), give: move, refusal }}
      onClose={onClose}
    >
      <Row>
        {count > 1 ? t('Les {count} pages sélectionnées', { count }) : t('La page')}
        <Select aria-label={t('Avant ou après')} value={side} options={SIDES} onChange={setSide} />
        {/* Not a NumberField, which would turn a wrong number into another one. */}
        <input
          type="text"
          inputMode="numeric"
          size={6}
          autoFocus
          aria-label={t('Numéro de page')}
          aria-invalid={!isValid}
          value={text}
          onFocus={selectOnEntry}
          onChange={({ target }) => setText(target.value)}
        />
        <span className="hint">{t('(1 à {pageCount})', { pageCount })}</span>
      </Row>
    </Dialog>
  );
}
