import { rectangleOf } from '../../../content/clipFrame';
import { type ContentOp, isName, isNumber, isString, type Operand } from '../../../content/operands';
import { drawnBy, type EndedPath, type Paint, PaintWalk, seenOf } from '../../../content/paints';
import { PAINTING, PathBounds } from '../../../content/paths';
import { matrixIn, unitBox } from '../../../content/spaces';
import type { Rgb } from '../../../geometry/color';
import {
  boundsUnder,
  IDENTITY,
  inflate,
  type Matrix,
  multiplyMatrices,
  type Rect,
  unionOf,
} from '../../../geometry/geometry';
import { asDict, dictAt, nameAt, objectAt } from '../../../pdf/objects';
import type { PDFDict } from '../../../pdf/pdflib';
import { inkOf } from './ink';
import { isShape, opacityOf } from './paintedMask';
import { readVeil, VEIL } from './spreadOut';
import { lightOf } from './tone';
import { isVeil, NO_VEIL, type SoftMask, type Veil } from './veil';

/** One operation that paints, with all that it needs to stand elsewhere. */
export interface Painting {
  index: number;
  veil: Veil;
  paint: Paint;
}

/** What can only move as a whole: a path, a picture, a text from its BT to its ET. */
export interface Unit {
  kind: 'text' | 'path' | 'picture' | 'shading';
  first: number;
  last: number;
  /** Before the operation of this rank, something can be drawn under the unit, outside of its own marks. */
  place: number;
  box: Rect;
  paintings: Painting[];
  isVeiled: boolean;
  /** A rectangle in a colour that we know: what stands on it has this ground. */
  ground?: Rgb;
  /** A path that fills something. */
  covers: boolean;
  isRectangle?: boolean;
  /** Its soft mask is drawn in its place, and may have words. */
  isDrawnMask?: boolean;
}

const TEXTS = new Set(['Tj', 'TJ', "'", '"']);
/** Around all that a page may show. */
const ALL: Rect = [-1e6, -1e6, 1e6, 1e6];
const NOWHERE = new PathBounds().rect;

/** What a state holds besides the paint. */
interface State {
  veil: Veil;
  size: number;
  /** How wide a letter is, in shares of its size: rather too wide than too narrow. */
  width: number;
  leading: number;
}

/** All that content paints, in its order. `isSoft` tells pictures that have no sharp edge. */
export function readUnits(
  ops: readonly ContentOp[],
  resources: PDFDict,
  masks: readonly SoftMask[],
  isSoft: (image: PDFDict) => boolean,
): Unit[] {
  const reader = new UnitReader(ops, resources, masks, isSoft);
  for (const index of ops.keys()) reader.take(index);
  return reader.units;
}

class UnitReader {
  readonly units: Unit[] = [];
  private readonly walk: PaintWalk;
  private readonly outer: State[] = [];
  private state: State = { veil: NO_VEIL, size: 0, width: 0.75, leading: 0 };
  private text: Unit | undefined;
  /** Where the present line of text begins, and how far along it the next letter stands. */
  private line: Matrix = IDENTITY;
  private reach = 0;
  /** How many marks are open, and the outermost of them while nothing was painted in it. */
  private marks = 0;
  private markStart = -1;

  constructor(
    private readonly ops: readonly ContentOp[],
    private readonly resources: PDFDict,
    private readonly masks: readonly SoftMask[],
    private readonly isSoft: (image: PDFDict) => boolean,
  ) {
    this.walk = new PaintWalk(ops, resources);
  }

  take(index: number) {
    const operation = this.ops[index] as ContentOp;
    const path = this.walk.take(index);
    const { paint } = this.walk;
    if (path?.isPainted) this.addPath(index, path);
    switch (operation.op) {
      case 'BMC':
      case 'BDC':
        if (this.marks++ === 0 && !this.text) this.markStart = index;
        break;
      case 'EMC':
        this.marks = Math.max(0, this.marks - 1);
        if (this.marks === 0) this.markStart = -1;
        break;
      case 'q':
        this.outer.push(this.state);
        break;
      case 'Q':
        this.state = this.outer.pop() ?? this.state;
        break;
      case VEIL: {
        const veil = readVeil(operation, this.masks);
        if (veil.mask) veil.mask.space ??= paint.space;
        this.state = { ...this.state, veil };
        break;
      }
      case 'BT':
        this.beginText(index);
        break;
      case 'ET':
        this.endText(index);
        break;
      case 'BI':
        this.add('picture', [index, index], unitBox(paint.space), paint);
        break;
      case 'sh':
        this.add('shading', [index, index], paint.clip ?? ALL, paint);
        break;
      case 'Do':
        this.addDrawn(index, operation);
        break;
      default:
        this.setText(operation);
        if (TEXTS.has(operation.op)) this.showText(index, operation.args);
    }
  }

