import type { LayerProps } from '../../layers';
import { annotationUi, editUi, textEditUi } from '../../state/layerUis';
import type { Tool } from '../../state/tools';
import type { Feature } from '../../window/feature';
import { useSlice } from '../../window/hooks';
import { selectPageTextCommand } from './selectPageText';
import { TextSelectLayer } from './TextSelectLayer';

/** With any other tool the layer is not there. */
function TextLayerOf({ tools, ...layer }: LayerProps & { tools: readonly Tool[] }) {
  const offers = { comments: useSlice(annotationUi), edit: useSlice(editUi), textEdit: useSlice(textEditUi) };
  const { tool } = offers.edit;
  return tools.includes(tool) && <TextSelectLayer {...layer} {...offers} annotate={tool === 'textAnnotation'} />;
}

export const textSelectionFeature: Feature = {
  tools: ['select', 'selectText'],
  commands: { selectPageText: selectPageTextCommand },
  layers: {
    textSelectBelow: layer => <TextLayerOf {...layer} tools={['select']} />,
    textSelectAbove: layer => <TextLayerOf {...layer} tools={['selectText', 'textAnnotation']} />,
  },
};
