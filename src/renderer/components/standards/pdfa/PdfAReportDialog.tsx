/*
 * Shows the outcome of a PDF/A copy: where it lies, what was adapted and what is left to check.
 * The adaptations and points are derived from the report at each render, and the screen and the
 * saved HTML are both made from these same lists, so the two tell the same. Nothing is kept here:
 * saving the report and closing are the caller's business.
 */
import type { PdfAExportReport } from '../../../../core/standards/copies/archiveCopy';
import {
  adaptationsOf,
  keptInOriginal,
  pdfaReportHtml,
  pointsToVerify,
} from '../../../../core/standards/reports/pdfaReport';
import { t } from '../../../i18n';
import { Button } from '../../kit/controls/Button';
import { Dialog } from '../../kit/dialogs/Dialog';
import { CopyTraces } from '../CopyTraces';

interface PdfAReportDialogProps {
  /** Where the copy is. */
  location: string;
  report: PdfAExportReport;
  /**
   * Without it the dialog has no button for saving the report.
   */
  onSaveReport?(html: string): void;
  onClose(): void;
}

/** What the copy for the archive has changed, and what is left to be looked at. */
export function PdfAReportDialog({ location, report, onSaveReport, onClose }: PdfAReportDialogProps) {
  const { level } = report;
  const adaptations = adaptationsOf(report);
  // What was kept in the original comes before the points to verify. Only when both are empty does
  // the dialog say that no problem was found.
  const points = [...keptInOriginal(report), ...pointsToVerify(report)];
  const saveReport = () => onSaveReport?.(pdfaReportHtml(location, level, adaptations, points));
  const always = t(
    'Polices de l’éditeur incorporées, profil de couleurs sRGB, métadonnées d’archivage, commentaires imprimables',
  );
  return (
    <Dialog
      title={t('Copie PDF/A-{level} enregistrée', { level })}
      size="medium"
      onClose={onClose}
      onEnter={onClose}
      aside={onSaveReport && <Button onClick={saveReport}>{t('Enregistrer le rapport…')}</Button>}
    >
      <p className="hint">{location}</p>
      <CopyTraces />
      <p>
        {always}
        {adaptations.length ? t('. Adaptations :') : '.'}
      </p>
      <Texts texts={adaptations} />
      {points.length ? (
        <>
          <p>
            <strong>{t('À vérifier :')}</strong>
          </p>
          <Texts texts={points} />
        </>
      ) : (
        <p>
          {t(
            'Aucun problème détecté. Pour une attestation officielle, le fichier peut être contrôlé par un validateur PDF/A (veraPDF).',
          )}
        </p>
      )}
    </Dialog>
  );
}

/**
 * An empty list draws nothing. Each text is its own key, so the texts of one list are expected to
 * differ.
 */
const Texts = ({ texts }: { texts: readonly string[] }) =>
  texts.length > 0 && (
    <ul>
      {texts.map(text => (
        <li key={text}>{text}</li>
      ))}
    </ul>
  );
