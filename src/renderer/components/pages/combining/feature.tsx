import { lazy } from 'react';
import { pageDialogs } from '../../../state/pages/pageDialogs';
import type { Feature } from '../../../window/feature';
import { whileOpen } from '../../kit/whileOpen';

const CombineDialog = lazy(() => import('./CombineDialog'));

export const combiningFeature: Feature = {
  commands: { add: app => app.set(pageDialogs, { open: 'combine' }) },
  dialogs: { combine: whileOpen(CombineDialog, 'combine') },
};
