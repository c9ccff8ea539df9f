import { type ContentOp, isName } from '../../content/operands';
import { isLayerStream } from '../../content/pageContent';
import { type EndedPath, lineWidthOf, type Paint, PaintWalk, paintInForm } from '../../content/paints';
import { pointsOf } from '../../content/pathPoints';
import { CONSTRUCTING, PAINTING } from '../../content/paths';
import { partsOf } from '../../content/plainShapes';
import { drawnBox, innerSpace, unitBox } from '../../content/spaces';
import { clampInto, isWithin, touches } from '../../geometry/boxes';
import { boundsOf, boundsUnder, inflate, invertMatrix, type Matrix, type Rect, unionOf } from '../../geometry/geometry';
import { asDict, asStream, dictAt, dictOf, flagAt, nameAt, objectAt, streamAt } from '../../pdf/objects';
import type { PDFDict, PDFObject, PDFStream } from '../../pdf/pdflib';
import { showsText } from '../../text/glyphs/holdsText';
import { boundsOfInk, inkOfGlyph } from '../../text/glyphs/inkOfGlyph';
import { formId } from '../../text/glyphs/operations';
import type { ContentText, PageText } from '../../text/pageText';
import { type Replacements, replaceOperation } from '../../text/rewriting/rewriteContent';
import { beyondEdges } from '../redactedAreas';
import { inlineImage } from './inlineImage';
import { CLIP_ALL, paintOutside } from './paintOutside';
import { isPlainContent, isPlainPattern, isPlainShading } from './plainPaint';
import { shadingBox } from './shadingBox';
import { tileMatrix } from './tileMatrix';

/** A pattern or a soft mask that is a picture. */
export interface PaintedPicture extends Place {
  /** Something that stays is painted with it. */
  isUsed: boolean;
  /** What draws the picture; a shading may be one without. */
  drawn?: PDFStream | undefined;
  /** Around all that a shading could paint, if that is known. */
  shaded?: Rect | undefined;
  resources: PDFDict | undefined;
  base: Matrix;
  /** Where the picture stands on the page, if it lies under a zone. */
  ctm?: Matrix;
}

/** Which drawings that reach out of the zones lose what lies under these; all others stay whole. */
export type Cuts = 'all' | 'images' | 'nothing';

/** Where an operation stands. */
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

/** The patterns and the mask with which a content paints, if they are pictures. */
interface Pictures {
  fill?: PaintedPicture | undefined;
  stroke?: PaintedPicture | undefined;
  mask?: PaintedPicture | undefined;
}

interface Content {
  text: ContentText;
  resources: PDFDict | undefined;
  /** How the content paints at first: its patterns stand in that space. */
  around: Paint;
  pictures: Pictures;
}

/** How a content paints where an operation stands. */
interface State extends Content {
  paint: Paint;
}

const UNIT: Rect = [0, 0, 1, 1];
const EVERYWHERE: Rect = [-Infinity, -Infinity, Infinity, Infinity];

/** Goes through all that a page draws, and notes what lies under the zones as gone, or as drawn without that. */
export class DrawingRemoval {
  /** Images that reach out of a zone: to blacken them is left to the caller. */
  readonly images: ImageUnderZone[] = [];
  private readonly pictures: PaintedPicture[] = [];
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
  get changedPictures(): readonly PaintedPicture[] {
    return this.pictures.filter(({ isUsed, ctm }) => !isUsed || ctm);
  }

  /** Throws for what can't be taken apart. */
  walk(content: Content) {
    const { ops } = content.text;
    const walk = new PaintWalk(ops, content.resources, content.around);
    const saved: Pictures[] = [];
    let pictures = { ...content.pictures };
    for (let index = 0; index < ops.length; index++) {
      const { op } = ops[index] as ContentOp;
      const before = walk.paint;
      const path = walk.take(index);
      if (CONSTRUCTING.has(op)) continue;
      const state = { ...content, pictures, paint: walk.paint };
      if (path) this.paintPath({ ...state, paint: path.paint }, path, index);
      else if (op === 'q') saved.push({ ...pictures });
      else if (op === 'Q') pictures = saved.pop() ?? pictures;
      else this.carryOut(state, before, index);
    }
  }

