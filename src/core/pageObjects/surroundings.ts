import { type ContentOp, isNumber } from '../content/operands';
import { parseContent } from '../content/parseContent';
import { CONSTRUCTING, PAINTING } from '../content/paths';
import { operator } from '../content/writeContent';
import { latin1Bytes } from '../pdf/strings';
import type { ContentText } from '../text/pageText';
import { isMark, isPath, isQuiet, type QuietStep, settleStates } from '../text/rewriting/settleStates';
import { quietStep } from '../text/rewriting/spliceContent';

/** What is in force where an operation stands: who draws it elsewhere must set it again. */
export interface Surroundings {
  /** The marks that are open there, from the outermost. */
  marks: readonly ContentOp[];
  /** How many states are. */
  depth: number;
  /** The operations that lead there from where a page begins, with the open states and the clips. */
  state: string;
  /** The same in a single state, and without the clips. */
  look: string;
  /** A soft mask is in force, which has its own place on the page. */
  isMasked: boolean;
}

/** For the operations with these indexes. */
export function readSurroundings(
  { data: content, ops, resources }: ContentText,
  wanted: Iterable<number>,
): ReadonlyMap<number, Surroundings> {
  const found = new Map<number, Surroundings>();
  const marks: ContentOp[] = [];
  let [depth, state, reached] = [0, '', 0];

  function stepsIn(text: string) {
    const data = latin1Bytes(text);
    return parseContent(data).map(step => quietStep(step, data, resources));
  }

  function stepsTo(end: number): QuietStep[] {
    const steps = stepsIn(state);
    let [pathStart, clips] = [-1, false];
    for (let index = reached; index < end; index++) {
      const operation = ops[index] as ContentOp;
      const { op, args } = operation;
      if (CONSTRUCTING.has(op)) {
        if (pathStart < 0) pathStart = index;
        clips ||= op === 'W' || op === 'W*';
      } else if (PAINTING.has(op)) {
        if (clips) for (const step of ops.slice(pathStart, index)) steps.push(quietStep(step, content, resources));
        if (clips) steps.push({ op: 'n', args: [], written: 'n' });
        [pathStart, clips] = [-1, false];
      } else if (op === 'BMC' || op === 'BDC') marks.push(operation);
      else if (op === 'EMC') marks.pop();
      else if (op === 'TD' || op === '"') {
        // They set what other operators set too.
        const [first = 0, second = 0] = args.filter(isNumber);
        const set = op === 'TD' ? operator('TL', -second) : `${operator('Tw', first)} ${operator('Tc', second)}`;
        for (const step of stepsIn(set)) steps.push(step);
      } else if (op !== 'Q' || depth > 0) {
        // Readers pass over a Q that closes nothing.
        depth += Number(op === 'q') - Number(op === 'Q');
        if (isQuiet(operation) && !isMark(operation)) steps.push(quietStep(operation, content, resources));
      }
    }
    return steps;
  }

  for (const index of [...wanted].sort((a, b) => a - b)) {
    state = settleStates(stepsTo(index), false);
    reached = index;
    const look = stepsIn(state).filter(step => step.op !== 'q' && !isPath(step));
    const isMasked = look.some(step => step.isPlaced);
    found.set(index, { marks: [...marks], depth, state, look: settleStates(look, false), isMasked });
  }
  return found;
}
