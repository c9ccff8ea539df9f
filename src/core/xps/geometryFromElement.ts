import { arcToBeziers } from './arcToBeziers';
import { curve, quadratic, type Segment, type XpsGeometry } from './geometry';
import { parsePathData } from './parsePathData';
import { attribute, childrenNamed, type XmlNode } from './parseXml';
import { numberIn, numbersOf } from './values';

/** Reads the long form of a geometry. Its "Transform" is left to the caller. */
export function geometryFromElement(node: XmlNode): XpsGeometry | undefined {
  if (node.name !== 'PathGeometry') return undefined;
  const evenOdd = (attribute(node, 'FillRule') ?? 'EvenOdd') === 'EvenOdd';
  const figures = attribute(node, 'Figures');
  if (figures) return { ...parsePathData(figures), evenOdd };

  const segments: Segment[] = [];
  const outline: Segment[] = [];
  for (const figure of childrenNamed(node, 'PathFigure')) {
    const isFilled = attribute(figure, 'IsFilled') !== 'false';
    const [startX = 0, startY = 0] = numbersOf(attribute(figure, 'StartPoint'));
    let [x, y] = [startX, startY];
    let isWhole = true;
    const start: Segment = ['m', x, y];
    if (isFilled) segments.push(start);
    outline.push(start);

    for (const part of figure.children) {
      const drawn = segmentsOf(part, x, y);
      const end = drawn.at(-1);
      if (!end) continue;
      [x = 0, y = 0] = end.slice(-2) as number[];
      if (isFilled) for (const segment of drawn) segments.push(segment);
      if (attribute(part, 'IsStroked') === 'false') {
        isWhole = false;
        outline.push(['m', x, y]);
      } else for (const segment of drawn) outline.push(segment);
    }
    if (attribute(figure, 'IsClosed') !== 'true') continue;
    if (isFilled) segments.push(['h']);
    // After a gap, the outline can't be closed: it would lead back to the gap.
    outline.push(isWhole ? ['h'] : ['l', startX, startY]);
  }
  return { segments, outline, evenOdd };
}

function segmentsOf(part: XmlNode, fromX: number, fromY: number): Segment[] {
  const n = numbersOf(attribute(part, 'Points') ?? attribute(part, 'Point'));
  const groups = (count: number) =>
    Array.from({ length: Math.floor(n.length / count) }, (_, index) => n.slice(index * count, (index + 1) * count));
  switch (part.name) {
    case 'PolyLineSegment':
      return groups(2).map(([x = 0, y = 0]) => ['l', x, y]);
    case 'PolyBezierSegment':
      return groups(6).map(points => curve(...(points as [number, number, number, number, number, number])));
    case 'PolyQuadraticBezierSegment': {
      let [x, y] = [fromX, fromY];
      return groups(4).map(([x1 = 0, y1 = 0, endX = 0, endY = 0]) => {
        const segment = quadratic(x, y, x1, y1, endX, endY);
        [x, y] = [endX, endY];
        return segment;
      });
    }
    case 'ArcSegment': {
      const [x, y] = n;
      if (x === undefined || y === undefined) return [];
      const [rx = 0, ry = 0] = numbersOf(attribute(part, 'Size'));
      const arc = {
        radii: [rx, ry],
        angle: numberIn(part, 'RotationAngle') ?? 0,
        large: attribute(part, 'IsLargeArc') === 'true',
        sweep: attribute(part, 'SweepDirection') === 'Clockwise',
      } as const;
      return arcToBeziers(fromX, fromY, arc, x, y);
    }
    default:
      return [];
  }
}
