import { type ContentOp, isName, isNumber } from '../../content/operands';
import { isLayerStream } from '../../content/pageContent';
import { CONSTRUCTING, PAINTING, PathBounds } from '../../content/paths';
import { changedSpace, drawnBox, innerSpace } from '../../content/spaces';
import { clampInto, isWithin, touches } from '../../geometry/boxes';
import { boundsUnder, inflate, invertMatrix, type Matrix, type Rect, unionOf } from '../../geometry/geometry';
import { asDict, asStream, dictAt, flagAt, nameAt, numberAt, objectAt, streamAt } from '../../pdf/objects';
import type { PDFDict, PDFObject, PDFStream } from '../../pdf/pdflib';
import { showsText } from '../../text/glyphs/holdsText';
import { formId } from '../../text/glyphs/operations';
import type { ContentText, PageText } from '../../text/pageText';
import { type Replacements, replaceOperation } from '../../text/rewriting/rewriteContent';
import { beyondEdges } from '../redactedAreas';
import { inlineImage } from './inlineImage';
import { CLIP_ALL, paintOutside } from './paintOutside';
import { isPlainContent, isPlainPattern, isPlainShading } from './plainPaint';
import { tileMatrix } from './tileMatrix';

/** What `q` saves, as far as it matters here. */
interface State {
  ctm: Matrix;
  lineWidth: number;
  /** Around all that is seen of what is drawn. */
  clip?: Rect | undefined;
  fill?: Paint | undefined;
  stroke?: Paint | undefined;
  mask?: Paint | undefined;
}

/** A pattern or a soft mask that is a picture. */
export interface Paint extends Place {
  /** Something that stays is painted with it. */
  isUsed: boolean;
  /** What draws the picture; a shading may be one without. */
  drawn?: PDFStream | undefined;
  resources: PDFDict | undefined;
  base: Matrix;
  /** Where the picture stands on the page, if it lies under a zone. */
  ctm?: Matrix;
}

/** What loses a part when it reaches out of the zones. The rest stays whole then. */
export type Cuts = 'all' | 'images' | 'nothing';

/** An operation. */
export interface Place {
  content: ContentText;
  op: number;
}

/** An image that reaches out of a zone: it is to be drawn with black shapes. */
export interface ImageUnderZone extends Place {
  image: PDFStream;
  ctm: Matrix;
  zones: readonly Rect[];
}

interface Content {
  text: ContentText;
  resources: PDFDict | undefined;
  /** In which it begins, and on which its patterns stand. */
  base: Matrix;
  state: State;
}

const UNIT: Rect = [0, 0, 1, 1];
const EVERYWHERE: Rect = [-Infinity, -Infinity, Infinity, Infinity];
const FILLING = new Set(['g', 'rg', 'k', 'cs', 'sc', 'scn']);
const STROKING = new Set(['G', 'RG', 'K', 'CS', 'SC', 'SCN']);

/** Goes through all that a page draws, and notes what lies under the zones as gone, or as drawn without that. */
export class DrawingRemoval {
  /** These are left to the caller. */
  readonly images: ImageUnderZone[] = [];
  private readonly paints: Paint[] = [];
  private readonly around: Rect;

  constructor(
    private readonly streams: PageText['streams'],
    private readonly zones: readonly Rect[],
    private readonly replacements: Replacements,
    private readonly cuts: Cuts = 'all',
  ) {
    this.around = zones.reduce(unionOf);
  }

  /** The patterns and masks that lie under a zone themselves, or that nothing is painted with any more. */
  get changedPaints(): readonly Paint[] {
    return this.paints.filter(({ isUsed, ctm }) => !isUsed || ctm);
  }

  /** Throws for what can't be taken apart. */
  walk(content: Content) {
    const { ops } = content.text;
    const saved: State[] = [];
    let pathStart = -1;
    let path = new PathBounds();
    for (let index = 0; index < ops.length; index++) {
      const operation = ops[index] as ContentOp;
      const { op } = operation;
      if (CONSTRUCTING.has(op)) {
        if (pathStart < 0) [pathStart, path] = [index, new PathBounds()];
        path.add(operation, content.state.ctm);
      } else if (PAINTING.has(op)) {
        if (pathStart >= 0) this.paintPath(content, pathStart, index, path.rect);
        pathStart = -1;
      } else if (op === 'q') saved.push({ ...content.state });
      else if (op === 'Q') content.state = saved.pop() ?? content.state;
      else this.carryOut(content, operation, index);
    }
  }

