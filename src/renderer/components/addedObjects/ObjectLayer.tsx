/*
 * Shows the added objects of one page, with a surface for placing new ones and the box of a text
 * being typed. A minor frame gets the boxes alone, without placing or typing. The reading colors
 * come down through context, so the pictures need no prop for them.
 */
import './objects.css';
import type { LayerProps } from '../../layers';
import { objectsUi } from '../../state/addedObjects';
import { toolSettings } from '../../state/tools';
import { useSlice } from '../../window/hooks';
import { usePageFrame } from '../kit/pageLayers/pageFrame';
import { ShownColors, useReadingColors } from '../kit/pageLayers/readingColors';
import { ObjectBoxes } from './ObjectBoxes';
import { isPlacing, PlacingSurface } from './PlacingSurface';
import { TypedText } from './typing/TypedText';

/** What the editor has put on a page, and all that is done with it there. */
export default function ObjectLayer(layer: LayerProps) {
  const frame = usePageFrame(layer);
  const tool = useSlice(toolSettings, settings => settings.tool);
  // Null on all pages but the one where the typed text was opened.
  const typed = useSlice(objectsUi, ({ typed }) => (typed?.opened.pageId === layer.page.id ? typed : null));
  const colors = useReadingColors();
  if (!frame) return null;
  const { page, minor } = frame;
  return (
    <ShownColors value={colors}>
      {!minor && isPlacing(tool) && <PlacingSurface frame={frame} tool={tool} />}
      {page.objects.length > 0 && <ObjectBoxes frame={frame} typedId={typed?.history.present.object.id} />}
      {!minor && typed && <TypedText key={typed.history.present.object.id} frame={frame} typed={typed} />}
    </ShownColors>
  );
}
