// What the operators of a content mean for what it paints: the one place that says it. Whoever asks what a page shows
// follows its operations with a `PaintWalk`, or takes all that it paints from `paintingsOf`.

import { clampInto } from '../geometry/boxes';
import { areaOf, IDENTITY, intersect, type Matrix, type Rect } from '../geometry/geometry';
import {
  asDict,
  asList,
  asName,
  asNumber,
  dictAt,
  flagAt,
  nameAt,
  objectAt,
  pdfName,
  storedEntries,
  streamAt,
} from '../pdf/objects';
import { type PDFDict, type PDFName, PDFNull, type PDFObject, type PDFStream } from '../pdf/pdflib';
import { rectangleOf } from './clipFrame';
import { FILLING, type FillSetting, INITIAL_FILL, setFill } from './fill';
import { type ContentOp, isName, isNumber } from './operands';
import { SHOWING } from './operators';
import { CONSTRUCTING, PAINTING, PathBounds } from './paths';
import { changedSpace, drawnBox, innerSpace, unitBox } from './spaces';

/** How something is painted. */
export interface Paint {
  space: Matrix;
  fill: FillSetting;
  stroke: FillSetting;
  /** In the space in which the line is drawn. */
  lineWidth: number;
  /** Of its line, in the same space: dashes and gaps in turn (ISO 32000-1, 8.4.3.6). None for a solid one. */
  dashes: readonly number[];
  /** Both opacities count that of the groups around it. */
  fillOpacity: number;
  strokeOpacity: number;
  /** It is drawn through a soft mask. */
  isMasked: boolean;
  /** Its colours mix with those that lie under it. */
  isBlended: boolean;
  /** How they mix: the parameters for that, as the file has them, which are no longer as they were where the page began. */
  blending: Readonly<Record<string, PDFObject>>;
  /** Whether letters are filled, drawn, unseen, and clip what comes after them (ISO 32000-1, 9.3.6). */
  letterMode: number;
  /** Around what is seen of it; all of it when absent. Thin as a line or a point where nothing is seen. */
  clip?: Rect;
  /** Less is seen than the whole clip: that is no upright box, or letters clip too. */
  isShaped: boolean;
  /** Letters clip: it is seen only within them. */
  isInLetters: boolean;
  /** How the innermost transparency group is drawn in which it is. */
  group?: Paint;
}

export const PLAIN_PAINT: Paint = {
  space: IDENTITY,
  fill: INITIAL_FILL,
  stroke: INITIAL_FILL,
  lineWidth: 1,
  dashes: [],
  fillOpacity: 1,
  strokeOpacity: 1,
  isMasked: false,
  isBlended: false,
  blending: {},
  letterMode: 0,
  isShaped: false,
  isInLetters: false,
};

/** From this letter mode on, letters clip what is painted after their text object. */
export const CLIPPING = 4;

/** What a clip leaves of a box; nothing where it lies beside it. */
export const seenOf = (box: Rect, { clip }: Pick<Paint, 'clip'>): Rect | undefined =>
  (clip ? intersect(box, clip) : box) ?? undefined;

/** What is seen of an image. */
export const seenOfImage = (paint: Pick<Paint, 'space' | 'clip'>) => seenOf(unitBox(paint.space), paint);

/** Whatever is painted like this, nothing is seen of it. */
export const isCutAway = ({ clip }: Pick<Paint, 'clip'>) => !!clip && !(areaOf(clip) > 0);

/** What is seen of a path. A level or upright line has a box without height or width, and is seen nevertheless. */
export function seenOfPath({ box, paint }: Pick<EndedPath, 'box' | 'paint'>): Rect | undefined {
  const { clip } = paint;
  if (!clip) return box;
  const seen: Rect = [
    Math.max(box[0], clip[0]),
    Math.max(box[1], clip[1]),
    Math.min(box[2], clip[2]),
    Math.min(box[3], clip[3]),
  ];
  return !isCutAway(paint) && seen[0] <= seen[2] && seen[1] <= seen[3] ? seen : undefined;
}

/** How wide its lines are on the page; where its space is stretched, the widest of them. */
export const lineWidthOf = ({ lineWidth, space: [a, b, c, d] }: Pick<Paint, 'lineWidth' | 'space'>) =>
  lineWidth * Math.max(Math.hypot(a, b), Math.hypot(c, d));

/** How a form begins that is drawn like this. */
export function paintInForm(form: PDFDict | undefined, around: Paint): Paint {
  const space = innerSpace(form, around.space);
  const box = drawnBox(form, space);
  const paint = { ...around, space, ...(box && clipped(around, box, isUpright(space))) };
  // A group is made by itself, and then drawn as a whole (ISO 32000-1, 11.6.6).
  return dictAt(form, 'Group') ? { ...paint, strokeOpacity: around.fillOpacity, group: around } : paint;
}

const isUpright = ([a, b, c, d]: Matrix) => (!b && !c) || (!a && !d);

