import { clamp } from '../../shared/clamp';
import { formatNumber, operator } from '../content/writeContent';
import { IDENTITY, type Matrix, multiplyMatrices, type Rect } from '../document/geometry';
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
import type { Content } from './content';
import type { Conversion } from './conversion';
import { geometryFromElement } from './geometryFromElement';
import { layGlyphs, type PlacedGlyph } from './glyphRun';
import { numbersOf } from './numberScanner';
import { Painter, type Place, showsAll } from './painter';
import { parsePathData } from './parsePathData';
import { attribute, childrenNamed, type XmlNode } from './parseXml';
import type { XpsGeometry } from './path';
import { remember } from './remember';
import { createScopes, propertyOf, type ResourceScope } from './resourceScope';
import { showGlyphs } from './showGlyphs';
import { numberIn, parseColor, parseMatrix } from './values';
import { clipTo, exactly, writePath } from './writePath';

/** How deep drawings can lie in the brushes of drawings. */
const MOST_DEPTH = 20;

const JOINS: Readonly<Record<string, number>> = { Round: 1, Bevel: 2 };
const CAPS: Readonly<Record<string, number>> = { Round: 1, Square: 2 };

const SLANT = Math.tan((20 * Math.PI) / 180);
/** How much thicker a simulated bold letter is, in ems. */
const BOLD = 0.02;
const [WITH_OUTLINE, INVISIBLE] = ['2 Tr', '3 Tr'];
/** Where the fonts for text that runs downwards have the top of a glyph, in ems above its baseline (ISO 32000-1, 9.7.4.3). */
const DEFAULT_TOP = 0.88;

/** Draws one page. What several elements use is drawn once. */
export class PageRenderer {
  private readonly painter;
  private readonly scopeOf;
  private readonly visuals = new Map<XmlNode, TileDrawing | undefined>();
  private depth = 0;

  constructor(private readonly conversion: Conversion) {
    this.painter = new Painter(conversion);
    this.scopeOf = createScopes(conversion.parts);
  }

  /** The matrix leads to the space of the PDF page, in which `box` is what can be seen. */
  render(page: XmlNode, matrix: Matrix, box: Rect): Content {
    const content = this.conversion.newContent();
    content.add(exactly('cm', ...matrix));
    this.element(page, { content, matrix, box });
    return content;
  }

  private element(node: XmlNode, place: Place) {
    if (node.name === 'Path') this.path(node, place);
    else if (node.name === 'Glyphs') this.glyphs(node, place);
    else if (node.name === 'Canvas' || node.name === 'FixedPage') {
      this.within(node, place, inner => {
        for (const child of node.children) this.element(child, inner);
      });
    } else if (node.name === 'AlternateContent') {
      for (const fallback of childrenNamed(node, 'Fallback')) {
        for (const child of fallback.children) this.element(child, place);
      }
    }
  }

  /** Draws in the element's own space and clip. `draw` is told how opaque it has to draw. */
  private within(node: XmlNode, outer: Place, draw: (place: Place, opacity: number) => void) {
    const scope = this.scopeOf(node, outer.scope);
    const transform = matrixOf(propertyOf(node, 'RenderTransform', scope));
    const matrix = transform ? multiplyMatrices(transform, outer.matrix) : outer.matrix;
    if (!hasArea(matrix)) return;
    const place = { ...outer, matrix, scope };
    const clip = geometryOf(propertyOf(node, 'Clip', scope), scope);
    const mask = this.brushOf(propertyOf(node, 'OpacityMask', scope), scope);
    const opacity = clamp(numberIn(node, 'Opacity') ?? 1, 0, 1);
    const isGroup = mask !== undefined || (node.name === 'Canvas' && opacity < 1);

    const operators = transform ? [exactly('cm', ...transform)] : [];
    if (clip && !clip.path.isEmpty && !showsAll(clip, place))
      operators.push(writePath(clip.path, matrix), clipTo(clip));
    const isAside = isGroup || operators.length > 0;
    if (isAside) place.content.add('q', ...operators);
    if (isGroup) this.painter.group(place, opacity, mask, inner => draw(inner, 1));
    else draw(place, opacity);
    if (isAside) place.content.add('Q');
  }

