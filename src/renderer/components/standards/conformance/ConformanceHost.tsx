/*
 * Ties the stored check to the dialog. The check comes in as props, while unsaved changes and the
 * last status message are read from the window's state. The callbacks pass on the window, and the
 * functions behind them find the current check in the state themselves.
 */
import { t } from '../../../i18n';
import { documentState } from '../../../state/document/document';
import { status } from '../../../state/frame/status';
import type { CheckedFile } from '../../../state/standards/standardsUi';
import { useAppWindow, useSlice } from '../../../window/hooks';
import { ConformanceDialog } from './ConformanceDialog';
import { checkBy, closeCheck } from './checkFile';
import { attachConformanceReport, saveConformanceReport } from './reports';

export default function ConformanceHost({ name, report, target, isBusy }: CheckedFile) {
  const app = useAppWindow();
  // Followed live, so the note also appears if the document changes while the dialog is open.
  const { dirty } = useSlice(documentState);
  return (
    <ConformanceDialog
      fileName={name}
      report={report}
      target={target}
      isBusy={isBusy}
      note={
        dirty ? t('Le fichier est contrôlé tel qu’il a été enregistré, sans vos dernières modifications.') : undefined
      }
      said={useSlice(status).message}
      onTarget={target => checkBy(app, target)}
      onSaveReport={() => saveConformanceReport(app)}
      onAttachReport={() => attachConformanceReport(app)}
      onClose={() => closeCheck(app)}
    />
  );
}
