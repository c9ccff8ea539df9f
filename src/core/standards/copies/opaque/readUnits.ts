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
  const units: Unit[] = [];
  const outer: State[] = [];
  const walk = new PaintWalk(ops, resources);
  let state: State = { veil: NO_VEIL, size: 0, width: 0.75, leading: 0 };
  let text: Unit | undefined;
  let line: Matrix = IDENTITY;
  let reach = 0;

  /** The outermost mark that is open, while nothing was painted in it. */
  let [marks, markStart] = [0, -1];
  const placeOf = (first: number) => {
    const place = markStart < 0 ? first : markStart;
    markStart = -1;
    return place;
  };

  /** Words are there to be read, and what is masked by a shape mostly has that shape itself. */
  const veilOf = (isOwnShape: boolean): Veil => {
    const { veil } = state;
    if (!veil.mask || !isOwnShape) return veil;
    const opacity = opacityOf(veil.mask);
    return {
      ...veil,
      fill: veil.fill * opacity,
      stroke: veil.stroke * opacity,
      mask: undefined,
      outerMask: undefined,
    };
  };
  const add = (
    kind: Unit['kind'],
    [first, index]: readonly [number, number],
    box: Rect,
    paint: Paint,
    more: Partial<Unit> = {},
  ) => {
    const shown = seenOf(inflate(box, 0.01), paint);
    const veil = veilOf(kind === 'path' && !more.isRectangle && !!state.veil.mask && isShape(state.veil.mask));
    const isVeiled = isVeil(veil);
    if (shown)
      units.push({
        kind,
        first,
        last: index,
        place: placeOf(first),
        box: shown,
        paintings: [{ index, veil, paint }],
        isVeiled,
        covers: true,
        ...more,
      });
  };

  function addPath(index: number, { from, box, paint }: EndedPath) {
    const isFilled = !!PAINTING.get(ops[index]?.op ?? '')?.fill;
    const isRectangle = rectangleOf(ops.slice(from, index), paint.space) !== undefined;
    const { kind, values, pattern } = inkOf(paint.fill, 'fill');
    const ground = isRectangle && isFilled && !pattern ? lightOf(kind, values) : undefined;
    const covers = isFilled && box[2] - box[0] > 3 && box[3] - box[1] > 3;
    add('path', [from, index], box, paint, { covers, isRectangle, ...(ground && { ground }) });
  }

  function showText(index: number, args: readonly Operand[]) {
    const { paint } = walk;
    if (!text || paint.letterMode === 3 || paint.letterMode === 7) return;
    const bytes = args
      .flat()
      .filter(isString)
      .reduce((sum, { v }) => sum + v.length, 0);
    const start = reach;
    reach += bytes * state.width * state.size;
    const box: Rect = [
      Math.min(start, reach),
      -0.3 * Math.abs(state.size),
      Math.max(start, reach),
      Math.abs(state.size),
    ];
    const shown = seenOf(boundsUnder(multiplyMatrices(line, paint.space), box), paint);
    if (!shown) return;
    text.box = unionOf(text.box, shown);
    const veil = veilOf(true);
    text.paintings.push({ index, veil, paint });
    text.isVeiled ||= isVeil(veil);
  }

  for (const [index, operation] of ops.entries()) {
    const { op, args } = operation;
    const numbers = args.filter(isNumber);
    const [x = 0, y = 0] = numbers;
    const path = walk.take(index);
    const { paint } = walk;
    if (op === 'BMC' || op === 'BDC') {
      if (marks++ === 0 && !text) markStart = index;
    } else if (op === 'EMC') {
      marks = Math.max(0, marks - 1);
      if (marks === 0) markStart = -1;
    } else if (op === 'q') outer.push(state);
    else if (op === 'Q') state = outer.pop() ?? state;
    else if (op === VEIL) {
      const veil = readVeil(operation, masks);
      if (veil.mask) veil.mask.space ??= paint.space;
      state = { ...state, veil };
    } else if (path) {
      if (path.isPainted) addPath(index, path);
    } else if (op === 'BT') {
      text = {
        kind: 'text',
        first: index,
        last: index,
        place: markStart < 0 ? index : markStart,
        box: NOWHERE,
        paintings: [],
        isVeiled: false,
        covers: false,
      };
      [line, reach] = [IDENTITY, 0];
    } else if (op === 'ET') {
      if (text?.paintings.length) {
        units.push({ ...text, last: index });
        markStart = -1;
      }
      text = undefined;
    } else if (op === 'Tf') {
      const font = isName(args[0]) ? asDict(objectAt(dictAt(resources, 'Font'), args[0].v)) : undefined;
      state = { ...state, size: numbers.at(-1) ?? 0, width: nameAt(font, 'Subtype') === 'Type0' ? 0.5 : 0.75 };
    } else if (op === 'TL') state = { ...state, leading: x };
    else if (op === 'Tm') [line, reach] = [matrixIn(operation) ?? IDENTITY, 0];
    else if (op === 'Td' || op === 'TD' || op === 'T*' || op === "'" || op === '"') {
      if (op === 'TD') state = { ...state, leading: -y };
      const move =
        op === 'Td' || op === 'TD' ? ([1, 0, 0, 1, x, y] as const) : ([1, 0, 0, 1, 0, -state.leading] as const);
      [line, reach] = [multiplyMatrices(move, line), 0];
    }
    if (TEXTS.has(op)) showText(index, args);
    else if (op === 'BI') add('picture', [index, index], unitBox(paint.space), paint);
    else if (op === 'sh') add('shading', [index, index], paint.clip ?? ALL, paint);
    else if (op === 'Do') {
      const drawn = drawnBy(operation, resources);
      if (!drawn) continue;
      const isImage = nameAt(drawn.dict, 'Subtype') === 'Image';
      const isVeiled = isVeil(state.veil) || (isImage && isSoft(drawn.dict));
      add('picture', [index, index], isImage ? unitBox(paint.space) : (paint.clip ?? ALL), paint, { isVeiled });
    }
  }
  return units;
}
