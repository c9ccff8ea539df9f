/*
 * Turns brush elements into plain values to paint with: a solid colour, a gradient or a tile. The
 * functions give nothing for a brush that can't be used, and a gradient may come back as a solid
 * colour. A tile leaves here without its drawing, which the caller has to add. The matrix that is
 * passed in leads from the space of the brush to that of what it fills.
 */
import { clamp } from '../../shared/clamp';
import type { Matrix, Rect } from '../geometry/geometry';
import type { PDFRef } from '../pdf/pdflib';
import { type Gradient, type GradientStop, repeatGradient } from './gradient';
import { numbersOf } from './numberScanner';
import { numberIn, parseColor, type XpsColor } from './values';
import { attribute, childrenNamed, type XmlNode } from './xpsElement';

export type XpsBrush = ({ kind: 'solid' } & XpsColor) | GradientBrush | TileBrush;

export interface GradientBrush {
  kind: 'gradient';
  gradient: Gradient;
  opacity: number;
}

export interface TileBrush {
  kind: 'tile';
  drawing: TileDrawing;
  /** What of the drawing a tile shows: the corner and the size. */
  viewbox: Box;
  /** Where the first tile lies. */
  viewport: Box;
  /** "None" for a single one. */
  mode: string;
  matrix: Matrix;
  opacity: number;
}

export type Box = readonly [x: number, y: number, width: number, height: number];

/**
 * From corner and size to two corners: [10, 20, 30, 40] becomes [10, 20, 40, 60].
 */
export const boxRect = ([x, y, width, height]: Box): Rect => [x, y, x + width, y + height];

export interface TileDrawing {
  /** A picture or a form. */
  ref: PDFRef;
  /** From the space of the picture or form. */
  matrix: Matrix;
  /** All that it draws lies in here. */
  extent: Rect;
}

const opacityOf = (node: XmlNode) => numberIn(node, 'Opacity') ?? 1;

/**
 * The opacity goes into the alpha, as a solid brush has no field for it: alpha 0.5 at opacity 0.5
 * gives 0.25.
 */
export function solidBrush(color: XpsColor | undefined, opacity = 1): XpsBrush | undefined {
  return color && { kind: 'solid', color: color.color, alpha: color.alpha * opacity };
}

export const solidOf = (node: XmlNode) => solidBrush(parseColor(attribute(node, 'Color') ?? ''), opacityOf(node));

export function gradientOf(node: XmlNode, matrix: Matrix): XpsBrush | undefined {
  const stops = node.properties
    .filter(({ name }) => name === 'GradientStops')
    .flatMap(list => childrenNamed(list, 'GradientStop'))
    .flatMap((stop): GradientStop[] => {
      // A stop without a readable colour is dropped. Stops with equal offsets keep their order
      // when sorted, which makes a sharp edge between their colours.
      const color = parseColor(attribute(stop, 'Color') ?? '');
      return color ? [{ ...color, offset: clamp(numberIn(stop, 'Offset') ?? 0, 0, 1) }] : [];
    })
    .sort((a, b) => a.offset - b.offset);
  const [first, last] = [stops[0], stops.at(-1)];
  if (!first || !last) return undefined;

  const ends = endsOf(node, matrix);
  // Without a length, all lies beyond its end.
  if (!ends) return solidBrush(last, opacityOf(node));
  const spread = attribute(node, 'SpreadMethod');
  // The stops must span 0 to 1, as shadings and repeats count on it: 0.25 and 0.75 become 0, 0.25,
  // 0.75, 1, with even colour at both ends. A doubled offset does no harm, since steps without
  // length are left out.
  const gradient = { ...ends, stops: [{ ...first, offset: 0 }, ...stops, { ...last, offset: 1 }] };
  const isRepeated = spread === 'Repeat' || spread === 'Reflect';
  return {
    kind: 'gradient',
    gradient: isRepeated ? repeatGradient(gradient, spread === 'Reflect') : gradient,
    opacity: opacityOf(node),
  };
}

function endsOf(node: XmlNode, matrix: Matrix): Omit<Gradient, 'stops'> | undefined {
  const point = (name: string) => {
    const [x = 0, y = 0] = numbersOf(attribute(node, name));
    return [x, y] as const;
  };
  if (node.name === 'LinearGradientBrush') {
    const [from, to] = [point('StartPoint'), point('EndPoint')];
    return from[0] === to[0] && from[1] === to[1] ? undefined : { from, to, matrix };
  }
  const [x, y] = point('Center');
  const [originX, originY] = point('GradientOrigin');
  const [radiusX, radiusY] = [numberIn(node, 'RadiusX') ?? 0, numberIn(node, 'RadiusY') ?? 0];
  // Has to come before the division by the radius below.
  if (!(radiusX > 0 && radiusY > 0)) return undefined;
  // PDF has circles only: an ellipse is one that is pressed together around its centre.
  const scale = radiusY / radiusX;
  const [a, b, c, d, e, f] = matrix;
  // Keeps the centre in place. With y 50 and radii 40 and 20, the scale is 0.5 and the shift 25:
  // the circle's lowest point, 90, lands on 70, which is 50 + 20. The origin is stretched
  // beforehand, so that it ends where it was given.
  const shift = y * (1 - scale);
  return {
    from: [originX, y + (originY - y) / scale, 0],
    to: [x, y, radiusX],
    matrix: [a, b, c * scale, d * scale, c * shift + e, d * shift + f],
  };
}

/** Nothing without an area: it would have no place for the drawing. */
export function tileOf(node: XmlNode, matrix: Matrix): Omit<TileBrush, 'drawing'> | undefined {
  const box = (name: string) => {
    const numbers = numbersOf(attribute(node, name));
    return numbers.length === 4 ? (numbers as unknown as Box) : undefined;
  };
  const viewport = box('Viewport') ?? [0, 0, 1, 1];
  // An absent viewbox has no size and still passes, as the check below looks at the viewport
  // alone.
  const viewbox = box('Viewbox') ?? [0, 0, 0, 0];
  if (!(viewport[2] > 0 && viewport[3] > 0)) return undefined;
  const mode = attribute(node, 'TileMode') ?? 'None';
  return { kind: 'tile', viewbox, viewport, mode, matrix, opacity: opacityOf(node) };
}
