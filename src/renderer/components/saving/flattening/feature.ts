import { lazy } from 'react';
import { pageDialogs } from '../../../state/pageDialogs';
import type { Feature } from '../../../window/feature';
import { whileOpen } from '../../pages/whileOpen';

const FlattenHost = lazy(() => import('./FlattenHost'));

export const flatteningFeature: Feature = {
  commands: { saveFlattened: app => app.set(pageDialogs, { open: 'flatten' }) },
  dialogs: { flatten: whileOpen(FlattenHost, 'flatten') },
};