  private add(
    kind: Unit['kind'],
    [first, last]: readonly [number, number],
    box: Rect,
    paint: Paint,
    more: Partial<Unit> = {},
  ) {
    const shown = seenOf(inflate(box, 0.01), paint);
    if (!shown) return;
    const { mask } = this.state.veil;
    const veil = this.veilOf(kind === 'path' && !more.isRectangle && !!mask && isShape(mask));
    const place = this.markStart < 0 ? first : this.markStart;
    this.markStart = -1;
    const paintings = [{ index: last, veil, paint }];
    this.units.push({ kind, first, last, place, box: shown, paintings, isVeiled: isVeil(veil), covers: true, ...more });
  }

  /** Words are there to be read, and what is masked by a shape mostly has that shape itself. */
  private veilOf(isOwnShape: boolean): Veil {
    const { veil } = this.state;
    if (!veil.mask || !isOwnShape) return veil;
    const opacity = opacityOf(veil.mask);
    return {
      ...veil,
      fill: veil.fill * opacity,
      stroke: veil.stroke * opacity,
      mask: undefined,
      outerMask: undefined,
    };
  }

  private addPath(index: number, { from, box, paint }: EndedPath) {
    const isFilled = !!PAINTING.get(this.ops[index]?.op ?? '')?.fill;
    const isRectangle = rectangleOf(this.ops.slice(from, index), paint.space) !== undefined;
    const { kind, values, pattern } = inkOf(paint.fill, 'fill');
    const ground = isRectangle && isFilled && !pattern ? lightOf(kind, values) : undefined;
    const covers = isFilled && box[2] - box[0] > 3 && box[3] - box[1] > 3;
    this.add('path', [from, index], box, paint, { covers, isRectangle, ...(ground && { ground }) });
  }

  private addDrawn(index: number, operation: ContentOp) {
    const { paint } = this.walk;
    const drawn = drawnBy(operation, this.resources);
    if (!drawn) return;
    const isImage = nameAt(drawn.dict, 'Subtype') === 'Image';
    const isVeiled = isVeil(this.state.veil) || (isImage && this.isSoft(drawn.dict));
    this.add('picture', [index, index], isImage ? unitBox(paint.space) : (paint.clip ?? ALL), paint, { isVeiled });
  }

  private beginText(index: number) {
    this.text = {
      kind: 'text',
      first: index,
      last: index,
      place: this.markStart < 0 ? index : this.markStart,
      box: NOWHERE,
      paintings: [],
      isVeiled: false,
      covers: false,
    };
    [this.line, this.reach] = [IDENTITY, 0];
  }

  private endText(index: number) {
    if (this.text?.paintings.length) {
      this.units.push({ ...this.text, last: index });
      this.markStart = -1;
    }
    this.text = undefined;
  }

  /** The font, and where the next line stands. */
  private setText(operation: ContentOp) {
    const { op, args } = operation;
    const numbers = args.filter(isNumber);
    const [x = 0, y = 0] = numbers;
    if (op === 'Tf') {
      const font = isName(args[0]) ? asDict(objectAt(dictAt(this.resources, 'Font'), args[0].v)) : undefined;
      const width = nameAt(font, 'Subtype') === 'Type0' ? 0.5 : 0.75;
      this.state = { ...this.state, size: numbers.at(-1) ?? 0, width };
    } else if (op === 'TL') this.state = { ...this.state, leading: x };
    else if (op === 'Tm') [this.line, this.reach] = [matrixIn(operation) ?? IDENTITY, 0];
    else if (op === 'Td' || op === 'TD') {
      if (op === 'TD') this.state = { ...this.state, leading: -y };
      this.moveLine(x, y);
    } else if (op === 'T*' || op === "'" || op === '"') this.moveLine(0, -this.state.leading);
  }

  private moveLine(x: number, y: number) {
    [this.line, this.reach] = [multiplyMatrices([1, 0, 0, 1, x, y], this.line), 0];
  }

  private showText(index: number, args: readonly Operand[]) {
    const { text, state, reach } = this;
    const { paint } = this.walk;
    if (!text || paint.letterMode === 3 || paint.letterMode === 7) return;
    const bytes = args
      .flat()
      .filter(isString)
      .reduce((sum, { v }) => sum + v.length, 0);
    const end = reach + bytes * state.width * state.size;
    this.reach = end;
    const height = Math.abs(state.size);
    const box: Rect = [Math.min(reach, end), -0.3 * height, Math.max(reach, end), height];
    const shown = seenOf(boundsUnder(multiplyMatrices(this.line, paint.space), box), paint);
    if (!shown) return;
    text.box = unionOf(text.box, shown);
    const veil = this.veilOf(true);
    text.paintings.push({ index, veil, paint });
    text.isVeiled ||= isVeil(veil);
  }
}
