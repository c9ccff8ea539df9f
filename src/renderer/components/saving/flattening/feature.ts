import { lazy } from 'react';
import { pageDialogs } from '../../../state/pageDialogs';
import { setStatus } from '../../../state/status';
import type { AppWindow } from '../../../window/appWindow';
import type { Feature } from '../../../window/feature';
import { reasonToRefuse } from '../../files/saving/save';
import { whileOpen } from '../../kit/whileOpen';

const FlattenHost = lazy(() => import('./FlattenHost'));

function openFlatten(app: AppWindow) {
  const refusal = reasonToRefuse(app);
  if (refusal) setStatus(app, refusal);
  else app.set(pageDialogs, { open: 'flatten' });
}

export const flatteningFeature: Feature = {
  commands: { saveFlattened: openFlatten },
  dialogs: { flatten: whileOpen(FlattenHost, 'flatten') },
};
