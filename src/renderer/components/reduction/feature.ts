import { setStatus } from '../../state/frame/status';
import { pageDialogs } from '../../state/pages/pageDialogs';
import type { AppWindow } from '../../window/appWindow';
import type { Feature } from '../../window/feature';
import { reasonToRefuse } from '../files/saving/save';
import { lateDialog } from '../kit/dialogs/lateDialog';
import { whileOpen } from '../kit/dialogs/whileOpen';

const OptimizeHost = lateDialog(() => import('./OptimizeHost'));

function openOptimize(app: AppWindow) {
  const refusal = reasonToRefuse(app);
  if (refusal) setStatus(app, refusal);
  else app.set(pageDialogs, { open: 'optimize' });
}

/** Copies that are light enough to send. */
export const reductionFeature: Feature = {
  commands: { optimize: openOptimize },
  dialogs: { optimize: whileOpen(OptimizeHost, 'optimize') },
};
