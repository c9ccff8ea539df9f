import type { Feature } from '../../../window/feature';
import { useSlice } from '../../../window/hooks';
import { lateDialog } from '../../kit/dialogs/lateDialog';
import { CropVeilLayer } from './CropVeilLayer';
import { cropUi, openCrop } from './openCrop';

const CropDialog = lateDialog(() => import('./CropDialog'));

function CropHost() {
  const opening = useSlice(cropUi, ui => ui.opening);
  return opening && <CropDialog {...opening} />;
}

export const croppingFeature: Feature = {
  commands: { crop: app => openCrop(app) },
  dialogs: { crop: CropHost },
  layers: { cropVeil: CropVeilLayer },
};