  private path(node: XmlNode, outer: Place) {
    this.within(node, outer, (place, opacity) => {
      const { scope, matrix } = place;
      const geometry = geometryOf(propertyOf(node, 'Data', scope), scope);
      if (!geometry) return;
      const fill = this.brushOf(propertyOf(node, 'Fill', scope), scope);
      const stroke = this.brushOf(propertyOf(node, 'Stroke', scope), scope);
      if (fill && !geometry.path.isEmpty) this.painter.fill(geometry, fill, place, opacity);
      const outline = geometry.outline ?? geometry.path;
      if (!stroke || outline.isEmpty) return;
      this.painter.paint(stroke, 'stroke', place, opacity, [writePath(outline, matrix), 'S'], penOf(node));
    });
  }

  private glyphs(node: XmlNode, outer: Place) {
    const text = (attribute(node, 'UnicodeString') ?? '').replace(/^\{\}/, '');
    const indices = attribute(node, 'Indices') ?? '';
    const size = numberIn(node, 'FontRenderingEmSize') ?? 12;
    if (!(text || indices) || !(size > 0)) return;
    this.within(node, outer, (place, opacity) => {
      const reference = attribute(node, 'FontUri');
      const font = reference ? this.conversion.font(reference, node.part) : undefined;
      const fill = this.brushOf(propertyOf(node, 'Fill', place.scope), place.scope);
      // What isn't seen can still be found: scanned pages have their text so.
      const brush = fill ?? ({ kind: 'solid', color: [0, 0, 0], alpha: 1 } as const);
      const changes = fill ? [] : [INVISIBLE];
      const [x, y] = [numberIn(node, 'OriginX') ?? 0, numberIn(node, 'OriginY') ?? 0];
      if (!font) {
        const form = place.content.nameOf('XObject', this.conversion.substitutes.form(text, size));
        this.painter.paint(
          brush,
          'fill',
          place,
          opacity,
          [`${form} Do`],
          [...changes, operator('cm', 1, 0, 0, -1, x, y)],
        );
        return;
      }
      const simulations = attribute(node, 'StyleSimulations') ?? '';
      const isBold = fill !== undefined && simulations.includes('Bold');
      if (isBold) changes.push(WITH_OUTLINE, operator('w', BOLD * size));
      const isSideways = attribute(node, 'IsSideways') === 'true';
      const name = place.content.nameOf('Font', isSideways ? font.vertical : font.ref);
      const rightToLeft = (numberIn(node, 'BidiLevel') ?? 0) % 2 === 1;
      // Such a glyph takes an em in any font.
      const sizes = isSideways
        ? { glyphOf: (codePoint: number) => font.glyphOf(codePoint), advanceOf: () => 1000 }
        : font;
      const laid = layGlyphs({ text, indices, rightToLeft }, sizes);
      const codeOf = (placed: PlacedGlyph) => font.codeOf(placed.glyph, text ? placed.text : font.textOf(placed.glyph));
      const runFont = { codeOf, advanceOf: (glyph: number) => sizes.advanceOf(glyph) };
      const operators = showGlyphs(laid, runFont, {
        x: isSideways ? x + (font.ascent - DEFAULT_TOP) * size : x,
        y,
        size,
        slant: simulations.includes('Italic') ? SLANT : 0,
        isSideways,
      });
      const shown = ['BT', `${name} ${formatNumber(size)} Tf`, ...operators, 'ET'];
      this.painter.paint(brush, isBold ? 'both' : 'fill', place, opacity, shown, changes);
    });
  }

