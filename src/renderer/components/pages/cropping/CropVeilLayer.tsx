import './cropping.css';
import { cropView } from '../../../../core/geometry/crop';
import type { LayerProps } from '../../../layers';
import { sizeIn } from '../../../pdf/opening/source';
import { usePageFrame } from '../../kit/pageLayers/pageFrame';
import { CropVeil } from './CropVeil';

/** What a save will hide of a page. */
export function CropVeilLayer(layer: LayerProps) {
  const frame = usePageFrame(layer);
  const { crop } = layer.page;
  const size = sizeIn(layer.source, layer.page);
  if (!frame || !crop || !size) return null;
  return (
    <svg className="preview-overlay" width={frame.width} height={frame.height} aria-hidden="true">
      <g transform={`matrix(${frame.toLayer.join(' ')})`}>
        <CropVeil view={size.view} kept={cropView(size.view, crop, 0)} />
      </g>
    </svg>
  );
}
