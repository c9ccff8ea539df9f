import { pageDialogs } from '../../../state/pages/pageDialogs';
import type { Feature } from '../../../window/feature';
import { lateDialog } from '../../kit/dialogs/lateDialog';
import { whileOpen } from '../../kit/dialogs/whileOpen';

const SummaryHost = lateDialog(() => import('./SummaryHost'));

export const commentSummaryFeature: Feature = {
  commands: { commentSummary: app => app.set(pageDialogs, { open: 'commentSummary' }) },
  dialogs: { commentSummary: whileOpen(SummaryHost, 'commentSummary') },
};