const clipped = ({ clip, isShaped }: Paint, box: Rect, isBox: boolean): Pick<Paint, 'clip' | 'isShaped'> => ({
  clip: clip ? clampInto(box, clip) : box,
  isShaped: isShaped || !isBox,
});

type Change = (paint: Paint, operation: ContentOp, resources: PDFDict | undefined) => Paint;

const fills: Change = (paint, operation, resources) => {
  const fill = setFill(paint.fill, operation, resources);
  return fill === paint.fill ? paint : { ...paint, fill };
};
const strokes: Change = (paint, { op, args }, resources) => {
  const stroke = setFill(paint.stroke, { op: op.toLowerCase(), args }, resources);
  return stroke === paint.stroke ? paint : { ...paint, stroke };
};

const CHANGES: ReadonlyMap<string, Change> = new Map<string, Change>([
  ['cm', (paint, operation) => ({ ...paint, space: changedSpace(operation, paint.space) })],
  ['w', (paint, { args }) => ({ ...paint, lineWidth: args.findLast(isNumber) ?? 1 })],
  ['d', (paint, { args: [dashes] }) => ({ ...paint, dashes: Array.isArray(dashes) ? dashes.filter(isNumber) : [] })],
  ['Tr', (paint, { args }) => ({ ...paint, letterMode: args.findLast(isNumber) ?? 0 })],
  ['gs', (paint, operation, resources) => withParameters(paint, parametersOf(operation, resources))],
  ...FILLING.flatMap(op => [[op, fills] as const, [op.toUpperCase(), strokes] as const]),
]);

/** After an operation that sets something, whatever comes before it; the same after all others. */
export const changedPaint: Change = (paint, operation, resources) =>
  CHANGES.get(operation.op)?.(paint, operation, resources) ?? paint;

/** The graphics parameters that a `gs` names. */
export function parametersOf({ args }: Pick<ContentOp, 'args'>, resources: PDFDict | undefined): PDFDict | undefined {
  const name = args.at(-1);
  return isName(name) ? dictAt(dictAt(resources, 'ExtGState'), name.v) : undefined;
}

type Mutable<Type> = { -readonly [Key in keyof Type]: Type[Key] };
type Setter = (paint: Mutable<Paint>, value: PDFObject) => void;

/** The parameters that tell how colours mix with those under them, with what they are at first. */
const BLENDING = { BM: '/Normal', OP: 'false', op: 'false', OPM: '0', AIS: 'false', TK: 'true' };

const SETTERS: Readonly<Record<string, Setter>> = {
  LW(paint, value) {
    paint.lineWidth = asNumber(value) ?? paint.lineWidth;
  },
  D(paint, value) {
    paint.dashes = asList(asList(value)?.[0])?.map(length => asNumber(length) ?? 0) ?? [];
  },
  ca(paint, value) {
    paint.fillOpacity = (asNumber(value) ?? 1) * (paint.group?.fillOpacity ?? 1);
  },
  CA(paint, value) {
    paint.strokeOpacity = (asNumber(value) ?? 1) * (paint.group?.fillOpacity ?? 1);
  },
  SMask(paint, value) {
    paint.isMasked = !!asDict(value) || !!paint.group?.isMasked;
  },
  BM(paint, value) {
    // Older files have a list of them, of which readers take the first that they know.
    const mode = asName(asList(value)?.[0] ?? value);
    paint.isBlended = (mode !== 'Normal' && mode !== 'Compatible') || !!paint.group?.isBlended;
  },
};

/** By their keys as a file has them: to ask it for each of them takes long where every word has its own. */
const PARAMETERS: ReadonlyMap<PDFName, readonly Setter[]> = new Map(
  [...new Set([...Object.keys(SETTERS), ...Object.keys(BLENDING)])].map(key => {
    const first: string | undefined = Reflect.get(BLENDING, key);
    const mixes: Setter = (paint, value) => {
      const { [key]: before, ...others } = paint.blending;
      if (String(value) !== first) paint.blending = { ...others, [key]: value };
      else if (before) paint.blending = others;
    };
    return [pdfName(key), [SETTERS[key] ?? [], first === undefined ? [] : mixes].flat()];
  }),
);

function withParameters(paint: Paint, parameters: PDFDict | undefined): Paint {
  if (!parameters) return paint;
  const after = { ...paint };
  for (const [key, entry] of storedEntries(parameters)) {
    const setters = PARAMETERS.get(key);
    const value = setters && parameters.context.lookup(entry);
    if (value && value !== PDFNull) for (const set of setters) set(after, value);
  }
  return after;
}

/** A path that an operation has ended, and perhaps painted. */
export interface EndedPath {
  /** The rank of its first operation. */
  from: number;
  /** Around its points, whatever the width of its line. */
  box: Rect;
  /** How it is painted: a clip that it makes holds for what comes after it. */
  paint: Paint;
  /** It is filled or has a line. */
  isPainted: boolean;
  clips: boolean;
}