  private carryOut(content: Content, operation: ContentOp, index: number) {
    const { state, resources, text } = content;
    const { op, args } = operation;
    const last = args.at(-1);
    const named = (kind: string) => (isName(last) ? objectAt(dictAt(resources, kind), last.v) : undefined);
    if (showsText(operation)) {
      // Its letters under the zones are gone already.
      if (state.fill) state.fill.isUsed = true;
      if (state.stroke) state.stroke.isUsed = true;
      this.mask(state);
    } else if (op === 'cm') {
      state.ctm = changedSpace(operation, state.ctm);
    } else if (op === 'w') {
      if (isNumber(last)) state.lineWidth = last;
    } else if (FILLING.has(op)) state.fill = this.paintOf(content, index, named('Pattern'));
    else if (STROKING.has(op)) state.stroke = this.paintOf(content, index, named('Pattern'));
    else if (op === 'gs') this.setParameters(content, index, named('ExtGState'));
    else if (op === 'sh') this.shade(content, index, named('Shading'));
    else if (op === 'BI') {
      this.drawImage(content, index, () => resources && inlineImage(text.data, operation, resources));
    } else if (op === 'Do' && isName(last)) {
      const drawn = streamAt(dictAt(resources, 'XObject'), last.v);
      const kind = nameAt(drawn?.dict, 'Subtype');
      if (drawn && kind === 'Image') this.drawImage(content, index, () => drawn);
      if (drawn && kind === 'Form' && !isLayerStream(drawn)) this.drawForm(content, index, last.v, drawn);
    }
  }

  private replace({ text }: Content, op: number, by: string) {
    replaceOperation(this.replacements, text, op, by);
  }

  private zonesOver = (box: Rect) => (touches(box, this.around) ? this.zones.filter(zone => touches(box, zone)) : []);

  /** No part of it is seen outside a zone. */
  private isCovered = (box: Rect, { clip }: State) =>
    this.zones.some(zone => isWithin(clip ? clampInto(box, clip) : box, zone));

  private paintPath(content: Content, start: number, end: number, bounds: Rect) {
    const { state, text } = content;
    const ops = text.ops.slice(start, end + 1);
    const { fill, strokes } = PAINTING.get((ops.at(-1) as ContentOp).op) ?? {};
    const isClip = ops.some(({ op }) => op === 'W' || op === 'W*');
    const [a, b, c, d] = state.ctm;
    const lineWidth = strokes ? state.lineWidth * Math.max(Math.hypot(a, b), Math.hypot(c, d)) : 0;
    const box = inflate(bounds, lineWidth / 2);

    const zones = this.zonesOver(box);
    const isGone = zones.length > 0 && this.isCovered(box, state);
    let by: string | undefined;
    if (isGone) by = isClip ? CLIP_ALL : '';
    else if (zones.length && this.cuts === 'all')
      by = paintOutside(ops, { data: text.data, ctm: state.ctm, zones, lineWidth });
    if (by !== undefined) {
      for (const [index, { op }] of ops.entries()) if (CONSTRUCTING.has(op)) this.replace(content, start + index, '');
      this.replace(content, end, by);
    }

    if (!isGone && fill) this.use(state.fill, box, state);
    if (!isGone && strokes) this.use(state.stroke, box, state);
    if (!isGone && (fill || strokes)) this.mask(state);
    if (isClip) state.clip = state.clip ? clampInto(bounds, state.clip) : bounds;
  }

