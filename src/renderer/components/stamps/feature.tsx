import { lazy } from 'react';
import { stampDialog } from '../../state/stampDialog';
import type { Feature } from '../../window/feature';
import { useSlice } from '../../window/hooks';
import { followStampDrops } from './followStampDrops';

const StampDialogHost = lazy(() => import('./StampDialogHost'));

export const stampsFeature: Feature = {
  commands: { manageStamps: app => app.set(stampDialog, { open: {} }) },
  dialogs: { stamps: () => useSlice(stampDialog).open && <StampDialogHost /> },
  panels: { stamps: lazy(() => import('./StampsPanel')) },
  start: followStampDrops,
};
