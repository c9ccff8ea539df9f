import { t } from '../../i18n';
import type { OfficeFormat } from '../../state/exports/officeExport';
import { takeableFiles } from '../files/incoming/takeable';
import { exportOffice } from './exportOffice';
import { OfficeExportDialog } from './OfficeExportDialog';
import type { ExportHostProps } from './whileExporting';

export default function OfficeExportHost({ app, format, ...props }: ExportHostProps<OfficeFormat>) {
  const pickPdfs = async () =>
    takeableFiles(
      app,
      await app.platform.pickFiles(t('Autres PDF du classeur'), [{ name: 'PDF', extensions: ['pdf'] }], true),
    );
  return (
    <OfficeExportDialog
      {...props}
      format={format}
      pickPdfs={pickPdfs}
      onExport={request => exportOffice(app, format, request)}
    />
  );
}
