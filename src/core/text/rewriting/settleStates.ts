import { FILLING } from '../../content/fill';
import { type ContentOp, isName } from '../../content/operands';
import { CONSTRUCTING } from '../../content/paths';
import { changedSpace, matrixIn } from '../../content/spaces';
import { formatExact } from '../../content/writeContent';
import { IDENTITY } from '../../geometry/geometry';

/** An operation that draws nothing by itself, as it is to be written. */
export interface QuietStep extends Pick<ContentOp, 'op' | 'args'> {
  written: string;
  /** For such an operator it counts in which coordinates it stands: a path, or a soft mask. */
  isPlaced?: boolean;
}

/** What each setting replaces. */
const SETTINGS: Readonly<Record<string, string>> = {
  ...Object.fromEntries('w J j M d ri i Tc Tw Tz TL Ts Tr Tf gs'.split(' ').map(op => [op, op])),
  ...Object.fromEntries(
    FILLING.flatMap(op => {
      const part = op.startsWith('sc') ? ' colour' : '';
      return [
        [op, `fill${part}`],
        [op.toUpperCase(), `stroke${part}`],
      ];
    }),
  ),
};
const PATH = new Set([...CONSTRUCTING, 'n']);
/** What holds beyond a Q. */
const MARKS = new Set('BT ET Td TD T* Tm BMC BDC EMC MP DP BX EX'.split(' '));

export const isQuiet = ({ op }: Pick<ContentOp, 'op'>) =>
  Object.hasOwn(SETTINGS, op) || PATH.has(op) || MARKS.has(op) || op === 'q' || op === 'Q' || op === 'cm';
export const isPath = ({ op }: Pick<ContentOp, 'op'>) => PATH.has(op);
export const isMark = ({ op }: Pick<ContentOp, 'op'>) => MARKS.has(op);

/**
 * The shortest way to the state that these steps lead to. What was drawn between them is gone: their single moves and
 * scales would still tell how wide it was. `isEnd`: nothing is drawn after them.
 */
export function settleStates(steps: Iterable<QuietStep>, isEnd: boolean): string {
  const closing: QuietStep[] = [];
  /** Of each state that these steps have opened, after the one in which they begin. */
  let levels: QuietStep[][] = [[]];
  for (const step of steps) {
    if (step.op === 'q') levels.push([]);
    else if (step.op === 'Q') {
      const marks = levels.pop()?.filter(isMark) ?? [];
      const outer = levels.at(-1);
      if (outer) for (const mark of marks) add(outer, mark);
      else {
        closing.push(...marks, step);
        levels = [[]];
      }
    } else add(levels.at(-1) as QuietStep[], step);
  }
  const opening = levels.map(level => (isEnd ? level.filter(isMark) : level).map(step => step.written));
  return [
    ...closing.map(step => step.written),
    ...opening.flatMap((level, index) => (index ? ['q', ...level] : level)),
  ].join(' ');
}

function add(level: QuietStep[], step: QuietStep) {
  switch (step.op) {
    case 'cm':
      return addMatrix(level, step);
    case 'ET':
      return close(level, step, ['BT']);
    case 'EMC':
      return close(level, step, ['BMC', 'BDC']);
    case 'n':
      return endPath(level, step);
  }
  const set = settingOf(step);
  if (set) {
    const replaced = (other: QuietStep) => settingOf(other) === set || settingOf(other) === `${set} colour`;
    for (let index = level.length - 1; index >= 0; index--) {
      const other = level[index] as QuietStep;
      // The line has moved by the leading that was in force.
      if (set === 'TL' && other.op === 'T*') break;
      if (replaced(other)) level.splice(index, 1);
    }
  }
  level.push(step);
}

/** Parameters by their name: others may set something else. */
const settingOf = ({ op, args: [name] }: QuietStep) => (op === 'gs' && isName(name) ? `gs ${name.v}` : SETTINGS[op]);

function addMatrix(level: QuietStep[], step: QuietStep) {
  const index = level.findLastIndex(other => other.op === 'cm' || other.isPlaced);
  const before = level[index];
  if (before?.op !== 'cm') return void level.push(step);
  level.splice(index, 1);
  const args = changedSpace(step, matrixIn(before) ?? IDENTITY);
  level.push({ op: 'cm', args, written: `${args.map(formatExact).join(' ')} cm` });
}

/** With nothing left in it, what it closes goes too. */
function close(level: QuietStep[], step: QuietStep, openers: readonly string[]) {
  const index = level.findLastIndex(isMark);
  if (openers.includes(level[index]?.op ?? '')) level.splice(index, 1);
  else level.push(step);
}

/** A path that neither paints nor clips leaves nothing. */
function endPath(level: QuietStep[], step: QuietStep) {
  const start = level.findLastIndex(other => !isPath(other) || other.op === 'n') + 1;
  if (level.findLastIndex(({ op }) => op === 'W' || op === 'W*') >= start) level.push(step);
  else level.length = start;
}
