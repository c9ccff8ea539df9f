/*
 * Asks in which format the comments should leave and hands the choice to its caller, without
 * writing a file itself. The chosen format is local state that `FormatChoice` changes and the
 * answer button passes on. With a count of zero, that button gets a refusal sentence instead of
 * `false`.
 */
import { useState } from 'react';
import { t } from '../../../i18n';
import { FormatChoice } from '../../kit/controls/FormatChoice';
import { Dialog } from '../../kit/dialogs/Dialog';
import { RedactedNote } from '../../kit/dialogs/RedactedNote';
import { COMMENT_FORMATS, type CommentFileFormat } from './formats';

interface CommentExportDialogProps {
  /** Of the document's comments. */
  count: number;
  /** Of these, those that lie under marked zones. */
  redactedCount: number;
  onExport(format: CommentFileFormat): void;
  onClose(): void;
}

export function CommentExportDialog({ count, redactedCount, onExport, onClose }: CommentExportDialogProps) {
  const [format, setFormat] = useState<CommentFileFormat>('xfdf');
  // Closes right after starting the export: `onExport` returns nothing to wait for, so a later
  // failure can't be shown in this dialog.
  function save() {
    onExport(format);
    onClose();
  }

  const title = t('Exporter les commentaires');
  return (
    <Dialog
      title={title}
      onClose={onClose}
      answer={{
        label: t('Enregistrer…'),
        give: save,
        autoFocus: true,
        refusal: count === 0 && t('Ce document ne contient aucun commentaire.'),
      }}
    >
      <p>
        {t(
          '{count} commentaire(s), sans le PDF : on pourra les réimporter dans ce document ou dans une autre version.',
          { count },
        )}
      </p>
      <RedactedNote count={redactedCount} />
      <FormatChoice<CommentFileFormat> label={title} formats={COMMENT_FORMATS} value={format} onChange={setFormat} />
    </Dialog>
  );
}