  private brushOf(value: string | XmlNode | undefined, scope?: ResourceScope): XpsBrush | undefined {
    if (value === undefined) return undefined;
    if (typeof value === 'string') return solidBrush(colorOf(value));
    if (value.name === 'SolidColorBrush') return solidOf(value);
    const matrix = matrixOf(propertyOf(value, 'Transform', scope)) ?? IDENTITY;
    if (!hasArea(matrix)) return undefined;
    if (value.name.endsWith('GradientBrush')) return gradientOf(value, matrix);
    const tile = tileOf(value, matrix);
    const drawn =
      tile &&
      (value.name === 'ImageBrush' ? this.picture(value, tile.viewbox) : this.visual(value, tile.viewbox, scope));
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
    const hasItsShape = !x && !y && Math.abs((shownWidth * height) / (shownHeight * width) - 1) < 0.01;
    const isWhole = !shownWidth || !shownHeight || (!picture.isSizeKnown && hasItsShape);
    const drawing = { ref: picture.ref, matrix: [width, 0, 0, -height, 0, height], extent: boxRect(whole) } as const;
    return { drawing, viewbox: isWhole ? whole : viewbox };
  }

  private visual(node: XmlNode, viewbox: Box, scope?: ResourceScope): Pick<TileBrush, 'drawing'> | undefined {
    const visual = propertyOf(node, 'Visual', scope);
    if (typeof visual !== 'object' || !viewbox[2] || !viewbox[3] || this.depth > MOST_DEPTH) return undefined;
    if (!this.visuals.has(node)) {
      // So that one that is drawn with itself comes to an end.
      this.visuals.set(node, undefined);
      this.depth++;
      const extent = boxRect(viewbox);
      const ref = this.painter.form(extent, scope, place => this.element(visual, place));
      this.depth--;
      this.visuals.set(node, { ref, matrix: IDENTITY, extent });
    }
    const drawing = this.visuals.get(node);
    return drawing && { drawing };
  }
}

const hasArea = ([a, b, c, d]: Matrix) => Math.abs(a * d - b * c) > 1e-12;

function matrixOf(value: string | XmlNode | undefined) {
  const text = typeof value === 'object' ? attribute(value, 'Matrix') : value;
  return text === undefined ? undefined : parseMatrix(text);
}

/** Office cuts out each piece of text with the same rectangle, and writes it in the same colour. */
const pathDataOf = remember(parsePathData);
const colorOf = remember(parseColor);
const elementGeometryOf = remember(geometryFromElement);

function geometryOf(value: string | XmlNode | undefined, scope?: ResourceScope): XpsGeometry | undefined {
  if (typeof value !== 'object') return value === undefined ? undefined : pathDataOf(value);
  const geometry = elementGeometryOf(value);
  const matrix = matrixOf(propertyOf(value, 'Transform', scope));
  if (!geometry || !matrix) return geometry;
  return { ...geometry, path: geometry.path.under(matrix), outline: geometry.outline?.under(matrix) };
}

/** PDF has one kind of end for a line and its dashes. */
function penOf(node: XmlNode): string[] {
  const width = numberIn(node, 'StrokeThickness') ?? 1;
  const dashes = numbersOf(attribute(node, 'StrokeDashArray')).map(length => formatNumber(length * width));
  const isDashed = dashes.some(length => Number(length) > 0) && dashes.every(length => Number(length) >= 0);
  const join = JOINS[attribute(node, 'StrokeLineJoin') ?? ''] ?? 0;
  const cap = CAPS[attribute(node, isDashed ? 'StrokeDashCap' : 'StrokeStartLineCap') ?? ''] ?? 0;
  const miter = numberIn(node, 'StrokeMiterLimit') ?? 10;
  return [
    operator('w', width),
    ...(join ? [operator('j', join)] : []),
    ...(cap ? [operator('J', cap)] : []),
    ...(miter !== 10 ? [operator('M', Math.max(1, miter))] : []),
    ...(isDashed ? [`[${dashes.join(' ')}] ${formatNumber((numberIn(node, 'StrokeDashOffset') ?? 0) * width)} d`] : []),
  ];
}