  private drawImage(content: Content, op: number, read: () => PDFStream | undefined) {
    const { state, text } = content;
    const box = boundsUnder(state.ctm, UNIT);
    const zones = this.zonesOver(box);
    if (zones.length && this.isCovered(box, state)) return this.replace(content, op, '');
    const isCut = zones.length > 0 && this.cuts !== 'nothing';
    if (isCut || state.fill) {
      const image = read();
      if (!image) throw new Error('an image that can’t be read');
      // What a frame crops away of it can't be marked either.
      const areas = state.clip ? beyondEdges(zones, state.clip) : zones;
      const near = isCut ? areas.filter(area => meets(state.ctm, area)) : [];
      if (near.length) this.images.push({ content: text, op, image, ctm: state.ctm, zones: near });
      if (flagAt(image.dict, 'ImageMask')) this.use(state.fill, box, state);
    }
    this.mask(state);
  }

  private drawForm(content: Content, op: number, name: string, form: PDFStream) {
    const { state, text } = content;
    const ctm = innerSpace(form.dict, state.ctm);
    const box = drawnBox(form.dict, ctm);
    const isNear = !box || this.zonesOver(box).length > 0;
    const id = formId(text, name, op);
    const inner = this.streams.get(id);
    if (box && isNear && this.isCovered(box, state)) {
      // What was noted for it would bring it back.
      for (const key of [...this.replacements.keys()]) {
        if (key === id || key.startsWith(`${id}/`)) this.replacements.delete(key);
      }
      this.replace(content, op, '');
    } else if (inner) {
      // It may be a group that is masked as a whole.
      this.mask(state);
      const clip = box && state.clip ? clampInto(box, state.clip) : (box ?? state.clip);
      this.walk({ text: inner, resources: inner.resources, base: ctm, state: { ...state, ctm, clip } });
    } else if (isNear && this.cuts !== 'nothing') throw new Error('a form that can’t be read');
  }

  private shade(content: Content, op: number, shading: PDFObject | undefined) {
    const { state } = content;
    const box = state.clip ?? EVERYWHERE;
    const isNear = this.zonesOver(box).length > 0;
    if (isNear && this.isCovered(box, state)) return this.replace(content, op, '');
    if (isNear && this.cuts === 'all' && !isPlainShading(shading)) throw new Error('a shading that may be a picture');
    this.mask(state);
  }

  private setParameters(content: Content, op: number, parameters: PDFObject | undefined) {
    const { state, resources } = content;
    const dict = asDict(parameters);
    state.lineWidth = numberAt(dict, 'LW') ?? state.lineWidth;
    if (!objectAt(dict, 'SMask')) return;
    const group = streamAt(dictAt(dict, 'SMask'), 'G');
    const ctm = innerSpace(group?.dict, state.ctm);
    const isNear = group && this.zonesOver(drawnBox(group.dict, ctm) ?? EVERYWHERE).length > 0;
    state.mask = isNear && !isPlainContent(group, resources) ? this.note(content, op, group) : undefined;
    if (state.mask && this.cuts === 'all') state.mask.ctm = ctm;
  }

  private paintOf = (content: Content, op: number, pattern: PDFObject | undefined) =>
    pattern && !isPlainPattern(pattern) ? this.note(content, op, asStream(pattern)) : undefined;

  private note({ text, resources, base }: Content, op: number, drawn: PDFStream | undefined): Paint {
    const paint = { content: text, op, isUsed: false, drawn, resources, base };
    this.paints.push(paint);
    return paint;
  }

  /** What is painted in this box stays. */
  private use(paint: Paint | undefined, box: Rect, { clip }: State) {
    if (!paint) return;
    paint.isUsed = true;
    if (this.cuts !== 'all') return;
    const ctm = paint.drawn && tileMatrix(paint.drawn, paint.base, clip ? clampInto(box, clip) : box);
    const reach = (paint.drawn && ctm && drawnBox(paint.drawn.dict, ctm)) ?? box;
    if (this.zonesOver(reach).length === 0) return;
    if (!ctm || (paint.ctm && String(paint.ctm) !== String(ctm)))
      throw new Error('a pattern that is a shading, or repeats a picture');
    paint.ctm = ctm;
  }

  private mask({ mask }: State) {
    if (mask) mask.isUsed = true;
  }
}

/** An image at an angle may lie beside a zone that its bounds touch. */
function meets(ctm: Matrix, zone: Rect): boolean {
  const seen = boundsUnder(invertMatrix(ctm), zone);
  return seen.every(Number.isFinite) && touches(seen, UNIT);
}
