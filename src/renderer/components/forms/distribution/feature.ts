/*
 * Registers the distributeForm command, which only marks 'distribute' as the open page dialog; the
 * dialog registered under that name is loaded late and depends on that state.
 */
import { pageDialogs } from '../../../state/pages/pageDialogs';
import type { Feature } from '../../../window/feature';
import { lateDialog } from '../../kit/dialogs/lateDialog';
import { whileOpen } from '../../kit/dialogs/whileOpen';

const DistributeHost = lateDialog(() => import('./DistributeHost'));

export const formDistributionFeature: Feature = {
  commands: { distributeForm: app => app.set(pageDialogs, { open: 'distribute' }) },
  dialogs: { distribute: whileOpen(DistributeHost, 'distribute') },
};
