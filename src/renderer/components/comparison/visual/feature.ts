/*
 * The command writes 'visualCompare' into the `pageDialogs` state, and the dialog is registered
 * under that same string, so the two must agree; its host is imported late.
 */
import { pageDialogs } from '../../../state/pages/pageDialogs';
import type { Feature } from '../../../window/feature';
import { lateDialog } from '../../kit/dialogs/lateDialog';
import { whileOpen } from '../../kit/dialogs/whileOpen';

const VisualCompareHost = lateDialog(() => import('./VisualCompareHost'));

export const visualComparisonFeature: Feature = {
  commands: { visualCompare: app => app.set(pageDialogs, { open: 'visualCompare' }) },
  dialogs: { visualCompare: whileOpen(VisualCompareHost, 'visualCompare') },
};
