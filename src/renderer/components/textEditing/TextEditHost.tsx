/*
 * Decides whether a page gets its text layer, and loads that layer's code when it is first
 * rendered. While it loads, EarlyParagraph stands in, provided the tool is active.
 */
import { lazy, Suspense } from 'react';
import type { LayerProps } from '../../layers';
import { textEditing, textEditUi } from '../../state/typing/textEditing';
import { useSlice } from '../../window/hooks';
import { EarlyParagraph } from './EarlyParagraph';

const TextEditLayer = lazy(() => import('./TextEditLayer'));

/** The layer is there with its tool, and afterwards on the pages that have been changed. */
export function TextEditHost(layer: LayerProps) {
  const isActive = useSlice(textEditUi, ({ active }) => active);
  // Keeps the layer mounted after the tool is left, while texts of this page are still settling.
  const isSettling = useSlice(textEditing, ({ settling }) => settling.some(({ pageId }) => pageId === layer.page.id));
  const isEdited = layer.page.textEdits.length > 0;
  return (
    (isActive || isSettling || isEdited) && (
      <Suspense fallback={isActive && <EarlyParagraph pageId={layer.page.id} />}>
        <TextEditLayer {...layer} isActive={isActive} />
      </Suspense>
    )
  );
}
