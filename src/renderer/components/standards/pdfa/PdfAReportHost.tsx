/*
 * Joins the report dialog to the window's actions. Saving the report runs as an action of its own,
 * with a file name made from the document's base name.
 */
import type { PdfAExportReport } from '../../../../core/standards/copies/archiveCopy';
import { t } from '../../../i18n';
import { baseName } from '../../../state/document/document';
import { endCopyTraces } from '../../../state/redaction/redactionTraces';
import { standardsUi } from '../../../state/standards/standardsUi';
import { useAppWindow } from '../../../window/hooks';
import { saveHtml } from '../../files/saving/saveHtml';
import { PdfAReportDialog } from './PdfAReportDialog';

/**
 * The props have the shape that `savePdfA` puts into `archived`.
 */
export default function PdfAReportHost(copy: { location: string; report: PdfAExportReport }) {
  const app = useAppWindow();
  return (
    <PdfAReportDialog
      {...copy}
      onSaveReport={html =>
        app.run(t('rapport'), app =>
          saveHtml(app, html, t('{baseName} - copie PDF-A.html', { baseName: app.get(baseName) })),
        )
      }
      onClose={() => {
        // Ends the copy's traces along with the dialog that shows them.
        endCopyTraces(app);
        app.set(standardsUi, { archived: null });
      }}
    />
  );
}
