import type { Rect } from '../../../../core/geometry/geometry';
import { boxPath } from '../../kit/pageLayers/svgPaths';

/** Greys what is hidden of a page; it is drawn in page space. */
export function CropVeil({ view, kept }: { view: Rect; kept: Rect }) {
  const [x1, y1, x2, y2] = kept;
  const isEmpty = x2 <= x1 || y2 <= y1;
  return (
    <g className="crop-veil">
      <path d={boxPath(view) + (isEmpty ? '' : boxPath(kept))} />
      {!isEmpty && <path className="kept" d={boxPath(kept)} />}
    </g>
  );
}
