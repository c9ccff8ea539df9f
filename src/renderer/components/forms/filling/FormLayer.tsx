import type { LayerProps } from '../../../layers';
import { useFormWidgets } from '../../../state/changedWidgets';
import { usePageFrame } from '../../kit/pageFrame';
import { ButtonTargets } from '../buttons/ButtonTargets';
import { Controls } from './Controls';

/** The controls in which the fields of a page are filled in. */
export default function FormLayer(layer: LayerProps) {
  const frame = usePageFrame(layer);
  const widgets = useFormWidgets(layer.page);
  if (!frame || !widgets) return null;
  return (
    <Controls frame={frame} widgets={widgets}>
      <ButtonTargets frame={frame} widgets={widgets} />
    </Controls>
  );
}
