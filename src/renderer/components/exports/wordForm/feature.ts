import { askExport } from '../../../state/exports/exportDialog';
import type { Feature } from '../../../window/feature';
import { lateDialog } from '../../kit/dialogs/lateDialog';
import { whileExporting } from '../whileExporting';

const WordFormHost = lateDialog(() => import('./WordFormHost'));

/** The document as a Word file at its exact layout. */
export const wordFormFeature: Feature = {
  commands: { exportWordForm: askExport('wordForm') },
  dialogs: { wordForm: whileExporting(WordFormHost, 'wordForm') },
};
