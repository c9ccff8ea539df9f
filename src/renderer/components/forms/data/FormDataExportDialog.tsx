/*
 * Asks in which format the answers of the open document should be saved, and tells how many fields
 * there are and how many of them lie under marked zones.
 */
import { useState } from 'react';
import { FORMATS, type FormDataFormat } from '../../../../core/forms/data/formDataFormats';
import { t } from '../../../i18n';
import { FormatChoice } from '../../kit/controls/FormatChoice';
import { Dialog } from '../../kit/dialogs/Dialog';
import { RedactedNote } from '../../kit/dialogs/RedactedNote';

interface FormDataExportDialogProps {
  /**
   * Counts the fields under marked zones as well: 2 fields with 1 marked come as 2 and 1.
   */
  fieldCount: number;
  /** Of these, those that lie under marked zones. */
  redactedCount: number;
  onExport(format: FormDataFormat): void;
  onClose(): void;
}

export function FormDataExportDialog({ fieldCount, redactedCount, onExport, onClose }: FormDataExportDialogProps) {
  const [format, setFormat] = useState<FormDataFormat>('xfdf');
  // Closes first, then exports. The format is not lost by this, as the function holds the value of
  // its own rendering.
  function save() {
    onClose();
    onExport(format);
  }

  const title = t('Exporter les données du formulaire');
  return (
    <Dialog title={title} onClose={onClose} answer={{ label: t('Enregistrer…'), give: save, autoFocus: true }}>
      <p>
        {fieldCount}{' '}
        {t(
          'champ(s) : les valeurs saisies (sans le PDF) sont enregistrées dans un fichier, qu’on pourra réimporter dans ce formulaire ou dans un autre ayant les mêmes noms de champs.',
        )}
      </p>
      <RedactedNote count={redactedCount} />
      <FormatChoice<FormDataFormat> label={title} formats={FORMATS} value={format} onChange={setFormat} />
    </Dialog>
  );
}
