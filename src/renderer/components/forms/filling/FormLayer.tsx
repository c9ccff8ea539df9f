import type { LayerProps } from '../../../layers';
import { forms } from '../../../state/forms';
import { useSlice } from '../../../window/hooks';
import { usePageFrame } from '../../kit/pageFrame';
import { ButtonTargets } from '../buttons/ButtonTargets';
import { AnswerPictures } from '../pictures/AnswerPictures';
import { Controls } from './Controls';

/** The fields of a page: their present answers, and the controls in which they are filled in. */
export default function FormLayer(layer: LayerProps) {
  const frame = usePageFrame(layer);
  const widgets = useSlice(forms, ({ read }) => read.get(layer.source)?.widgets.get(layer.page.pageIndex));
  if (!frame || !widgets) return null;
  return (
    <>
      <AnswerPictures frame={frame} widgets={widgets} />
      {!layer.minor && <Controls frame={frame} widgets={widgets} />}
      {!layer.minor && <ButtonTargets frame={frame} widgets={widgets} />}
    </>
  );
}
