import { setStatus } from '../../../state/frame/status';
import { pageDialogs } from '../../../state/pages/pageDialogs';
import type { AppWindow } from '../../../window/appWindow';
import type { Feature } from '../../../window/feature';
import { reasonToRefuse } from '../../files/saving/save';
import { lateDialog } from '../../kit/dialogs/lateDialog';
import { whileOpen } from '../../kit/dialogs/whileOpen';

const FlattenHost = lateDialog(() => import('./FlattenHost'));

function openFlatten(app: AppWindow) {
  const refusal = reasonToRefuse(app);
  if (refusal) setStatus(app, refusal);
  else app.set(pageDialogs, { open: 'flatten' });
}

export const flatteningFeature: Feature = {
  commands: { saveFlattened: openFlatten },
  dialogs: { flatten: whileOpen(FlattenHost, 'flatten') },
};