  private carryOut(state: State, before: Paint, index: number) {
    const { paint, pictures, resources, text } = state;
    const operation = text.ops[index] as ContentOp;
    const { op, args } = operation;
    const last = args.at(-1);
    const named = (kind: string) => (isName(last) ? objectAt(dictAt(resources, kind), last.v) : undefined);
    if (paint.fill !== before.fill) pictures.fill = this.patternOf(state, index, named('Pattern'));
    else if (paint.stroke !== before.stroke) pictures.stroke = this.patternOf(state, index, named('Pattern'));
    else if (showsText(operation)) {
      this.paintLetters(state, index);
    } else if (op === 'gs') this.setMask(state, index, named('ExtGState'));
    else if (op === 'sh') this.shade(state, index, named('Shading'));
    else if (op === 'BI') {
      this.drawImage(state, index, () => resources && inlineImage(text.data, operation, resources));
    } else if (op === 'Do' && isName(last)) {
      const drawn = streamAt(dictAt(resources, 'XObject'), last.v);
      const kind = nameAt(drawn?.dict, 'Subtype');
      if (drawn && kind === 'Image') this.drawImage(state, index, () => drawn);
      if (drawn && kind === 'Form' && !isLayerStream(drawn)) this.drawForm(state, index, last.v, drawn);
      // No reader shows what is neither, such as PostScript for printers: nothing tells where it would lie.
      if (drawn && kind !== 'Image' && kind !== 'Form' && this.cuts === 'all') this.replace(state, index, '');
    }
  }

  private replace({ text }: Content, op: number, by: string) {
    replaceOperation(this.replacements, text, op, by);
  }

  private zonesOver = (box: Rect) => (touches(box, this.around) ? this.zones.filter(zone => touches(box, zone)) : []);

  /** Whether no part of what lies in a box is seen outside a zone. */
  private isCovered = (box: Rect, { clip }: Paint) =>
    this.zones.some(zone => isWithin(clip ? clampInto(box, clip) : box, zone));

  private paintPath(state: State, { from, box: bounds, clips }: EndedPath, end: number) {
    const { text, paint, pictures } = state;
    const ops = text.ops.slice(from, end + 1);
    const { fill, strokes } = PAINTING.get((ops.at(-1) as ContentOp).op) ?? {};
    const lineWidth = strokes ? lineWidthOf(paint) : 0;
    const box = inflate(bounds, lineWidth / 2);

    const zones = this.zonesOver(box);
    const isGone = zones.length > 0 && this.isCovered(box, paint);
    let by: string | undefined;
    if (isGone) by = clips ? CLIP_ALL : '';
    else if (zones.length && this.cuts === 'all')
      by = paintOutside(ops, { data: text.data, ctm: paint.space, zones, lineWidth });
    if (by !== undefined) {
      for (const [index, { op }] of ops.entries()) if (CONSTRUCTING.has(op)) this.replace(state, from + index, '');
      this.replace(state, end, by);
    } else if (zones.length && !clips && this.cuts !== 'all') this.dropParts(state, from, end, lineWidth);

    if (!isGone && fill) this.use(pictures.fill, box, paint);
    if (!isGone && strokes) this.use(pictures.stroke, box, paint);
    if (!isGone && (fill || strokes)) this.mask(state);
  }

  /** One path may draw all black bars of a page, or all rules: each of its parts that lies under a zone goes by itself. */
  private dropParts(state: State, from: number, end: number, lineWidth: number) {
    const { text, paint } = state;
    let op = from;
    const parts = partsOf(text.ops.slice(from, end)).map(operations => {
      const box = boundsOf(operations.flatMap(operation => pointsOf(operation, paint.space)));
      const part = { from: op, end: op + operations.length, box: inflate(box, lineWidth / 2) };
      op = part.end;
      return { ...part, isGone: this.isCovered(part.box, paint) };
    });
    // A part can be a hole in another one.
    const reachingIn = parts.filter(({ isGone, box }) => !isGone && this.zonesOver(box).length);
    for (const part of parts) {
      if (!part.isGone || reachingIn.some(({ box }) => touches(box, part.box))) continue;
      for (let at = part.from; at < part.end; at++) this.replace(state, at, '');
    }
  }

  /** Letters under the zones are gone already. The others may be filled with a picture that lies there too. */
  private paintLetters(state: State, op: number) {
    const { text, paint, pictures } = state;
    const { fill, stroke } = pictures;
    if (fill || stroke) {
      const { items = [], style } = text.opText.get(op) ?? {};
      const boxes = items.flatMap(item =>
        typeof item === 'number' || !style ? [] : [boundsOfInk(inkOfGlyph(item.glyph, style))],
      );
      const box = boxes.length ? boxes.reduce(unionOf) : EVERYWHERE;
      this.use(fill, box, paint);
      this.use(stroke, box, paint);
    }
    this.mask(state);
  }

