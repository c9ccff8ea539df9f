import type { LayerProps } from '../../../layers';
import { forms } from '../../../state/forms';
import { useSlice } from '../../../window/hooks';
import { usePageFrame } from '../../kit/pageFrame';
import { ButtonTargets } from '../buttons/ButtonTargets';
import { Controls } from './Controls';

/** The controls in which the fields of a page are filled in. */
export default function FormLayer(layer: LayerProps) {
  const frame = usePageFrame(layer);
  const widgets = useSlice(forms, ({ read }) => read.get(layer.source)?.widgets.get(layer.page.pageIndex));
  if (!frame || !widgets) return null;
  return (
    <>
      <Controls frame={frame} widgets={widgets} />
      <ButtonTargets frame={frame} widgets={widgets} />
    </>
  );
}
