/*
 * Asks for the size of a new table, starting from 3 by 3, and hands it to insertTable. The counts
 * live in the dialog until the answer is given, so closing it otherwise changes nothing in the
 * document.
 */
import { useState } from 'react';
import { MOST_COLUMNS, MOST_ROWS } from '../../../../core/advancedEditor/additions/tables';
import { t } from '../../../i18n';
import { useAppWindow } from '../../../window/hooks';
import { Field } from '../../kit/controls/fields';
import { NumberField } from '../../kit/controls/NumberField';
import { Dialog } from '../../kit/dialogs/Dialog';
import type { EditorDialogProps } from '../dialogs';
import { insertTable } from './changeTables';

export function TableDialog({ onClose }: EditorDialogProps) {
  const app = useAppWindow();
  const [rows, setRows] = useState(3);
  const [columns, setColumns] = useState(3);

  // Closes first, since insertTable ends by opening a cell for typing. The counts belong to this
  // render, so closing doesn't lose them.
  function insert() {
    onClose();
    insertTable(app, rows, columns);
  }

  return (
    <Dialog
      title={t('Insérer un tableau')}
      size="small"
      onClose={onClose}
      answer={{ label: t('Insérer'), give: insert }}
    >
      <Field label={t('Lignes')}>
        <NumberField value={rows} min={1} max={MOST_ROWS} onChange={setRows} autoFocus />
      </Field>
      <Field label={t('Colonnes')}>
        <NumberField value={columns} min={1} max={MOST_COLUMNS} onChange={setColumns} />
      </Field>
    </Dialog>
  );
}
