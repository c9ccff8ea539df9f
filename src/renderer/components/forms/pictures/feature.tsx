/*
 * Registers the layer of answer pictures, and from the start of the window empties `later` in
 * widgetLooks once typing pauses. The layer loads its component lazily, on the first page that has
 * widgets or changed fields.
 */
import { lazy } from 'react';
import type { FormWidget } from '../../../../core/forms/formWidget';
import type { LayerProps } from '../../../layers';
import { afterTyping } from '../../../state/forms/afterTyping';
import { widgetLooks } from '../../../state/forms/changedWidgets';
import { useFormWidgets } from '../../../state/forms/formWidgets';
import type { Feature } from '../../../window/feature';
import { watch } from '../../../window/slices';

const AnswerPictures = lazy(() => import('./AnswerPictures'));

export const answerPicturesFeature: Feature = {
  layers: { answers: AnswerLayer },
  // The null that is set here is falsy, so being told of it starts no further round.
  start: app =>
    watch(
      app,
      widgetLooks,
      ({ later }) => later,
      // By then the next field has the focus.
      later => later && queueMicrotask(() => afterTyping(() => app.set(widgetLooks, { later: null }))),
    ),
};

const NONE: readonly FormWidget[] = [];

/** Nothing is loaded for a page without fields. */
function AnswerLayer(layer: LayerProps) {
  // Fields of the page itself are enough for the layer, even without a widget list; NONE then
  // stands in.
  const widgets = useFormWidgets(layer.page);
  const isChanged = layer.page.fields.length > 0;
  return (widgets || isChanged) && <AnswerPictures {...layer} widgets={widgets ?? NONE} />;
}
