import { pageDialogs } from '../../state/pages/pageDialogs';
import type { Feature } from '../../window/feature';
import { lateDialog } from '../kit/dialogs/lateDialog';
import { whileOpen } from '../kit/dialogs/whileOpen';

/** The pages of many files get their numbers in one sequence. */
export const batesFeature: Feature = {
  commands: { batesFiles: app => app.set(pageDialogs, { open: 'batesFiles' }) },
  dialogs: {
    batesFiles: whileOpen(
      lateDialog(() => import('./BatesDialog')),
      'batesFiles',
    ),
  },
};
