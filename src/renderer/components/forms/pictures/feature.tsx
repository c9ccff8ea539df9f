import { lazy } from 'react';
import type { FormWidget } from '../../../../core/forms/formWidget';
import type { LayerProps } from '../../../layers';
import { useFormWidgets } from '../../../state/forms/formWidgets';
import type { Feature } from '../../../window/feature';

const AnswerPictures = lazy(() => import('./AnswerPictures'));

export const answerPicturesFeature: Feature = { layers: { answers: AnswerLayer } };

const NONE: readonly FormWidget[] = [];

/** Nothing is loaded for a page without fields. */
function AnswerLayer(layer: LayerProps) {
  const widgets = useFormWidgets(layer.page);
  const isChanged = layer.page.fields.length > 0;
  return (widgets || isChanged) && <AnswerPictures {...layer} widgets={widgets ?? NONE} />;
}
