/*
 * Shows the report of a copy made to a print standard: its location, the corrections made and the
 * issues left at the source. The title takes its label from the standard named in the report. Each
 * list brings its own sentence for the empty case, so both headings always have something under
 * them.
 */
import './StandardReportDialog.css';
import { STANDARD_INFO } from '../../../../core/metadata/standard';
import type { StandardExportReport } from '../../../../core/standards/copies/printCopy';
import { t } from '../../../i18n';
import { Dialog } from '../../kit/dialogs/Dialog';
import { CopyTraces } from '../CopyTraces';

interface StandardReportDialogProps {
  location: string;
  report: StandardExportReport;
  onClose(): void;
}

export default function StandardReportDialog({ location, report, onClose }: StandardReportDialogProps) {
  const { standard, fixed, issues } = report;
  return (
    <Dialog
      title={t('Copie {label}', { label: STANDARD_INFO[standard].label })}
      size="medium"
      className="standard-report"
      onEnter={onClose}
      onClose={onClose}
    >
      <p>{t('Copie enregistrée : {location}', { location })}</p>
      <CopyTraces />
      <h3>{t('Corrections faites')}</h3>
      <Texts texts={fixed} none={t('Aucune : le document était déjà en ordre sur ces points.')} />
      <h3>{t('À vérifier ou corriger à la source')}</h3>
      <Texts texts={issues} none={t('Rien de signalé.')} className="trouble" />
    </Dialog>
  );
}

/**
 * `className` goes to the list only: with no issues, the sentence appears as a plain hint and not
 * as trouble. The texts serve as keys and are expected to differ within a list.
 */
const Texts = ({ texts, none, className }: { texts: readonly string[]; none: string; className?: string }) =>
  texts.length ? (
    <ul className={className}>
      {texts.map(text => (
        <li key={text}>{text}</li>
      ))}
    </ul>
  ) : (
    <p className="hint">{none}</p>
  );
