import { lazy } from 'react';
import { pageDialogs } from '../../../state/pages/pageDialogs';
import type { Feature } from '../../../window/feature';
import { whileOpen } from '../../kit/whileOpen';

const SplitDialogHost = lazy(() => import('./SplitDialogHost'));

export const splittingFeature: Feature = {
  commands: { splitDocument: app => app.set(pageDialogs, { open: 'split' }) },
  dialogs: { split: whileOpen(SplitDialogHost, 'split') },
};
