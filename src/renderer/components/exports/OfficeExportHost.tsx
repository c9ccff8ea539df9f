import { t } from '../../i18n';
import type { OfficeFormat } from '../../state/exports/officeExport';
import { takeableFiles } from '../files/incoming/takeable';
import { takesSaved } from '../files/incoming/takesSaved';
import { exportOffice } from './exportOffice';
import { OfficeExportDialog } from './OfficeExportDialog';
import type { ExportHostProps } from './whileExporting';

export default function OfficeExportHost({ app, format, ...props }: ExportHostProps<OfficeFormat>) {
  async function pickPdfs() {
    const filters = [{ name: 'PDF', extensions: ['pdf'] }];
    const files = await app.platform.pickFiles(t('Autres PDF du classeur'), filters, true);
    return (await takesSaved(app, files)) ? takeableFiles(app, files) : [];
  }
  return (
    <OfficeExportDialog
      {...props}
      format={format}
      pickPdfs={pickPdfs}
      onExport={request => exportOffice(app, format, request)}
    />
  );
}
