import './TagHighlight.css';
import { transformRect } from '../../../../core/geometry/geometry';
import { boxOfRect } from '../../../../core/viewer/pageLayout';
import type { LayerProps } from '../../../layers';
import { shownTag } from '../../../state/tags';
import { useSlice } from '../../../window/hooks';
import { usePageFrame } from '../../kit/pageLayers/pageFrame';

/** Marks what the page shows of the chosen tag. */
export default function TagHighlight(layer: LayerProps) {
  const frame = usePageFrame(layer);
  const { rects } = useSlice(shownTag);
  return (
    frame && (
      <div className="tag-highlight" aria-hidden="true">
        {rects.map((rect, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: a box is nothing but its place
          <div key={index} style={boxOfRect(transformRect(frame.toLayer, rect))} />
        ))}
      </div>
    )
  );
}
