import { formatNumber, operator } from '../content/writeContent';
import type { Rect } from '../geometry/geometry';
import type { XpsBrush } from './brushes';
import type { Conversion } from './conversion';
import { layGlyphs, type PlacedGlyph } from './glyphRun';
import type { DrawingPlace, Painter } from './painter';
import { showGlyphs } from './showGlyphs';
import { numberIn } from './values';
import { attribute, type XmlNode } from './xpsElement';
import type { XpsFont } from './xpsFont';

const SLANT = Math.tan((20 * Math.PI) / 180);
/** How much thicker a simulated bold letter is, in ems. */
const BOLD = 0.02;
const [WITH_OUTLINE, INVISIBLE] = ['2 Tr', '3 Tr'];
/** Where fonts for text that runs downwards have the top of a glyph, in ems above its baseline (ISO 32000-1, 9.7.4.3). */
const DEFAULT_TOP = 0.88;
/** How far letters reach below their line, in ems. */
const DESCENT = 0.25;
const BLACK: XpsBrush = { kind: 'solid', color: [0, 0, 0], alpha: 1 };

/** A run of text, and where it begins. */
interface Run {
  node: XmlNode;
  text: string;
  indices: string;
  size: number;
  x: number;
  y: number;
}

/** Draws a run of text, and says where it lies. */
export function drawGlyphs(
  conversion: Conversion,
  painter: Painter,
  node: XmlNode,
  fill: XpsBrush | undefined,
  place: DrawingPlace,
  opacity: number,
): Rect | undefined {
  const run = {
    node,
    text: (attribute(node, 'UnicodeString') ?? '').replace(/^\{\}/, ''),
    indices: attribute(node, 'Indices') ?? '',
    size: numberIn(node, 'FontRenderingEmSize') ?? 12,
    x: numberIn(node, 'OriginX') ?? 0,
    y: numberIn(node, 'OriginY') ?? 0,
  };
  const { text, size, x, y } = run;
  if (!(text || run.indices) || !(size > 0)) return undefined;

  const reference = attribute(node, 'FontUri');
  const font = reference ? conversion.font(reference, node.part) : undefined;
  // What isn't seen can still be found: scanned pages have their text so.
  const isSeen = fill && !(fill.kind === 'solid' && fill.alpha === 0);
  const brush = isSeen ? fill : BLACK;
  const changes = isSeen ? [] : [INVISIBLE];
  if (!font) {
    const form = place.content.nameOf('XObject', conversion.substitutes.form(text, size));
    changes.push(operator('cm', 1, 0, 0, -1, x, y));
    painter.paint(brush, 'fill', place, opacity, [`${form} Do`], changes);
    return undefined;
  }
  const isBold = isSeen && attribute(node, 'StyleSimulations')?.includes('Bold');
  if (isBold) changes.push(WITH_OUTLINE, operator('w', BOLD * size));
  const { operators, start, end } = showRun(run, font, place);
  painter.paint(brush, isBold ? 'both' : 'fill', place, opacity, ['BT', ...operators, 'ET'], changes);
  return [x + (start * size) / 1000, y - font.ascent * size, x + (end * size) / 1000, y + DESCENT * size];
}

/** Also says from where to where it reaches, in thousandths of an em. */
function showRun({ node, text, indices, size, x, y }: Run, font: XpsFont, { content }: DrawingPlace) {
  const isSideways = attribute(node, 'IsSideways') === 'true';
  const rightToLeft = (numberIn(node, 'BidiLevel') ?? 0) % 2 === 1;
  const sizes = {
    glyphOf: (codePoint: number) => font.glyphOf(codePoint),
    // On its back, a glyph takes an em in any font.
    advanceOf: (glyph: number) => (isSideways ? 1000 : font.advanceOf(glyph)),
    codeOf: (placed: PlacedGlyph) => font.codeOf(placed.glyph, text ? placed.text : font.textOf(placed.glyph)),
  };
  const glyphs = layGlyphs({ text, indices, rightToLeft }, sizes);
  const shown = showGlyphs(glyphs, sizes, {
    x: isSideways ? x + (font.ascent - DEFAULT_TOP) * size : x,
    y,
    size,
    slant: attribute(node, 'StyleSimulations')?.includes('Italic') ? SLANT : 0,
    isSideways,
  });
  const name = content.nameOf('Font', isSideways ? font.vertical : font.ref);
  const last = glyphs.at(-1);
  return {
    operators: [`${name} ${formatNumber(size)} Tf`, ...shown],
    start: glyphs[0]?.x ?? 0,
    end: last ? last.x + sizes.advanceOf(last.glyph) : 0,
  };
}
