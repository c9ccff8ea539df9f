/*
 * Draws a shape's icon with the geometry function shared by all shape kinds, scaled to an 18 by 14
 * field.
 */
import { type ShapeKind, shapeGeometry } from '../../../../core/addedObjects/shapes';
import type { Point } from '../../../../core/geometry/geometry';
import { stepsPath } from '../../kit/pageLayers/svgPaths';

/**
 * The line is 1.2 thick, so up to 0.6 can fall outside an outline; the viewBox adds a margin of 1
 * on each side for it.
 */
const [WIDTH, HEIGHT, LINE] = [18, 14, 1.2];

const RISING: readonly Point[] = [
  [0, 1],
  [1, 0],
];
/**
 * Kinds left out here pass undefined as their path.
 */
const PATHS: { readonly [Shape in ShapeKind]?: readonly Point[] } = {
  line: RISING,
  arrow: RISING,
  freehand: [
    [0, 0.7],
    [0.2, 0.3],
    [0.45, 0.6],
    [0.7, 0.2],
    [1, 0.5],
  ],
};

export function ShapeIcon({ shape }: { shape: ShapeKind }) {
  const { outline, head = [] } = shapeGeometry(shape, WIDTH, HEIGHT, LINE, PATHS[shape]);
  return (
    <svg className="shape-icon" viewBox={`-1 -1 ${WIDTH + 2} ${HEIGHT + 2}`} aria-hidden="true">
      <path d={stepsPath([...outline, ...head])} strokeWidth={LINE} />
    </svg>
  );
}
