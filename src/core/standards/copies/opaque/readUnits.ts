import { type ContentOp, isName, isNumber, isString, type Operand } from '../../../content/operands';
import { CONSTRUCTING, PAINTING, PathBounds } from '../../../content/paths';
import { changedSpace, matrixIn, unitBox } from '../../../content/spaces';
import type { Rgb } from '../../../geometry/color';
import {
  boundsUnder,
  IDENTITY,
  inflate,
  intersect,
  type Matrix,
  multiplyMatrices,
  type Rect,
  unionOf,
} from '../../../geometry/geometry';
import { type Kind, spaceOf } from '../../../grayscale/spaces';
import { asDict, dictAt, nameAt, objectAt, streamAt } from '../../../pdf/objects';
import type { PDFDict, PDFStream } from '../../../pdf/pdflib';
import { isShape, opacityOf } from './paintedMask';
import { readVeil, VEIL } from './spreadOut';
import { lightOf } from './tone';
import { isVeil, NO_VEIL, type SoftMask, type Veil } from './veil';

/** In which colour something is filled or drawn. */
export interface Paint {
  kind: Kind;
  /** As content names it. */
  space: string;
  values: readonly number[];
  pattern?: string | undefined;
  /** The operators that choose it. */
  written: string;
  /** The one that sets the values. */
  op: string;
}

/** One operation that paints, with all that it needs to stand elsewhere. */
export interface Painting {
  index: number;
  veil: Veil;
  fill: Paint;
  stroke: Paint;
  ctm: Matrix;
}

