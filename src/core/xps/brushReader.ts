import { IDENTITY } from '../geometry/geometry';
import {
  type Box,
  boxRect,
  gradientOf,
  solidBrush,
  solidOf,
  type TileBrush,
  type TileDrawing,
  tileOf,
  type XpsBrush,
} from './brushes';
import type { Conversion } from './conversion';
import type { DrawingPlace, Painter } from './painter';
import { hasArea, readMatrix } from './readGeometry';
import { remember } from './remember';
import { propertyOf, type ResourceScope } from './resourceScope';
import { parseColor } from './values';
import { attribute, type XmlNode } from './xpsElement';

/** How deep drawings can lie in the brushes of drawings. */
const MOST_DEPTH = 20;

/** Texts one after the other have the same colour. */
const colorOf = remember(parseColor);

/** Reads the brushes of a page. A drawing that serves as one is drawn once. */
export class BrushReader {
  private readonly visuals = new Map<XmlNode, TileDrawing | undefined>();
  private depth = 0;

  constructor(
    private readonly conversion: Conversion,
    private readonly painter: Painter,
    private readonly draw: (node: XmlNode, place: DrawingPlace) => void,
  ) {}

  /** Nothing for a property that is missing or can't be read. */
  read(node: XmlNode, name: string, scope?: ResourceScope): XpsBrush | undefined {
    const value = propertyOf(node, name, scope);
    if (typeof value !== 'object') return value === undefined ? undefined : solidBrush(colorOf(value));
    if (value.name === 'SolidColorBrush') return solidOf(value);
    const matrix = readMatrix(value, 'Transform', scope) ?? IDENTITY;
    if (!hasArea(matrix)) return undefined;
    if (value.name.endsWith('GradientBrush')) return gradientOf(value, matrix);
    const tile = tileOf(value, matrix);
    if (!tile) return undefined;
    const isPicture = value.name === 'ImageBrush';
    const drawn = isPicture ? this.picture(value, tile.viewbox) : this.visual(value, tile.viewbox, scope);
    return drawn && { ...tile, ...drawn };
  }

  private picture(node: XmlNode, viewbox: Box): Pick<TileBrush, 'drawing' | 'viewbox'> | undefined {
    const source = attribute(node, 'ImageSource') ?? '';
    const [, converted] = /^\s*\{ColorConvertedBitmap\s+(\S+)/.exec(source) ?? [];
    const picture = this.conversion.picture(converted ?? source, node.part);
    if (!picture) return undefined;

    const { width, height } = picture.size;
    const whole = [0, 0, width, height] as const;
    const [x, y, shownWidth, shownHeight] = viewbox;
    // Its writer may have taken another size for the picture's own than we have.
    const hasItsShape = !x && !y && Math.abs((shownWidth * height) / (shownHeight * width) - 1) < 0.01;
    const isWhole = !shownWidth || !shownHeight || (!picture.isSizeKnown && hasItsShape);
    const drawing = { ref: picture.ref, matrix: [width, 0, 0, -height, 0, height], extent: boxRect(whole) } as const;
    return { drawing, viewbox: isWhole ? whole : viewbox };
  }

  private visual(node: XmlNode, viewbox: Box, scope?: ResourceScope): Pick<TileBrush, 'drawing'> | undefined {
    const visual = propertyOf(node, 'Visual', scope);
    if (typeof visual !== 'object' || !viewbox[2] || !viewbox[3] || this.depth > MOST_DEPTH) return undefined;
    if (!this.visuals.has(node)) {
      // Noted at once, so that a visual that is drawn with itself comes to an end.
      this.visuals.set(node, undefined);
      this.depth++;
      const extent = boxRect(viewbox);
      const ref = this.painter.form(extent, scope, place => this.draw(visual, place));
      this.depth--;
      this.visuals.set(node, { ref, matrix: IDENTITY, extent });
    }
    const drawing = this.visuals.get(node);
    return drawing && { drawing };
  }
}
