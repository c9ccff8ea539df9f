// What the operators of a content mean for what it paints: the one place that says it. Whoever asks what a page shows
// follows its operations with a `PaintWalk`, or takes all that it paints from `paintsOf`.

import { clampInto } from '../geometry/boxes';
import { IDENTITY, intersect, type Matrix, type Rect } from '../geometry/geometry';
import { dictAt, nameAt, numberAt } from '../pdf/objects';
import type { PDFDict } from '../pdf/pdflib';
import { rectangleOf } from './clipFrame';
import { type FillSetting, INITIAL_FILL, setFill } from './fill';
import { type ContentOp, isName, isNumber } from './operands';
import { CONSTRUCTING, PAINTING, PathBounds } from './paths';
import { changedSpace, drawnBox, innerSpace, unitBox } from './spaces';

/** How something is painted. */
export interface Paint {
  space: Matrix;
  fill: FillSetting;
  stroke: FillSetting;
  lineWidth: number;
  isDashed: boolean;
  fillOpacity: number;
  strokeOpacity: number;
  /** It is drawn through a soft mask. */
  isMasked: boolean;
  /** Its colours mix with those that lie under it. */
  isBlended: boolean;
  /** Whether letters are filled, drawn, unseen, and clip what comes after them (ISO 32000-1, 9.3.6). */
  letterMode: number;
  /** Around what is seen of it; all of it when absent. Thin as a line or a point where nothing is seen. */
  clip?: Rect;
  /** Less is seen than the whole clip: that is no upright box, or letters clip too. */
  isShaped: boolean;
}

export const PLAIN_PAINT: Paint = {
  space: IDENTITY,
  fill: INITIAL_FILL,
  stroke: INITIAL_FILL,
  lineWidth: 1,
  isDashed: false,
  fillOpacity: 1,
  strokeOpacity: 1,
  isMasked: false,
  isBlended: false,
  letterMode: 0,
  isShaped: false,
};

/** What a clip leaves of a box; nothing where it lies beside it. */
export const seenOf = (box: Rect, { clip }: Pick<Paint, 'clip'>): Rect | undefined =>
  (clip ? intersect(box, clip) : box) ?? undefined;

/** What is seen of an image. */
export const seenOfImage = (paint: Pick<Paint, 'space' | 'clip'>) => seenOf(unitBox(paint.space), paint);

/** How a form begins that is drawn like this. */
export function paintInForm(form: PDFDict | undefined, around: Paint): Paint {
  const space = innerSpace(form, around.space);
  const box = drawnBox(form, space);
  return { ...around, space, ...(box && clipped(around, box, isUpright(space))) };
}

const isUpright = ([a, b, c, d]: Matrix) => (!b && !c) || (!a && !d);

const clipped = ({ clip, isShaped }: Paint, box: Rect, isBox: boolean): Pick<Paint, 'clip' | 'isShaped'> => ({
  clip: clip ? clampInto(box, clip) : box,
  isShaped: isShaped || !isBox,
});

/** A path that an operation has ended, and perhaps painted. */
export interface EndedPath {
  /** The rank of its first operation. */
  from: number;
  /** Around its points, whatever the width of its line. */
  box: Rect;
  /** How it is painted: a clip that it makes holds for what comes after it. */
  paint: Paint;
  clips: boolean;
}

const COLORS = new Set(['g', 'rg', 'k', 'cs', 'sc', 'scn']);
const SHOWING = new Set(['Tj', 'TJ', "'", '"']);

/** Goes through one content, operation by operation. */
export class PaintWalk {
  /** How the next operation paints. */
  paint: Paint;
  private readonly outer: Paint[] = [];
  private path: PathBounds | undefined;
  private from = 0;
  private clips = false;
  /** A text is open that has such letters. */
  private lettersClip = false;

  constructor(
    private readonly ops: readonly ContentOp[],
    private readonly resources: PDFDict | undefined,
    around: Paint = PLAIN_PAINT,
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
    const { op, args } = operation;
    if (CONSTRUCTING.has(op)) {
      if (!this.path) [this.path, this.from] = [new PathBounds(), index];
      this.path.add(operation, this.paint.space);
      this.clips ||= op === 'W' || op === 'W*';
      return undefined;
    }
    if (PAINTING.has(op)) return this.endPath(index);
    const { paint } = this;
    const color = op.toLowerCase();
    if (op === 'q') this.outer.push(paint);
    else if (op === 'Q') this.paint = this.outer.pop() ?? paint;
    else if (op === 'cm') this.paint = { ...paint, space: changedSpace(operation, paint.space) };
    else if (op === 'w') this.paint = { ...paint, lineWidth: args.find(isNumber) ?? 1 };
    else if (op === 'd') this.paint = { ...paint, isDashed: Array.isArray(args[0]) && args[0].length > 0 };
    else if (op === 'gs') this.paint = { ...paint, ...settingsOf(operation, this.resources, paint) };
    else if (op === 'Tr') this.paint = { ...paint, letterMode: args.find(isNumber) ?? 0 };
    else if (SHOWING.has(op)) this.lettersClip ||= paint.letterMode >= 4;
    else if (op === 'ET' && this.lettersClip) {
      this.lettersClip = false;
      this.paint = { ...paint, isShaped: true };
    } else if (COLORS.has(color)) {
      const kind = op === color ? 'fill' : 'stroke';
      this.paint = { ...paint, [kind]: setFill(paint[kind], { ...operation, op: color }, this.resources) };
    }
    return undefined;
  }

  private endPath(index: number): EndedPath | undefined {
    const { path, from, clips, paint } = this;
    [this.path, this.clips] = [undefined, false];
    if (!path) return undefined;
    const box = path.rect;
    if (clips) {
      const rectangle = rectangleOf(this.ops.slice(from, index), paint.space);
      // Readers differ on what a path without a point leaves.
      const isBox = box[0] <= box[2];
      this.paint = { ...paint, ...(isBox ? clipped(paint, rectangle ?? box, !!rectangle) : { isShaped: true }) };
    }
    return { from, box, paint, clips };
  }
}

function settingsOf({ args }: ContentOp, resources: PDFDict | undefined, before: Paint): Partial<Paint> {
  const name = args.at(-1);
  const settings = isName(name) ? dictAt(dictAt(resources, 'ExtGState'), name.v) : undefined;
  if (!settings) return {};
  const blend = nameAt(settings, 'BM');
  return {
    lineWidth: numberAt(settings, 'LW') ?? before.lineWidth,
    fillOpacity: numberAt(settings, 'ca') ?? before.fillOpacity,
    strokeOpacity: numberAt(settings, 'CA') ?? before.strokeOpacity,
    isMasked: dictAt(settings, 'SMask') ? true : nameAt(settings, 'SMask') ? false : before.isMasked,
    isBlended: blend ? blend !== 'Normal' && blend !== 'Compatible' : before.isBlended,
  };
}

/** For each path, image, form and shading that a content paints, how: by the rank of the operation that does it. */
export function paintsOf(
  ops: readonly ContentOp[],
  resources: PDFDict | undefined,
  around = PLAIN_PAINT,
): ReadonlyMap<number, Paint> {
  const paints = new Map<number, Paint>();
  const walk = new PaintWalk(ops, resources, around);
  for (const [index, { op }] of ops.entries()) {
    const path = walk.take(index);
    if (path) paints.set(index, path.paint);
    else if (op === 'Do' || op === 'BI' || op === 'sh') paints.set(index, walk.paint);
  }
  return paints;
}