/** What can only move as a whole: a path, a picture, a text from its BT to its ET. */
export interface Unit {
  kind: 'text' | 'path' | 'picture' | 'shading';
  first: number;
  last: number;
  /** Before this operation something can be drawn under it, outside of the marks that are its own. */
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

const START: Paint = { kind: 'gray', space: 'DeviceGray', values: [0], written: '0 g', op: 'g' };
const DEVICES: Readonly<Record<string, Pick<Paint, 'kind' | 'space'>>> = {
  g: { kind: 'gray', space: 'DeviceGray' },
  rg: { kind: 'rgb', space: 'DeviceRGB' },
  k: { kind: 'cmyk', space: 'DeviceCMYK' },
};
const TEXTS = new Set(['Tj', 'TJ', "'", '"']);
const ALL: Rect = [-1e6, -1e6, 1e6, 1e6];
const NOWHERE = new PathBounds().rect;

interface State {
  ctm: Matrix;
  clip: Rect;
  veil: Veil;
  fill: Paint;
  stroke: Paint;
  size: number;
  /** Of a letter, in its size: rather too wide than too narrow. */
  width: number;
  leading: number;
  mode: number;
}

/** All that content paints, in its order. `isSoft` tells pictures that have no sharp edge. */
export function readUnits(
  ops: readonly ContentOp[],
  textOf: (operation: ContentOp) => string,
  resources: PDFDict,
  masks: readonly SoftMask[],
  isSoft: (image: PDFStream) => boolean,
): Unit[] {
  const units: Unit[] = [];
  const outer: State[] = [];
  let state: State = {
    ctm: IDENTITY,
    clip: ALL,
    veil: NO_VEIL,
    fill: START,
    stroke: { ...START, written: '0 G', op: 'G' },
    size: 0,
    width: 0.75,
    leading: 0,
    mode: 0,
  };
  let [path, pathStart, clips, isRectangle] = [new PathBounds(), -1, false, false];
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

  const seen = (box: Rect) => intersect(box, state.clip);
  const painting = (index: number, veil: Veil): Painting => {
    const { fill, stroke, ctm } = state;
    return { index, veil, fill, stroke, ctm };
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
  const add = (kind: Unit['kind'], first: number, index: number, box: Rect, more: Partial<Unit> = {}) => {
    const shown = seen(inflate(box, 0.01));
    const veil = veilOf(kind === 'path' && !isRectangle && !!state.veil.mask && isShape(state.veil.mask));
    const isVeiled = isVeil(veil);
    if (shown)
      units.push({
        kind,
        first,
        last: index,
        place: placeOf(first),
        box: shown,
        paintings: [painting(index, veil)],
        isVeiled,
        covers: true,
        ...more,
      });
  };

  function setColor(operation: ContentOp) {
    const { op, args } = operation;
    const lower = op.toLowerCase();
    const side = lower === op ? 'fill' : 'stroke';
    const before = state[side];
    const values = args.filter(isNumber);
    const written = textOf(operation);
    if (lower === 'cs') {
      const name = args.find(isName)?.v ?? '';
      const kind = spaceOf(name, resources);
      const start =
        kind === 'cmyk' ? [0, 0, 0, 1] : kind === 'other' ? [1] : [0, 0, 0].slice(0, kind === 'gray' ? 1 : 3);
      state = { ...state, [side]: { kind, space: name, values: start, written, op: lower === op ? 'scn' : 'SCN' } };
    } else if (DEVICES[lower]) state = { ...state, [side]: { ...DEVICES[lower], values, written, op } };
    else {
      const space = / (cs|CS)\b/.test(before.written) ? before.written.replace(/ (cs|CS)\b[\s\S]*/, ' $1') : '';
      const pattern = args.find(isName)?.v;
      const paint = { ...before, values, written: `${space} ${written}`, op, pattern };
      state = { ...state, [side]: paint };
    }
  }

  function showText(index: number, args: readonly Operand[]) {
    if (!text || state.mode === 3 || state.mode === 7) return;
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
    const shown = seen(boundsUnder(multiplyMatrices(line, state.ctm), box));
    if (!shown) return;
    text.box = unionOf(text.box, shown);
    const veil = veilOf(true);
    text.paintings.push(painting(index, veil));
    text.isVeiled ||= isVeil(veil);
  }

  for (const [index, operation] of ops.entries()) {
    const { op, args } = operation;
    const numbers = args.filter(isNumber);
    const [x = 0, y = 0] = numbers;
    const name = args.at(-1);
    if (op === 'BMC' || op === 'BDC') {
      if (marks++ === 0 && !text) markStart = index;
    } else if (op === 'EMC') {
      marks = Math.max(0, marks - 1);
      if (marks === 0) markStart = -1;
    } else if (op === 'q') outer.push(state);
    else if (op === 'Q') state = outer.pop() ?? state;
    else if (op === 'cm') state = { ...state, ctm: changedSpace(operation, state.ctm) };
    else if (op === VEIL) {
      const veil = readVeil(operation, masks);
      if (veil.mask) veil.mask.space ??= state.ctm;
      state = { ...state, veil };
    } else if (/^(g|rg|k|cs|scn?|G|RG|K|CS|SCN?)$/.test(op)) setColor(operation);
    else if (CONSTRUCTING.has(op)) {
      if (pathStart < 0) [pathStart, isRectangle] = [index, op === 're'];
      else if (op !== 'W' && op !== 'W*' && op !== 'h') isRectangle = false;
      path.add(operation, state.ctm);
      clips ||= op === 'W' || op === 'W*';
    } else if (PAINTING.has(op)) {
      const { fill, strokes } = PAINTING.get(op) ?? {};
      const { rect } = path;
      const ground =
        isRectangle && fill && !state.fill.pattern ? lightOf(state.fill.kind, state.fill.values) : undefined;
      const isFlat = !!fill && rect[2] - rect[0] > 3 && rect[3] - rect[1] > 3;
      if (fill || strokes)
        add('path', pathStart, index, rect, { covers: isFlat, isRectangle, ...(ground && { ground }) });
      if (clips) state = { ...state, clip: intersect(state.clip, rect) ?? NOWHERE };
      [path, pathStart, clips, isRectangle] = [new PathBounds(), -1, false, false];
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
    } else if (op === 'Tr') state = { ...state, mode: x };
    else if (op === 'TL') state = { ...state, leading: x };
    else if (op === 'Tm') [line, reach] = [matrixIn(operation) ?? IDENTITY, 0];
    else if (op === 'Td' || op === 'TD' || op === 'T*' || op === "'" || op === '"') {
      if (op === 'TD') state = { ...state, leading: -y };
      const move =
        op === 'Td' || op === 'TD' ? ([1, 0, 0, 1, x, y] as const) : ([1, 0, 0, 1, 0, -state.leading] as const);
      [line, reach] = [multiplyMatrices(move, line), 0];
    }
    if (TEXTS.has(op)) showText(index, args);
    else if (op === 'BI') add('picture', index, index, unitBox(state.ctm));
    else if (op === 'sh') add('shading', index, index, state.clip);
    else if (op === 'Do' && isName(name)) {
      const drawn = streamAt(dictAt(resources, 'XObject'), name.v);
      if (!drawn) continue;
      const isImage = nameAt(drawn.dict, 'Subtype') === 'Image';
      const isVeiled = isVeil(state.veil) || (isImage && isSoft(drawn));
      add('picture', index, index, isImage ? unitBox(state.ctm) : state.clip, { isVeiled });
    }
  }
  return units;
}
