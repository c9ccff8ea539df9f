import { useState } from 'react';
import type { PortfolioLayout } from '../../../../core/attachments/portfolio';
import { t } from '../../../i18n';
import { Button } from '../../kit/Button';
import { Dialog } from '../../kit/Dialog';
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
  const fields = edited.fields.map(field => ({ ...field, label: field.label.trim() }));
  const footer = (
    <>
      <Button onClick={onClose}>{t('Annuler')}</Button>
      <Button
        kind="primary"
        disabled={fields.some(({ label }) => !label)}
        onClick={() => onSave({ ...edited, fields })}
      >
        {t('OK')}
      </Button>
    </>
  );
  return (
    <Dialog title={t('Propriétés du porte-documents')} footer={footer} onClose={onClose} stays>
      <p className="hint">
        {t(
          'Les colonnes, le tri et l’ouverture sont lus par ce programme et par les autres lecteurs PDF. Ils sont écrits à l’enregistrement du document.',
        )}
      </p>
      <PortfolioLayoutEditor layout={edited} files={files} onChange={setEdited} />
    </Dialog>
  );
}
