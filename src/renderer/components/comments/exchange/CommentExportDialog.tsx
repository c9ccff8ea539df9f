import { useState } from 'react';
import { t } from '../../../i18n';
import { Button } from '../../kit/Button';
import { Dialog } from '../../kit/Dialog';
import { FormatChoice } from '../../kit/FormatChoice';
import { COMMENT_FORMATS, type CommentFormat } from './formats';

interface CommentExportDialogProps {
  /** Of the document's comments. */
  count: number;
  /** Of these, those that lie under marked zones. */
  redactedCount: number;
  onExport(format: CommentFormat): void;
  onClose(): void;
}

export function CommentExportDialog({ count, redactedCount, onExport, onClose }: CommentExportDialogProps) {
  const [format, setFormat] = useState<CommentFormat>('xfdf');
  function save() {
    if (count === 0) return;
    onExport(format);
    onClose();
  }

  const footer = (
    <>
      <Button onClick={onClose}>{t('Annuler')}</Button>
      <Button kind="primary" autoFocus disabled={count === 0} onClick={save}>
        {t('Enregistrer…')}
      </Button>
    </>
  );
  const title = t('Exporter les commentaires');
  return (
    <Dialog title={title} footer={footer} onClose={onClose} onEnter={save}>
      <p>
        {t(
          '{count} commentaire(s), sans le PDF : on pourra les réimporter dans ce document ou dans une autre version.',
          { count },
        )}
      </p>
      {redactedCount > 0 && (
        <p className="hint">
          {t('{count} d’entre eux n’en feront pas partie : ils sont sous des zones à caviarder.', {
            count: redactedCount,
          })}
        </p>
      )}
      <FormatChoice<CommentFormat> label={title} formats={COMMENT_FORMATS} value={format} onChange={setFormat} />
    </Dialog>
  );
}
