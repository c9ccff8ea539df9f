/*
 * While the vertexHammer tool is in hand, puts a dot on each point of the page's comments that
 * have points and are not locked.
 */
import { applyMatrix } from '../../../../core/geometry/geometry';
import { toolSettings } from '../../../state/tools';
import { useSlice } from '../../../window/hooks';
import type { PageFrame } from '../../kit/pageLayers/pageFrame';

/** Shows the hammer what it can hit. */
export function VertexMarks({ page, toLayer, width, height }: PageFrame) {
  const isShown = useSlice(toolSettings, ({ tool }) => tool === 'vertexHammer');
  if (!isShown) return null;
  const corners = page.annotations.flatMap(comment => ('points' in comment && !comment.locked ? comment.points : []));
  return (
    <svg className="vertex-marks" width={width} height={height} aria-hidden="true">
      {corners.map(corner => {
        // Only the centre goes through the matrix, so the dots keep their size at any scale.
        const [x, y] = applyMatrix(toLayer, corner);
        return <circle key={`${x} ${y}`} cx={x} cy={y} r={3.5} />;
      })}
    </svg>
  );
}
