import { boxPath, fillColor, operator } from '../content/writeContent';
import {
  boundsUnder,
  IDENTITY,
  inflate,
  invertMatrix,
  type Matrix,
  multiplyMatrices,
  type Rect,
  transformRect,
} from '../geometry/geometry';
import type { LiteralDict } from '../pdf/objects';
import type { PDFRef } from '../pdf/pdflib';
import { boxRect, type GradientBrush, type TileBrush, type XpsBrush } from './brushes';
import type { Content } from './content';
import type { Conversion } from './conversion';
import { shadingOf } from './gradient';
import { type Path, rectangle, type XpsGeometry } from './path';
import { remember } from './remember';
import type { ResourceScope } from './resourceScope';
import { clipTo, exactly, writePath } from './writePath';

/** Where something is drawn. */
export interface DrawingPlace {
  content: Content;
  /** From the space of what is drawn now to that in which the content began. */
  matrix: Matrix;
  /** All that can be seen, in the space in which the content began. */
  box: Rect;
  scope?: ResourceScope;
  /** Where it leads when it is clicked. */
  link?: string;
}

/** Whoever is more opaque than this needs no graphics state for it. */
const OPAQUE = 0.999;
/** In XPS units: what differs by less isn't seen. */
const SLACK = 0.5;

const encloses = (outer: Rect, inner: Rect) => {
  const [x1, y1, x2, y2] = inflate(outer, SLACK);
  return x1 <= inner[0] && y1 <= inner[1] && x2 >= inner[2] && y2 >= inner[3];
};
const isUpright = ([a, b, c, d]: Matrix) => (!b && !c) || (!a && !d);

/** What can be seen, in the space of what is drawn now. */
const localBox = ({ matrix, box }: DrawingPlace) => boundsUnder(invertMatrix(matrix), box);

const areaOf = remember((path: Path) => path.rectangle());

/** Whether all that can be seen lies in it. */
export function showsAll({ path }: XpsGeometry, { matrix, box }: DrawingPlace): boolean {
  const area = isUpright(matrix) && areaOf(path);
  return area ? encloses(transformRect(matrix, area), box) : false;
}

/** Fills and strokes with every kind of brush. */
export class Painter {
  constructor(private readonly conversion: Conversion) {}

  fill(geometry: XpsGeometry, brush: XpsBrush, place: DrawingPlace, opacity: number) {
    const { path, evenOdd } = geometry;
    // Office lays such paths over its links.
    if (brush.kind === 'solid' && !(brush.alpha * opacity)) return;
    if (brush.kind === 'tile' && isSingle(brush, path)) this.fillWithTile(geometry, brush, place, opacity);
    else this.paint(brush, 'fill', place, opacity, [writePath(path, place.matrix), evenOdd ? 'f*' : 'f']);
  }

  /** The operators with this brush. Those that change the graphics state are told apart, so that it comes back. */
  paint(
    brush: XpsBrush,
    target: 'fill' | 'stroke' | 'both',
    place: DrawingPlace,
    opacity: number,
    operators: readonly string[],
    changes: readonly string[] = [],
  ) {
    const { content } = place;
    const state = [...changes, ...this.transparency(brush, place, opacity)];
    if (state.length) content.add('q', ...state);
    if (target !== 'stroke') content.add(this.color(brush, false, place));
    if (target !== 'fill') content.add(this.color(brush, true, place));
    content.add(...operators);
    if (state.length) content.add('Q');
  }

  /** Draws at once what `draw` draws, as opaque as the number and the brush say. */
  group(place: DrawingPlace, opacity: number, mask: XpsBrush | undefined, draw: (place: DrawingPlace) => void) {
    const { content } = place;
    const group = this.form(localBox(place), place.scope, draw, { Group: { S: 'Transparency', CS: 'DeviceRGB' } });
    if (mask) content.add(`${content.nameOf('ExtGState', this.mask(place, mask, 'Alpha'))} gs`);
    content.add(...this.alpha(content, opacity), `${content.nameOf('XObject', group)} Do`);
  }

  /** What `draw` draws, as a form of its own that shows this box. */
  form(
    BBox: Rect,
    scope: ResourceScope | undefined,
    draw: (place: DrawingPlace) => void,
    entries: LiteralDict = {},
  ): PDFRef {
    const content = this.conversion.newContent();
    draw({ content, matrix: IDENTITY, box: BBox, scope });
    const Resources = content.resources;
    return this.conversion.stream(content, { Type: 'XObject', Subtype: 'Form', BBox, Resources, ...entries });
  }

  /** A picture that is drawn as one, and not as a pattern, can be found and changed in the PDF. */
  private fillWithTile(geometry: XpsGeometry, brush: TileBrush, place: DrawingPlace, opacity: number) {
    const { content, matrix } = place;
    const area = isUpright(brush.matrix) && geometry.path.rectangle();
    const isCut = !area || !encloses(area, boundsUnder(brush.matrix, boxRect(brush.viewport)));
    content.add('q');
    if (isCut) content.add(writePath(geometry.path, matrix), clipTo(geometry));
    content.add(...this.alpha(content, brush.opacity * opacity), ...tileOperators(brush, content, brush.matrix), 'Q');
  }

