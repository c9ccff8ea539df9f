import { lazy } from 'react';
import { pageDialogs } from '../../../state/pages/pageDialogs';
import type { Feature } from '../../../window/feature';
import { whileOpen } from '../../kit/whileOpen';

const ExtractHost = lazy(() => import('./ExtractHost'));

export const extractingFeature: Feature = {
  commands: { extract: app => app.set(pageDialogs, { open: 'extract' }) },
  dialogs: { extract: whileOpen(ExtractHost, 'extract') },
};
