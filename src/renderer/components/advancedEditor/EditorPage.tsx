import type { LayerProps } from '../../layers';
import { StillLayers } from '../kit/PageLayers';
import { usePageFrame } from '../kit/pageFrame';
import { LeavingMarks } from './layout/LeavingMarks';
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
      <LeavingMarks frame={frame} />
      <BoxLayer frame={frame} />
    </>
  );
}
