import { askExport } from '../../../state/exports/exportDialog';
import type { Feature } from '../../../window/feature';
import { lateDialog } from '../../kit/dialogs/lateDialog';
import { whileExporting } from '../whileExporting';

const ExportImagesHost = lateDialog(() => import('./ExportImagesHost'));

/** Pages as pictures. */
export const imageExportFeature: Feature = {
  commands: { exportImages: askExport('images') },
  dialogs: { imageExport: whileExporting(ExportImagesHost, 'images') },
};
