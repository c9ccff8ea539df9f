import { inflate, type Matrix, type Point, type Rect, rectCorners } from '../../geometry/geometry';
import { localFrame } from '../../geometry/viewGeometry';
import type { BoxShape, Callout, Caret, Cloud, Ink, TextMark } from '../annotation';
import { annotationBounds } from './bounds';
import { type CloudArc, cloudArcs, cloudyOutline } from './clouds';

/** How the screen, or the content of a PDF, writes paths. */
export interface PathWriter {
  pathOf(points: readonly Point[], closed?: boolean): string;
  boxPath(box: Rect): string;
  ellipsePath(box: Rect): string;
  cloudPath(arcs: readonly CloudArc[]): string;
}

/** The outlines of comments in page space, the same on the screen and in a saved file. */
export const createOutlines = ({ pathOf, boxPath, ellipsePath, cloudPath }: PathWriter) => ({
  /** A rectangle or an ellipse: the outer edge of its line lies on its frame. */
  box({ kind, rect, width, cloudy }: BoxShape): string {
    if (cloudy) return cloudPath(cloudArcs(cloudyOutline(kind, rect, width, cloudy), width, cloudy));
    return (kind === 'ellipse' ? ellipsePath : boxPath)(inflate(rect, -width / 2));
  },

  cloud: ({ points, width, intensity }: Cloud) => cloudPath(cloudArcs(points, width, intensity)),

  calloutFrame({ rect, width, frameStyle }: Callout): string {
    const frame = inflate(rect, -width / 2);
    return frameStyle === 'cloudy' ? cloudPath(cloudArcs(rectCorners(frame), width)) : boxPath(frame);
  },

  /** A stroke of one point is a dot. */
  stroke: (points: Ink['strokes'][number]) => pathOf(points.length === 1 ? [...points, ...points] : points),

  caret(comment: Caret): string {
    const [x1, y1, x2, y2] = annotationBounds(comment);
    const [x] = comment.at;
    return pathOf(
      [
        [x1, y1],
        [x, y2],
        [x2, y1],
        [x, y1 + 0.35 * (y2 - y1)],
      ],
      true,
    );
  },

  /** The line of an underline or a strike-through, in the space of `matrix`: it runs along the text. */
  textLine({ kind, squiggly, rotation }: TextMark, quad: Rect): { matrix: Matrix; lineWidth: number; path: string } {
    const { matrix, width, height } = localFrame(quad, rotation ?? 0);
    const y = (kind === 'underline' ? 0.12 : 0.47) * height;
    const step = Math.max(1.5, height / 6);
    const points: Point[] = squiggly
      ? Array.from({ length: Math.floor(width / step) + 1 }, (_, at) => [at * step, y + (at % 2) * (step / 2)])
      : [
          [0, y],
          [width, y],
        ];
    return { matrix, lineWidth: Math.max(0.8, height / 14), path: pathOf(points) };
  },
});
