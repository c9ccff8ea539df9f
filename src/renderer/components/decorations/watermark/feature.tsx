import { lazy } from 'react';
import { watermarkDialog } from '../../../state/decorations/watermarkDialog';
import { togglePanel } from '../../../state/frame/panels';
import type { Feature } from '../../../window/feature';
import { useSlice } from '../../../window/hooks';
import { lateDialog } from '../../kit/dialogs/lateDialog';

const WatermarkHost = lateDialog(() => import('./WatermarkHost'));

export const watermarkFeature: Feature = {
  commands: {
    watermark: app => app.set(watermarkDialog, { isOpen: true }),
    toggleWatermarks: app => togglePanel(app, 'watermarks'),
  },
  dialogs: { watermark: () => useSlice(watermarkDialog).isOpen && <WatermarkHost /> },
  panels: { watermarks: lazy(() => import('./WatermarksHost')) },
};
