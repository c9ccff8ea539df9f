/*
 * Asks before pages are deleted, naming them by number, and passes on whether to stop asking. That
 * wish is local state handed over with the confirmation, so cancelling discards it.
 */
import { useState } from 'react';
import { t } from '../../i18n';
import { Checkbox } from '../kit/controls/fields';
import { Dialog } from '../kit/dialogs/Dialog';

interface DeletePagesDialogProps {
  /** From 1, in the order of the document. */
  numbers: readonly number[];
  onConfirm(stopAsking: boolean): void;
  onCancel(): void;
}

/**
 * Keeps the sentence short for large selections. For pages 1 to 10 it lists 1 to 8 followed by an
 * ellipsis, while the count still says 10.
 */
const MOST_SHOWN = 8;

export default function DeletePagesDialog({ numbers, onConfirm, onCancel }: DeletePagesDialogProps) {
  const [stopAsking, setStopAsking] = useState(false);
  const { length } = numbers;
  const shown = numbers.slice(0, MOST_SHOWN).join(', ') + (length > MOST_SHOWN ? '…' : '');
  // The singular has a wording of its own, without a count.
  const pages = length === 1 ? t('la page {x}', { x: shown }) : t('ces {length} pages ({shown})', { length, shown });
  return (
    <Dialog
      title={length === 1 ? t('Supprimer la page ?') : t('Supprimer {length} pages ?', { length })}
      size="small"
      answer={{ label: t('Supprimer'), give: () => onConfirm(stopAsking), autoFocus: true }}
      onClose={onCancel}
    >
      <p>{t('Supprimer {pages} du document ? Vous pourrez revenir en arrière avec Ctrl+Z.', { pages })}</p>
      <Checkbox label={t('Ne plus demander pendant cette session')} checked={stopAsking} onChange={setStopAsking} />
    </Dialog>
  );
}
