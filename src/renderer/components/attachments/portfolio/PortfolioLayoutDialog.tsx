/*
 * Holds a draft of a portfolio's layout while the user edits it, and hands it to the caller on
 * confirmation. The editor reports every change into the draft; the dialog trims the column titles
 * on the way out and refuses the answer as long as one of them is blank.
 */
import { useState } from 'react';
import type { PortfolioLayout } from '../../../../core/attachments/portfolio';
import { t } from '../../../i18n';
import { Dialog } from '../../kit/dialogs/Dialog';
import { type FileChoice, PortfolioLayoutEditor } from './PortfolioLayoutEditor';

interface PortfolioLayoutDialogProps {
  layout: PortfolioLayout;
  files: readonly FileChoice[];
  onSave(layout: PortfolioLayout): void;
  onClose(): void;
}

/** Nothing changes before "OK". */
export function PortfolioLayoutDialog({ layout, files, onSave, onClose }: PortfolioLayoutDialogProps) {
  const [edited, setEdited] = useState(layout);
  // Trimmed for the answer but not put back into the draft, so a space typed at the end of a title
  // stays in its input.
  const fields = edited.fields.map(field => ({ ...field, label: field.label.trim() }));
  return (
    <Dialog
      title={t('Propriétés du porte-documents')}
      onClose={onClose}
      answer={{
        label: t('OK'),
        give: () => onSave({ ...edited, fields }),
        refusal: fields.some(({ label }) => !label) && t('Donnez un titre à chaque colonne.'),
      }}
      stays
    >
      <p className="hint">
        {t(
          'Les colonnes, le tri et l’ouverture sont lus par ce programme et par les autres lecteurs PDF. Ils sont écrits à l’enregistrement du document.',
        )}
      </p>
      <PortfolioLayoutEditor layout={edited} files={files} onChange={setEdited} />
    </Dialog>
  );
}
