import { useDeferredValue } from 'react';
import type { LayerProps } from '../../../layers';
import { formFilling } from '../../../state/forms/formFilling';
import { useFormWidgets } from '../../../state/forms/formWidgets';
import { useSlice } from '../../../window/hooks';
import { usePageFrame } from '../../kit/pageLayers/pageFrame';
import { SignatureTargets } from '../../signing/report/SignatureTargets';
import { ButtonTargets } from '../buttons/ButtonTargets';
import { Controls } from './Controls';

/** The controls in which the fields of a page are filled in. */
export default function FormLayer(layer: LayerProps) {
  const frame = usePageFrame(layer);
  const widgets = useFormWidgets(layer.page);
  // Hundreds of them would hold up the page's picture, and a scroll past it.
  const isSettled = useDeferredValue(true, false);
  const isFilled = useSlice(formFilling, ({ sought, focused }) => (sought ?? focused)?.pageId === layer.page.id);
  if (!frame || !widgets || !(isSettled || isFilled)) return null;
  return (
    <Controls frame={frame} widgets={widgets}>
      <ButtonTargets frame={frame} widgets={widgets} />
      <SignatureTargets frame={frame} widgets={widgets} />
    </Controls>
  );
}
