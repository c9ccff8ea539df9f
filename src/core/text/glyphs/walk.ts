import { type ContentOp, isName, isNumber } from '../../content/operands';
import { changedPaint, type Paint, PLAIN_PAINT } from '../../content/paints';
import { matrixIn } from '../../content/spaces';
import { IDENTITY, type Matrix } from '../../geometry/geometry';
import type { PDFDict } from '../../pdf/pdflib';
import type { FontInfo } from '../../pdfFonts/fontInfo';
import type { ContentText, FragmentStyle } from '../pageText';
import { type Marks, openMark } from './markedContent';

/** What `q` saves, as far as text depends on it. */
export interface GraphicsState extends Pick<FragmentStyle, 'fontKey' | 'size' | 'tc' | 'tw' | 'tz' | 'ts'> {
  /** Without the clips that paths make: nobody follows these while text is read. */
  paint: Paint;
  font: FontInfo | null;
  /** The leading. */
  tl: number;
}

export const INITIAL_STATE: Readonly<GraphicsState> = {
  paint: PLAIN_PAINT,
  fontKey: '',
  font: null,
  size: 0,
  tc: 0,
  tw: 0,
  tz: 100,
  tl: 0,
  ts: 0,
};

/** Where the reading of one content stands. Nothing of it flows back from a form to its caller. */
export interface Walk {
  readonly content: ContentText;
  readonly resources: PDFDict | undefined;
  /** Only for a form. */
  readonly caller: Walk | undefined;
  state: GraphicsState;
  readonly saved: { state: GraphicsState; textMatrix: Matrix }[];
  textMatrix: Matrix;
  lineMatrix: Matrix;
  /** A `Q` has come after a move of the pen: some readers take that move back, others don't. */
  penInDoubt: boolean;
  marks: Marks;
}

export const startWalk = (
  content: ContentText,
  resources: PDFDict | undefined,
  state: GraphicsState,
  caller?: Walk,
): Walk => ({
  content,
  resources,
  caller,
  state,
  saved: [],
  textMatrix: IDENTITY,
  lineMatrix: IDENTITY,
  penInDoubt: false,
  marks: {},
});

/** The matrix after a move in its own space. */
export const translated = (m: Matrix, x: number, y: number): Matrix => [
  m[0],
  m[1],
  m[2],
  m[3],
  x * m[0] + y * m[2] + m[4],
  x * m[1] + y * m[3] + m[5],
];

const SETTINGS = { Tc: 'tc', Tw: 'tw', TL: 'tl', Ts: 'ts' } as const;

/** What an operation does to the state, the text matrices and the marked content, before it draws anything. */
export function changeState(walk: Walk, operation: ContentOp) {
  const { op, args } = operation;
  const { state } = walk;
  switch (op) {
    case 'q':
      walk.saved.push({ state: { ...state }, textMatrix: walk.textMatrix });
      break;
    case 'Q': {
      const saved = walk.saved.pop() ?? walk;
      walk.state = saved.state;
      walk.penInDoubt ||= saved.textMatrix !== walk.textMatrix;
      break;
    }
    case 'BMC':
    case 'BDC':
      walk.marks = openMark(walk.marks, op === 'BDC' ? args[1] : undefined, walk.resources);
      break;
    case 'EMC':
      walk.marks = walk.marks.outer ?? walk.marks;
      break;
    case 'Tf':
      if (isName(args[0]) && isNumber(args[1])) state.size = args[1];
      break;
    case 'Tc':
    case 'Tw':
    case 'TL':
    case 'Ts':
      state[SETTINGS[op]] = args.find(isNumber) ?? 0;
      break;
    case 'Tz':
      state.tz = args.find(isNumber) ?? 100;
      break;
    case 'BT':
    case 'Tm': {
      const matrix = op === 'BT' ? IDENTITY : matrixIn(operation);
      if (matrix) startLine(walk, matrix);
      walk.penInDoubt = false;
      break;
    }
    case 'Td':
    case 'TD': {
      const [x = 0, y = 0] = args.filter(isNumber);
      if (op === 'TD') state.tl = -y;
      startLine(walk, translated(walk.lineMatrix, x, y));
      break;
    }
    case 'T*':
    case "'":
    case '"':
      if (op === '"') [state.tw = 0, state.tc = 0] = args.filter(isNumber);
      startLine(walk, translated(walk.lineMatrix, 0, -state.tl));
      break;
    default:
      state.paint = changedPaint(state.paint, operation, walk.resources);
  }
}

function startLine(walk: Walk, matrix: Matrix) {
  walk.lineMatrix = matrix;
  walk.textMatrix = matrix;
}
