import { batchDialog } from '../../state/batch/batchDialog';
import type { Feature } from '../../window/feature';
import { useSlice } from '../../window/hooks';
import { lateDialog } from '../kit/dialogs/lateDialog';

const BatchDialog = lateDialog(() => import('./BatchDialog'));
const BatchHost = () => useSlice(batchDialog).open && <BatchDialog />;

/** The same work on many files. */
export const batchFeature: Feature = {
  commands: { batch: app => app.set(batchDialog, { open: true }) },
  dialogs: { batch: BatchHost },
};
