import { pageDialogs } from '../../../state/pages/pageDialogs';
import type { Feature } from '../../../window/feature';
import { lateDialog } from '../../kit/dialogs/lateDialog';
import { whileOpen } from '../../kit/dialogs/whileOpen';

const ExtractHost = lateDialog(() => import('./ExtractHost'));

export const extractingFeature: Feature = {
  commands: { extract: app => app.set(pageDialogs, { open: 'extract' }) },
  dialogs: { extract: whileOpen(ExtractHost, 'extract') },
};
