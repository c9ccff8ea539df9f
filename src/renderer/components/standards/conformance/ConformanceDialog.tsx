/*
 * Shows the result of a conformance check and lets the user choose another target, save the report
 * or attach it. It keeps no state: report, target and messages come in as props, and every action
 * goes out through a callback. After a change of target, the caller passes the new target at once
 * and the new report later, with isBusy set in between.
 */
import './ConformanceDialog.css';
import {
  CONFORMANCE_TARGETS,
  type ConformanceReport,
  type ConformanceTarget,
  targetLabel,
} from '../../../../core/standards/reports/conformance';
import { t } from '../../../i18n';
import { CheckLine } from '../../accessibility/checker/CheckLine';
import { Button } from '../../kit/controls/Button';
import { Select } from '../../kit/controls/fields';
import { Dialog } from '../../kit/dialogs/Dialog';

interface ConformanceDialogProps {
  fileName: string;
  /**
   * May be older than target while isBusy is set, which is why saving and attaching are disabled
   * then.
   */
  report: ConformanceReport;
  target: ConformanceTarget;
  /** The report is still that of another target. */
  isBusy?: boolean;
  /** A few words on what the check doesn't see. */
  note?: string | undefined;
  /** What came of the last thing that was done here. */
  said?: string;
  /**
   * Told of the choice only; the selection moves when the caller passes the new target back.
   */
  onTarget(target: ConformanceTarget): void;
  onSaveReport(): void;
  onAttachReport(): void;
  onClose(): void;
}

/** Whether a file, as it is, keeps to a standard. */
export function ConformanceDialog(props: ConformanceDialogProps) {
  const {
    fileName,
    report,
    target,
    isBusy = false,
    note,
    said,
    onTarget,
    onSaveReport,
    onAttachReport,
    onClose,
  } = props;
  // Enter closes the dialog as Escape would: there is nothing here to confirm.
  return (
    <Dialog
      title={t('Vérifier la conformité')}
      size="medium"
      onClose={onClose}
      onEnter={onClose}
      aside={
        <>
          <Button disabled={isBusy} onClick={onSaveReport}>
            {t('Enregistrer le rapport…')}
          </Button>
          <Button disabled={isBusy} onClick={onAttachReport}>
            {t('Joindre le rapport au document')}
          </Button>
          {said && <p role="status">{said}</p>}
        </>
      }
    >
      <Select
        label={t('Niveau à vérifier')}
        value={target}
        options={CONFORMANCE_TARGETS.map(value => ({ value, label: targetLabel(value) }))}
        onChange={onTarget}
      />
      <div className="conformance-report" aria-busy={isBusy}>
        <p role="status">
          <strong>{fileName}</strong> — {summaryOf(report)}
        </p>
        {note && <p className="hint">{note}</p>}
        <div className="check-lines">
          <ul>
            {report.results.map(result => (
              <CheckLine key={result.id} result={result} />
            ))}
          </ul>
        </div>
      </div>
    </Dialog>
  );
}

/**
 * Joins what the file claims with what the checks found. When the report has a target, highest
 * serves as a yes or no; when it has none, highest is itself the answer. A file that declares
 * nothing, checked without a target and with no level reached, gives « ne se déclare pas PDF/A ;
 * pas conforme en l’état. »
 */
function summaryOf({ declared, highest, target }: ConformanceReport) {
  const says = declared && t('se déclare {declared}', { declared });
  if (target) {
    const verdict = highest
      ? t('conforme à {target} d’après ces contrôles.', { target })
      : t('pas conforme à {target} en l’état.', { target });
    return `${says || t('ne déclare aucune de ces normes')}${t(' ; ')}${verdict}`;
  }
  const verdict = highest ? t('niveau atteint : {level}.', { level: highest }) : t('pas conforme en l’état.');
  return `${says || t('ne se déclare pas PDF/A')}${t(' ; ')}${verdict}`;
}
