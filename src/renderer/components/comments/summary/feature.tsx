import { lazy } from 'react';
import type { Feature } from '../../../window/feature';
import { useSlice } from '../../../window/hooks';
import { summaryUi } from './summaryUi';

const SummaryHost = lazy(() => import('./SummaryHost'));

export const commentSummaryFeature: Feature = {
  commands: { commentSummary: app => app.set(summaryUi, { open: true }) },
  dialogs: { commentSummary: () => useSlice(summaryUi).open && <SummaryHost /> },
};
