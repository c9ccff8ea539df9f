/*
 * Registers text selection with the window: its tools, a command, a listener for the time the
 * feature runs, and the text layer at two places. The tool in hand decides which of the two is
 * drawn, and the listener keeps a mark on the document element while text is selected.
 */
import type { LayerProps } from '../../layers';
import { annotationUi } from '../../state/comments/annotationUi';
import { editUi } from '../../state/editUi';
import { endPassingSelection } from '../../state/selection';
import type { Tool } from '../../state/tools';
import { textEditUi } from '../../state/typing/textEditing';
import type { AppWindow } from '../../window/appWindow';
import type { Feature } from '../../window/feature';
import { useSlice } from '../../window/hooks';
import { selectPageTextCommand } from '../kit/pageText/selectPageText';
import { TextSelectLayer } from './TextSelectLayer';

/** With any other tool the layer is not there. */
function TextLayerOf({ tools, ...layer }: LayerProps & { tools: readonly Tool[] }) {
  const offers = { comments: useSlice(annotationUi), edit: useSlice(editUi), textEdit: useSlice(textEditUi) };
  const { tool } = offers.edit;
  // Gives false, which React draws as nothing, for a tool that isn't listed. Corrections can be
  // typed only with `textAnnotation`.
  return tools.includes(tool) && <TextSelectLayer {...layer} {...offers} annotate={tool === 'textAnnotation'} />;
}

function followSelection(app: AppWindow) {
  const listening = new AbortController();
  const { signal } = listening;
  const follow = () => {
    const { isCollapsed, focusNode } = getSelection() ?? {};
    // Compared with false because `isCollapsed` is undefined when there is no selection object;
    // that counts as nothing selected.
    document.documentElement.toggleAttribute('data-selecting', isCollapsed === false);
    // Delete and the turns must not mean the page that was clicked on the way to its text.
    if (isCollapsed === false && focusNode?.parentElement?.closest('.text-select')) endPassingSelection(app);
  };
  document.addEventListener('selectionchange', follow, { signal });
  return () => listening.abort();
}

export const textSelectionFeature: Feature = {
  tools: ['select', 'selectText'],
  commands: { selectPageText: selectPageTextCommand },
  start: followSelection,
  layers: {
    // The two lists share no tool, so a page never has both layers at once.
    textSelectBelow: layer => <TextLayerOf {...layer} tools={['select']} />,
    textSelectAbove: layer => <TextLayerOf {...layer} tools={['selectText', 'textAnnotation']} />,
  },
};
