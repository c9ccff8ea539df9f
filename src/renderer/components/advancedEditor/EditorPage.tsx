import type { LayerProps } from '../../layers';
import { StillLayers } from '../kit/PageLayers';
import { usePageFrame } from '../kit/pageFrame';
import { ChangeBars } from './changes/ChangeBars';
import { BoxLayer } from './objects/BoxLayer';
import { ParagraphLayer } from './paragraphs/ParagraphLayer';

/** What lies over the picture of a page: what was added to it before, its paragraphs, and what the editor adds. */
export function EditorPage(layer: LayerProps) {
  const frame = usePageFrame(layer);
  if (!frame) return null;
  return (
    <>
      <StillLayers {...layer} />
      <ParagraphLayer frame={frame} />
      <BoxLayer frame={frame} />
      <ChangeBars frame={frame} />
    </>
  );
}