  private drawImage(state: State, op: number, read: () => PDFStream | undefined) {
    const { text, paint, pictures } = state;
    const { space, clip } = paint;
    // What a clip hides of an image can still be taken out of the file.
    const box = unitBox(space);
    const zones = this.zonesOver(box);
    const isCut = zones.length > 0 && this.cuts !== 'nothing';
    if ((zones.length && this.isCovered(box, paint)) || (isCut && isFlat(space))) return this.replace(state, op, '');
    if (isCut || pictures.fill) {
      const image = read();
      if (!image) throw new Error('an image that can’t be read');
      // What a frame crops away of an image can't be marked either.
      const areas = clip ? beyondEdges(zones, clip) : zones;
      const near = isCut ? areas.filter(area => meets(space, area)) : [];
      if (near.length) this.images.push({ content: text, op, image, ctm: space, zones: near });
      if (flagAt(image.dict, 'ImageMask')) this.use(pictures.fill, box, paint);
    }
    this.mask(state);
  }

  private drawForm(state: State, op: number, name: string, form: PDFStream) {
    const { text, paint, pictures } = state;
    const around = paintInForm(form.dict, paint);
    const box = drawnBox(form.dict, around.space);
    const isNear = !box || this.zonesOver(box).length > 0;
    const id = formId(text, name, op);
    const inner = this.streams.get(id);
    if (box && isNear && this.isCovered(box, paint)) {
      // What was noted for the form's own operations would bring it back.
      for (const key of [...this.replacements.keys()]) {
        if (key === id || key.startsWith(`${id}/`)) this.replacements.delete(key);
      }
      this.replace(state, op, '');
    } else if (inner) {
      // The form may be a group that is masked as a whole.
      this.mask(state);
      this.walk({ text: inner, resources: inner.resources, around, pictures });
    } else if (isNear && this.cuts !== 'nothing') throw new Error('a form that can’t be read');
  }

  private shade(state: State, op: number, shading: PDFObject | undefined) {
    const { clip, space } = state.paint;
    const mayTell = this.cuts === 'all' && !isPlainShading(shading);
    // What a clip hides of a picture stays in the file too.
    const box = (mayTell && shadingBox(shading, space)) || clip || EVERYWHERE;
    const isNear = this.zonesOver(box).length > 0;
    if (isNear && this.isCovered(box, state.paint)) return this.replace(state, op, '');
    if (isNear && mayTell) throw new Error('a shading that may be a picture');
    this.mask(state);
  }

  private setMask(state: State, op: number, parameters: PDFObject | undefined) {
    const { paint, pictures, resources } = state;
    const dict = asDict(parameters);
    if (!objectAt(dict, 'SMask')) return;
    const group = streamAt(dictAt(dict, 'SMask'), 'G');
    const ctm = innerSpace(group?.dict, paint.space);
    const isNear = group && this.zonesOver(drawnBox(group.dict, ctm) ?? EVERYWHERE).length > 0;
    pictures.mask = isNear && !isPlainContent(group, resources) ? this.note(state, op, group) : undefined;
    if (pictures.mask && this.cuts === 'all') pictures.mask.ctm = ctm;
  }

  private patternOf = (state: State, op: number, pattern: PDFObject | undefined) =>
    pattern && !isPlainPattern(pattern)
      ? this.note(state, op, asStream(pattern), this.boxOfPattern(pattern, state.around))
      : undefined;

  private boxOfPattern(pattern: PDFObject, { space }: Paint) {
    const dict = dictOf(pattern);
    return this.cuts === 'all' ? shadingBox(objectAt(dict, 'Shading'), innerSpace(dict, space)) : undefined;
  }

  private note(
    { text, resources, around }: State,
    op: number,
    drawn: PDFStream | undefined,
    shaded?: Rect,
  ): PaintedPicture {
    const picture = { content: text, op, isUsed: false, drawn, shaded, resources, base: around.space };
    this.pictures.push(picture);
    return picture;
  }

  /** Something that stays is painted with the picture in this box. */
  private use(picture: PaintedPicture | undefined, box: Rect, { clip }: Paint) {
    if (!picture) return;
    picture.isUsed = true;
    if (this.cuts !== 'all') return;
    const ctm = picture.drawn && tileMatrix(picture.drawn, picture.base, clip ? clampInto(box, clip) : box);
    const reach = (picture.drawn && ctm && drawnBox(picture.drawn.dict, ctm)) ?? picture.shaded ?? box;
    if (this.zonesOver(reach).length === 0) return;
    if (!ctm || (picture.ctm && String(picture.ctm) !== String(ctm)))
      throw new Error('a pattern that is a shading, or repeats a picture');
    picture.ctm = ctm;
  }

  private mask({ pictures: { mask } }: State) {
    if (mask) mask.isUsed = true;
  }
}

/** Whether an image is drawn as a line or a point: no part of it could be told to lie under a zone. */
const isFlat = (space: Matrix) => !invertMatrix(space).every(Number.isFinite);

/** An image at an angle may lie beside a zone that its bounds touch. */
function meets(ctm: Matrix, zone: Rect): boolean {
  const seen = boundsUnder(invertMatrix(ctm), zone);
  return seen.every(Number.isFinite) && touches(seen, UNIT);
}
