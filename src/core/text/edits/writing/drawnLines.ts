import { fillOf, INITIAL_FILL, setFill } from '../../../content/fill';
import { type ContentOp, isNumber } from '../../../content/operands';
import { CONSTRUCTING, PAINTING, PathBounds } from '../../../content/paths';
import { changedSpace, innerSpace } from '../../../content/spaces';
import { IDENTITY, type Matrix, type Point, type Rect } from '../../../geometry/geometry';
import type { ContentText, PageText } from '../../pageText';
import { strokeOf } from '../letters/measure';

/** A thin line that the page draws level or upright: perhaps one under a text. */
export interface DrawnLine {
  /** What paints it: the id of its content, and the index there. */
  stream: string;
  op: number;
  /** Along its middle, in page space. */
  from: Point;
  to: Point;
  width: number;
  /** The operations that set its colour for a stroke. */
  color: string;
}

/** In points. */
const THICKEST = 3;

interface State {
  ctm: Matrix;
  fill: typeof INITIAL_FILL;
  stroke: typeof INITIAL_FILL;
  lineWidth: number;
  isDashed: boolean;
}

const START: State = { ctm: IDENTITY, fill: INITIAL_FILL, stroke: INITIAL_FILL, lineWidth: 1, isDashed: false };

const known = new WeakMap<PageText, readonly DrawnLine[]>();

export function drawnLines(text: PageText): readonly DrawnLine[] {
  const lines = known.get(text) ?? readLines(text);
  known.set(text, lines);
  return lines;
}

function readLines({ streams }: PageText): DrawnLine[] {
  const lines: DrawnLine[] = [];
  const callOf = ({ caller }: ContentText) => (caller ? `${caller.id}@${caller.op}` : '');
  const calls = new Set(Array.from(streams.values(), callOf));
  const states = new Map([['', START]]);
  // Every form comes after its caller.
  for (const content of streams.values()) {
    const around = states.get(callOf(content));
    if (!around) continue;
    const ctm = content.stream ? innerSpace(content.stream.dict, around.ctm) : around.ctm;
    readContent(content, { ...around, ctm }, lines, (op, state) => {
      const call = `${content.id}@${op}`;
      if (calls.has(call)) states.set(call, state);
    });
  }
  return lines;
}

function readContent(
  { id, ops, resources, caller }: ContentText,
  start: State,
  lines: DrawnLine[],
  tell: (op: number, state: State) => void,
) {
  const saved: State[] = [];
  let state = start;
  let path = new PathBounds();
  /** How many parts the path has, and whether it is anything but one straight line or box. */
  let parts = 0;
  let isOther = false;

  function paint(index: number, { fill, strokes }: { fill?: string; strokes?: boolean }) {
    const scale = Math.sqrt(Math.abs(state.ctm[0] * state.ctm[3] - state.ctm[1] * state.ctm[2]));
    if (parts !== 1 || isOther || !(fill || strokes) || (strokes && state.isDashed)) return;
    const line = lineIn(path.rect, strokes ? state.lineWidth * scale : 0);
    if (!line) return;
    const { ops } = fillOf(fill ? state.fill : state.stroke, caller !== undefined);
    lines.push({ stream: id, op: index, ...line, color: strokeOf(ops) });
  }

  for (const [index, operation] of ops.entries()) {
    const { op } = operation;
    const painting = PAINTING.get(op);
    if (painting) {
      paint(index, painting);
      [path, parts, isOther] = [new PathBounds(), 0, false];
    } else if (CONSTRUCTING.has(op)) {
      if (op === 'm' || op === 're') parts++;
      isOther ||= parts > 1 || op === 'W' || op === 'W*' || op === 'c' || op === 'v' || op === 'y';
      if (!isOther) path.add(operation, state.ctm);
    } else if (op === 'q') saved.push(state);
    else if (op === 'Q') state = saved.pop() ?? state;
    else if (op === 'Do') tell(index, state);
    else state = changed(state, operation, resources);
  }
}

function changed(state: State, operation: ContentOp, resources: ContentText['resources']): State {
  const { op, args } = operation;
  switch (op) {
    case 'cm':
      return { ...state, ctm: changedSpace(operation, state.ctm) };
    case 'w':
      return { ...state, lineWidth: args.find(isNumber) ?? 1 };
    case 'd':
      return { ...state, isDashed: Array.isArray(args[0]) && args[0].length > 0 };
    case 'g':
    case 'rg':
    case 'k':
    case 'cs':
    case 'sc':
    case 'scn':
      return { ...state, fill: setFill(state.fill, operation, resources) };
    case 'G':
    case 'RG':
    case 'K':
    case 'CS':
    case 'SC':
    case 'SCN':
      return { ...state, stroke: setFill(state.stroke, { ...operation, op: op.toLowerCase() }, resources) };
  }
  return state;
}

function lineIn([x1, y1, x2, y2]: Rect, pen: number): Pick<DrawnLine, 'from' | 'to' | 'width'> | undefined {
  const [width, height] = [x2 - x1, y2 - y1];
  const thickness = Math.min(width, height) + pen;
  if (!(thickness <= THICKEST && Math.max(width, height) > 2 * thickness)) return undefined;
  const [x, y] = [(x1 + x2) / 2, (y1 + y2) / 2];
  const [from, to]: [Point, Point] =
    width > height
      ? [
          [x1, y],
          [x2, y],
        ]
      : [
          [x, y1],
          [x, y2],
        ];
  return { from, to, width: thickness };
}
