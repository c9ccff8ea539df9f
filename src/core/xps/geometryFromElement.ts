/*
 * Builds two paths from a PathGeometry element: one to fill and one for the pen, which differ
 * where a figure isn't filled or a part isn't stroked. The short form in "Figures" goes to the
 * path data parser, and child figures are then ignored. Otherwise the parts of a figure are read
 * in order, since each begins where the one before ended.
 */
import { arcToBeziers } from './arcToBeziers';
import { numbersOf } from './numberScanner';
import { parsePathData } from './parsePathData';
import { Path, type XpsGeometry } from './path';
import { numberIn } from './values';
import { attribute, childrenNamed, type XmlNode } from './xpsElement';

/** Reads the long form of a geometry. Its "Transform" is left to the caller. */
export function geometryFromElement(node: XmlNode): XpsGeometry | undefined {
  if (node.name !== 'PathGeometry') return undefined;
  const evenOdd = (attribute(node, 'FillRule') ?? 'EvenOdd') === 'EvenOdd';
  const figures = attribute(node, 'Figures');
  // The fill rule comes last, so that the attribute decides over what the parser returns.
  if (figures) return { ...parsePathData(figures), evenOdd };

  const [path, outline] = [new Path(), new Path()];
  for (const figure of childrenNamed(node, 'PathFigure')) {
    const isFilled = attribute(figure, 'IsFilled') !== 'false';
    const [startX = 0, startY = 0] = numbersOf(attribute(figure, 'StartPoint'));
    let [x, y] = [startX, startY];
    let isWhole = true;
    if (isFilled) path.move(x, y);
    outline.move(x, y);

    for (const part of figure.children) {
      const drawn = pathOf(part, x, y);
      // A part that draws nothing has no end point, so the position stays.
      if (drawn.isEmpty) continue;
      // Moves on for unfilled and unstroked parts too: the next one starts here.
      [x = 0, y = 0] = drawn.numbers.slice(-2);
      if (isFilled) path.append(drawn);
      if (attribute(part, 'IsStroked') === 'false') {
        isWhole = false;
        outline.move(x, y);
      } else outline.append(drawn);
    }
    if (attribute(figure, 'IsClosed') !== 'true') continue;
    if (isFilled) path.close();
    // After a gap, the outline can't be closed: it would lead back to the gap.
    if (isWhole) outline.close();
    else outline.line(startX, startY);
  }
  return { path, outline, evenOdd };
}

/** What a part of a figure adds to it. */
function pathOf(part: XmlNode, fromX: number, fromY: number): Path {
  const path = new Path();
  const n = numbersOf(attribute(part, 'Points') ?? attribute(part, 'Point'));
  // Numbers that don't fill a last group are dropped: of 8 in groups of 6, 2 are ignored.
  const groups = (count: number) =>
    Array.from({ length: Math.floor(n.length / count) }, (_, index) => n.slice(index * count, (index + 1) * count));
  switch (part.name) {
    case 'PolyLineSegment':
      for (const [x = 0, y = 0] of groups(2)) path.line(x, y);
      break;
    case 'PolyBezierSegment':
      for (const [x1 = 0, y1 = 0, x2 = 0, y2 = 0, x = 0, y = 0] of groups(6)) path.curve(x1, y1, x2, y2, x, y);
      break;
    case 'PolyQuadraticBezierSegment': {
      // The first curve starts at the end of the part before, later ones at the end of their
      // predecessor.
      let from = [fromX, fromY];
      for (const [x1 = 0, y1 = 0, x = 0, y = 0] of groups(4)) {
        path.quadratic(from[0] as number, from[1] as number, x1, y1, x, y);
        from = [x, y];
      }
      break;
    }
    case 'ArcSegment': {
      const [x, y] = n;
      if (x === undefined || y === undefined) break;
      const [rx = 0, ry = 0] = numbersOf(attribute(part, 'Size'));
      const arc = {
        radii: [rx, ry],
        angle: numberIn(part, 'RotationAngle') ?? 0,
        large: attribute(part, 'IsLargeArc') === 'true',
        sweep: attribute(part, 'SweepDirection') === 'Clockwise',
      } as const;
      arcToBeziers(path, fromX, fromY, arc, x, y);
    }
  }
  return path;
}
