import { pageDialogs } from '../../../state/pages/pageDialogs';
import type { Feature } from '../../../window/feature';
import { lateDialog } from '../../kit/dialogs/lateDialog';
import { whileOpen } from '../../kit/dialogs/whileOpen';

const CombineDialog = lateDialog(() => import('./CombineDialog'));

export const combiningFeature: Feature = {
  commands: { add: app => app.set(pageDialogs, { open: 'combine' }) },
  dialogs: { combine: whileOpen(CombineDialog, 'combine') },
};