  private color(brush: XpsBrush, isStroke: boolean, place: DrawingPlace): string {
    if (brush.kind === 'solid') return isStroke ? operator('RG', ...brush.color) : fillColor(brush.color);
    const pattern = brush.kind === 'gradient' ? this.shading(brush, place, 'color') : this.tiling(brush, place);
    const name = place.content.nameOf('Pattern', pattern);
    return isStroke ? `/Pattern CS ${name} SCN` : `/Pattern cs ${name} scn`;
  }

  private transparency(brush: XpsBrush, place: DrawingPlace, opacity: number): string[] {
    const { content } = place;
    if (brush.kind === 'solid') return this.alpha(content, brush.alpha * opacity);
    if (brush.kind === 'tile') return this.alpha(content, brush.opacity * opacity);
    const { stops } = brush.gradient;
    const alpha = stops[0]?.alpha ?? 1;
    if (stops.every(stop => stop.alpha === alpha)) return this.alpha(content, brush.opacity * opacity * alpha);
    const mask = content.nameOf('ExtGState', this.mask(place, brush, 'Luminosity'));
    return [...this.alpha(content, brush.opacity * opacity), `${mask} gs`];
  }

  private alpha(content: Content, opacity: number) {
    return opacity < OPAQUE ? [`${content.nameOf('ExtGState', this.conversion.alpha(opacity))} gs`] : [];
  }

  /** A graphics state that lets through as much as the brush is opaque. */
  private mask(place: DrawingPlace, brush: XpsBrush, S: 'Alpha' | 'Luminosity'): PDFRef {
    const box = localBox(place);
    const draw = (inner: DrawingPlace) => {
      if (S === 'Alpha' || brush.kind !== 'gradient') return this.fill(rectangle(box), brush, inner, 1);
      const greys = inner.content.nameOf('Pattern', this.shading(brush, inner, 'alpha'));
      inner.content.add(`/Pattern cs ${greys} scn`, boxPath(box), 'f');
    };
    const CS = S === 'Alpha' ? 'DeviceRGB' : 'DeviceGray';
    const G = this.form(box, place.scope, draw, { Group: { S: 'Transparency', CS } });
    return this.conversion.register({ SMask: { S, G } });
  }

  private shading({ gradient }: GradientBrush, place: DrawingPlace, what: 'color' | 'alpha') {
    const Matrix = multiplyMatrices(gradient.matrix, place.matrix);
    return this.conversion.register({ PatternType: 2, Matrix, Shading: shadingOf(gradient, what) });
  }

  private tiling(brush: TileBrush, place: DrawingPlace): PDFRef {
    const [x, y, width, height] = brush.viewport;
    const columns = ['FlipX', 'FlipXY'].includes(brush.mode) ? 2 : 1;
    const rows = ['FlipY', 'FlipXY'].includes(brush.mode) ? 2 : 1;
    const content = this.conversion.newContent();
    for (let tile = 0; tile < columns * rows; tile++) {
      const [turnsX, turnsY] = [tile % columns > 0, tile >= columns];
      const mirror = [
        turnsX ? -1 : 1,
        0,
        0,
        turnsY ? -1 : 1,
        turnsX ? 2 * (x + width) : 0,
        turnsY ? 2 * (y + height) : 0,
      ] as const;
      content.add('q', ...tileOperators(brush, content, mirror), 'Q');
    }

    const Matrix = multiplyMatrices(brush.matrix, place.matrix);
    // The neighbours of a single tile lie beyond all that can be seen.
    const [x1, y1, x2, y2] = boundsUnder(invertMatrix(Matrix), place.box);
    const isAlone = brush.mode === 'None';
    return this.conversion.stream(content, {
      Type: 'Pattern',
      PatternType: 1,
      PaintType: 1,
      TilingType: 1,
      BBox: [x, y, x + columns * width, y + rows * height],
      XStep: isAlone ? width + Math.max(Math.abs(x1 - x), Math.abs(x2 - x)) : columns * width,
      YStep: isAlone ? height + Math.max(Math.abs(y1 - y), Math.abs(y2 - y)) : rows * height,
      Matrix,
      Resources: content.resources,
    });
  }
}

/** Whether one tile is all that shows in the path. */
const isSingle = ({ mode, matrix, viewport }: TileBrush, path: Path) =>
  mode === 'None' || encloses(boxRect(viewport), boundsUnder(invertMatrix(matrix), path.bounds()));

/** Draws the first tile, in the space that this matrix leads to. */
function tileOperators({ drawing, viewbox, viewport }: TileBrush, content: Content, matrix: Matrix): string[] {
  const [fromX, fromY, fromWidth, fromHeight] = viewbox;
  const [x, y, width, height] = viewport;
  const [scaleX, scaleY] = [width / fromWidth, height / fromHeight];
  const fitted = [scaleX, 0, 0, scaleY, x - fromX * scaleX, y - fromY * scaleY] as const;
  const paint = `${content.nameOf('XObject', drawing.ref)} Do`;
  if (encloses(boxRect(viewbox), drawing.extent)) {
    return [exactly('cm', ...multiplyMatrices(drawing.matrix, multiplyMatrices(fitted, matrix))), paint];
  }
  const shown = [exactly('cm', ...matrix), boxPath(boxRect(viewport)), 'W n'];
  return [...shown, exactly('cm', ...multiplyMatrices(drawing.matrix, fitted)), paint];
}
