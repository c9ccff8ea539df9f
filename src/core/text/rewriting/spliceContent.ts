import { joinBytes } from '../../../shared/joinBytes';
import { type ContentOp, isName } from '../../content/operands';
import { parseContent } from '../../content/parseContent';
import type { PDFDict } from '../../pdf/pdflib';
import { latin1, latin1Bytes } from '../../pdf/strings';
import { drawnStream } from '../glyphs/holdsText';
import type { ContentText } from '../pageText';
import { isPath, isQuiet, type QuietStep, settleStates } from './settleStates';

/** An operation of `data` that draws nothing by itself. */
export function quietStep({ op, args, start, end }: ContentOp, data: Uint8Array, resources?: PDFDict): QuietStep {
  const [name] = args;
  const isPlaced = isPath({ op }) || (op === 'gs' && isName(name) && !!drawnStream(op, name.v, resources));
  return { op, args, isPlaced, written: latin1(data.subarray(start, end)) };
}

/**
 * The content with other operations in the place of some, by their index, or between two; an empty text takes one out.
 * What was set for these alone goes with them, all else stays byte for byte. Nothing is left open but states; a Q too many,
 * which readers pass over, would close a state around the content and goes.
 */
export function spliceContent(
  { data, ops, resources }: Pick<ContentText, 'data' | 'ops' | 'resources'>,
  replacements?: ReadonlyMap<number, string>,
) {
  const texts = new Map(replacements);
  const parts: Uint8Array[] = [];
  let copied = 0;
  /** Where the operations begin that have drawn nothing yet, and whether some of them are replaced. */
  let quietFrom = 0;
  let isChanged = false;
  let draws = false;
  let [depth, marks, inText] = [0, 0, false];

  function put(text: string, from: number, to: number) {
    // Writers pack operations without a space between them.
    parts.push(data.subarray(copied, from), latin1Bytes(` ${text} `));
    copied = to;
  }

  /** No generator: a local one keeps all that it sees, here each page, until the engine next sweeps its whole memory. */
  function quietSteps(to: number): QuietStep[] {
    return ops.slice(quietFrom, to).flatMap((operation, rank) => {
      const text = texts.get(quietFrom + rank);
      if (text === undefined) return quietStep(operation, data, resources);
      const source = latin1Bytes(text);
      return parseContent(source).map(step => quietStep(step, source, resources));
    });
  }

  function settle(to: number, isEnd = false) {
    const start = ops[quietFrom]?.start ?? data.length;
    const end = ops[to]?.start ?? data.length;
    if (isChanged) put(settleStates(quietSteps(to), isEnd), start, end);
    isChanged = false;
  }

  function putAfter(index: number) {
    const text = texts.get(index + 0.5);
    if (text === undefined) return;
    settle(index + 1);
    const next = ops[index + 1]?.start ?? data.length;
    put(text, next, next);
    quietFrom = index + 1;
    draws = true;
  }

  for (const [index, operation] of ops.entries()) {
    putAfter(index - 1);
    const { op } = operation;
    if (op === 'q') depth++;
    else if (op === 'Q' && depth-- === 0) {
      depth = 0;
      texts.set(index, '');
    } else if (op === 'BMC' || op === 'BDC') marks++;
    else if (op === 'EMC') marks = Math.max(marks - 1, 0);
    else if (op === 'BT' || op === 'ET') inText = op === 'BT';

    const text = texts.get(index);
    if (text === undefined ? isQuiet(operation) : parseContent(latin1Bytes(text)).every(isQuiet)) {
      isChanged ||= text !== undefined;
      continue;
    }
    settle(index);
    if (text !== undefined) put(text, operation.start, operation.end);
    quietFrom = index + 1;
    draws = true;
  }
  putAfter(ops.length - 1);
  settle(ops.length, true);
  put(`${inText ? 'ET ' : ''}${'EMC '.repeat(marks)}`, data.length, data.length);
  return { data: joinBytes(parts), draws };
}
