/*
 * Registers the split command, which sets the open page dialog to 'split', and the lazily imported
 * dialog under that same name.
 */
import { pageDialogs } from '../../../state/pages/pageDialogs';
import type { Feature } from '../../../window/feature';
import { lateDialog } from '../../kit/dialogs/lateDialog';
import { whileOpen } from '../../kit/dialogs/whileOpen';

const SplitDialogHost = lateDialog(() => import('./SplitDialogHost'));

export const splittingFeature: Feature = {
  commands: { splitDocument: app => app.set(pageDialogs, { open: 'split' }) },
  dialogs: { split: whileOpen(SplitDialogHost, 'split') },
};
