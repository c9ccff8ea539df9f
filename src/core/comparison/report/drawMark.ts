import { cloudPath, pathOf, strokeColor } from '../../comments/file/contentPaths';
import { type CloudArc, cloudArcs, cloudChord } from '../../comments/shape/clouds';
import { boxPath, fillColor, operator } from '../../content/writeContent';
import { inflate, type Point, type Rect, rectCorners } from '../../geometry/geometry';
import type { ReportMark } from './report';

const CLOUD_CHORD = 3.2;

/** By their names in the resources: how much of what lies under a mark is covered. */
export const MARK_OPACITIES = { Zone: { ca: 0.12 }, Box: { ca: 0.08 } };

/** Operators for a mark around that rectangle of the sheet, in points. */
export function drawMark({ style, color, feet = [0, 1] }: Omit<ReportMark, 'rect'>, rect: Rect): string {
  const [x1, y1, x2, y2] = rect;
  const line = (width: number) => `${strokeColor(color)} ${operator('w', width)}`;
  /** Along the text: through its middle, or so far below its feet. */
  function along(below?: number) {
    const [x, y] = feet;
    const isUpright = Math.abs(y) >= Math.abs(x);
    const [low, high] = isUpright ? [y1, y2] : [x1, x2];
    // The sheet counts upwards, the picture down.
    const isLow = isUpright ? y > 0 : x < 0;
    const at = below === undefined ? (low + high) / 2 : isLow ? low - below : high + below;
    const ends: Point[] = isUpright
      ? [
          [x1, at],
          [x2, at],
        ]
      : [
          [at, y1],
          [at, y2],
        ];
    return `${line(0.9)} ${pathOf(ends)} S`;
  }
  const framed = (opacity: keyof typeof MARK_OPACITIES, width: number) => {
    const box = boxPath(inflate(rect, 1));
    return `q /${opacity} gs ${fillColor(color)} ${box} f Q ${line(width)} ${box} S`;
  };
  switch (style) {
    case 'strike':
      return along();
    case 'underline':
      return along(0.4);
    case 'zone':
      return framed('Zone', 1.25);
    case 'box':
      return framed('Box', 0.8);
    case 'cloud': {
      const arcs = smallCloud(inflate(rect, 1.5));
      return arcs.length ? `${line(0.6)} ${cloudPath(arcs)} S` : '';
    }
  }
}

/** The clouds of comments are too large for a line of text. */
function smallCloud(rect: Rect): CloudArc[] {
  const scale = CLOUD_CHORD / cloudChord(0);
  const scaled = ([x, y]: Point, by: number): Point => [x * by, y * by];
  return cloudArcs(
    rectCorners(rect).map(corner => scaled(corner, 1 / scale)),
    0,
  ).map(({ from, c1, c2, to }) => ({
    from: scaled(from, scale),
    c1: scaled(c1, scale),
    c2: scaled(c2, scale),
    to: scaled(to, scale),
  }));
}
