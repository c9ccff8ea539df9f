import { lazy } from 'react';
import type { LayerProps } from '../../../layers';
import { useFormWidgets } from '../../../state/forms/changedWidgets';
import type { Feature } from '../../../window/feature';

const AnswerPictures = lazy(() => import('./AnswerPictures'));

export const answerPicturesFeature: Feature = { layers: { answers: AnswerLayer } };

/** Nothing is loaded for a page without fields. */
function AnswerLayer(layer: LayerProps) {
  const widgets = useFormWidgets(layer.page);
  return widgets && <AnswerPictures {...layer} widgets={widgets} />;
}
