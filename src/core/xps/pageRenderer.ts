import { clamp } from '../../shared/clamp';
import { boundsUnder, type Matrix, multiplyMatrices, type Rect } from '../geometry/geometry';
import { BrushReader } from './brushReader';
import type { Content } from './content';
import type { Conversion } from './conversion';
import { drawGlyphs } from './drawGlyphs';
import type { XpsLink } from './links';
import { type DrawingPlace, Painter, showsAll } from './painter';
import { penOf } from './penOf';
import { hasArea, readGeometry, readMatrix } from './readGeometry';
import { createScopes } from './resourceScope';
import { numberIn } from './values';
import { clipTo, exactly, writePath } from './writePath';
import { attribute, childrenNamed, type XmlNode } from './xpsElement';

/** Draws one page. */
export class PageRenderer {
  readonly content: Content;
  readonly links: Omit<XpsLink, 'page'>[] = [];
  private readonly painter;
  private readonly brushes;
  private readonly scopeOf;

  constructor(private readonly conversion: Conversion) {
    this.content = conversion.newContent();
    this.painter = new Painter(conversion);
    this.brushes = new BrushReader(conversion, this.painter, (node, place) => this.element(node, place));
    this.scopeOf = createScopes(conversion.parts);
  }

  /** The matrix leads to the space of the PDF page, in which `box` is what can be seen. */
  render(page: XmlNode, matrix: Matrix, box: Rect) {
    this.content.add(exactly('cm', ...matrix));
    this.element(page, { content: this.content, matrix, box });
  }

  private element(node: XmlNode, place: DrawingPlace) {
    if (node.name === 'Path') this.path(node, place);
    else if (node.name === 'Glyphs') this.glyphs(node, place);
    else if (node.name === 'Canvas' || node.name === 'FixedPage') this.canvas(node, place);
    else if (node.name === 'AlternateContent') {
      // The other choices are for programs that know more than the standard.
      for (const { children } of childrenNamed(node, 'Fallback')) {
        for (const child of children) this.element(child, place);
      }
    }
  }

  private canvas(node: XmlNode, outer: DrawingPlace) {
    this.within(node, outer, place => {
      for (const child of node.children) this.element(child, place);
    });
  }

  private path(node: XmlNode, outer: DrawingPlace) {
    this.within(node, outer, (place, opacity) => {
      const { scope, matrix } = place;
      const geometry = readGeometry(node, 'Data', scope);
      if (!geometry) return;
      const { path, outline = path } = geometry;
      const fill = this.brushes.read(node, 'Fill', scope);
      const stroke = this.brushes.read(node, 'Stroke', scope);
      if (fill && !path.isEmpty) this.painter.fill(geometry, fill, place, opacity);
      if (stroke && !outline.isEmpty) {
        this.painter.paint(stroke, 'stroke', place, opacity, [writePath(outline, matrix), 'S'], penOf(node));
      }
      if (place.link && !path.isEmpty) this.link(place, path.bounds());
    });
  }

  private glyphs(node: XmlNode, outer: DrawingPlace) {
    this.within(node, outer, (place, opacity) => {
      const fill = this.brushes.read(node, 'Fill', place.scope);
      const area = drawGlyphs(this.conversion, this.painter, node, fill, place, opacity);
      if (area) this.link(place, area);
    });
  }

  /** Draws in the element's own space and clip. `draw` is told how opaque it has to draw. */
  private within(node: XmlNode, outer: DrawingPlace, draw: (place: DrawingPlace, opacity: number) => void) {
    const scope = this.scopeOf(node, outer.scope);
    const transform = readMatrix(node, 'RenderTransform', scope);
    const matrix = transform ? multiplyMatrices(transform, outer.matrix) : outer.matrix;
    if (!hasArea(matrix)) return;
    const place = { ...outer, matrix, scope, link: attribute(node, 'FixedPage.NavigateUri') ?? outer.link };
    const clip = readGeometry(node, 'Clip', scope);
    const mask = this.brushes.read(node, 'OpacityMask', scope);
    const opacity = clamp(numberIn(node, 'Opacity') ?? 1, 0, 1);
    const isGroup = mask !== undefined || (node.name === 'Canvas' && opacity < 1);

    const operators = transform ? [exactly('cm', ...transform)] : [];
    const isCut = clip && !clip.path.isEmpty && !showsAll(clip, place);
    if (isCut) operators.push(writePath(clip.path, matrix), clipTo(clip));
    const isAside = isGroup || operators.length > 0;
    if (isAside) place.content.add('q', ...operators);
    if (isGroup) this.painter.group(place, opacity, mask, inner => draw(inner, 1));
    else draw(place, opacity);
    if (isAside) place.content.add('Q');
  }

  /** What is drawn in a form of its own has no place on the page to click. */
  private link({ link, matrix, content }: DrawingPlace, area: Rect) {
    if (link && content === this.content) this.links.push({ target: link, rect: boundsUnder(matrix, area) });
  }
}
