import { lazy } from 'react';
import type { Feature } from '../../../window/feature';
import { useSlice } from '../../../window/hooks';
import { CropVeilLayer } from './CropVeilLayer';
import { cropUi, openCrop } from './openCrop';

const CropDialog = lazy(() => import('./CropDialog'));

function CropHost() {
  const opening = useSlice(cropUi, ui => ui.opening);
  return opening && <CropDialog {...opening} />;
}

export const croppingFeature: Feature = {
  commands: { crop: app => openCrop(app) },
  dialogs: { crop: CropHost },
  layers: { cropVeil: CropVeilLayer },
};