/** Goes through one content, operation by operation. */
export class PaintWalk {
  /** How the next operation paints. */
  paint: Paint;
  /** A text is open whose letters will clip what comes after it. */
  lettersClip = false;
  private path: PathBounds | undefined;
  private from = 0;
  /** In which the path has begun. */
  private space = IDENTITY;
  private clips = false;

  constructor(
    private readonly ops: readonly ContentOp[],
    private readonly resources: PDFDict | undefined,
    around: Paint = PLAIN_PAINT,
    /** The states that are open. */
    private readonly outer: Paint[] = [],
  ) {
    this.paint = around;
  }

  /** How many states are open. */
  get depth() {
    return this.outer.length;
  }

  /** Takes the operation of this rank, the next one. Gives the path that it ends. */
  take(index: number): EndedPath | undefined {
    const operation = this.ops[index] as ContentOp;
    const { op } = operation;
    if (CONSTRUCTING.has(op)) {
      if (!this.path) [this.path, this.from, this.space] = [new PathBounds(), index, this.paint.space];
      this.path.add(operation, this.paint.space);
      this.clips ||= op === 'W' || op === 'W*';
    } else if (PAINTING.has(op)) return this.endPath(index);
    else if (op === 'q') this.outer.push(this.paint);
    else if (op === 'Q') this.paint = this.outer.pop() ?? this.paint;
    else if (SHOWING.has(op)) this.lettersClip ||= this.paint.letterMode >= CLIPPING;
    else if (op === 'ET' && this.lettersClip) {
      this.lettersClip = false;
      this.paint = { ...this.paint, isShaped: true, isInLetters: true };
    } else this.paint = changedPaint(this.paint, operation, this.resources);
    return undefined;
  }

  private endPath(index: number): EndedPath | undefined {
    const { path, from, clips, paint } = this;
    [this.path, this.clips] = [undefined, false];
    if (!path) return undefined;
    const box = paint.space === this.space ? path.rect : this.boxIn(paint.space, index);
    if (clips) {
      const rectangle = rectangleOf(this.ops.slice(from, index), paint.space);
      // Readers differ on what a path leaves that has no point, or whose space changes before it ends.
      const isKnown = box[0] <= box[2] && this.space === paint.space;
      this.paint = { ...paint, ...(isKnown ? clipped(paint, rectangle ?? box, !!rectangle) : { isShaped: true }) };
    }
    const { fill, strokes } = PAINTING.get((this.ops[index] as ContentOp).op) ?? {};
    return { from, box, paint, isPainted: !!(fill || strokes), clips };
  }

  /** Around the open path where its space has changed since it began: readers place its points once they paint it. */
  private boxIn(space: Matrix, end: number): Rect {
    const path = new PathBounds();
    for (const operation of this.ops.slice(this.from, end))
      if (CONSTRUCTING.has(operation.op)) path.add(operation, space);
    return path.rect;
  }
}

/** The image or the form that an operation draws. An inline image is its operation, and none of these. */
export function drawnBy({ op, args }: ContentOp, resources: PDFDict | undefined): PDFStream | undefined {
  const name = args.at(-1);
  return op === 'Do' && isName(name) ? streamAt(dictAt(resources, 'XObject'), name.v) : undefined;
}

/** Whether an operation draws an image, or is one itself. */
export const paintsImage = (operation: ContentOp, resources: PDFDict | undefined) =>
  operation.op === 'BI' || nameAt(drawnBy(operation, resources)?.dict, 'Subtype') === 'Image';

/** Nothing is seen through it: a stamp or a signature mostly lets its ground shine through. */
export const isOpaqueImage = (drawn: PDFDict | undefined) =>
  nameAt(drawn, 'Subtype') === 'Image' &&
  !objectAt(drawn, 'SMask') &&
  !objectAt(drawn, 'Mask') &&
  !flagAt(drawn, 'ImageMask');

/** What one operation of a content paints: the path that it ends, or an image, a form or a shading. */
export interface Painting {
  /** The rank of the operation. */
  rank: number;
  operation: ContentOp;
  paint: Paint;
  path?: EndedPath;
  drawn?: PDFStream;
}

/** All that a content paints by itself, in its order, with the paths that only clip. */
export function* paintingsOf(
  ops: readonly ContentOp[],
  resources: PDFDict | undefined,
  around = PLAIN_PAINT,
): Generator<Painting, void> {
  const walk = new PaintWalk(ops, resources, around);
  for (const [rank, operation] of ops.entries()) {
    const path = walk.take(rank);
    const { op } = operation;
    if (path) yield { rank, operation, paint: path.paint, path };
    else if (op === 'Do' || op === 'BI' || op === 'sh') {
      const drawn = drawnBy(operation, resources);
      yield { rank, operation, paint: walk.paint, ...(drawn && { drawn }) };
    }
  }
}
