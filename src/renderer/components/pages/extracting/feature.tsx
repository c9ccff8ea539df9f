import { lazy } from 'react';
import { pageDialogs } from '../../../state/pageDialogs';
import type { Feature } from '../../../window/feature';
import { useSlice } from '../../../window/hooks';

const ExtractHost = lazy(() => import('./ExtractHost'));

const OpenExtract = () => useSlice(pageDialogs).open === 'extract' && <ExtractHost />;

export const extractingFeature: Feature = {
  commands: { extract: app => app.set(pageDialogs, { open: 'extract' }) },
  dialogs: { extract: OpenExtract },
};
