import { isRegular } from '../pdf/file/byteClasses';
import { Scanner } from '../pdf/file/scanner';
import { findInlineImageData, findInlineImageEnd } from './inlineImage';
import { type ContentOp, isName, type Operand, type StringOperand } from './operands';

const [OPEN_STRING, CLOSE_STRING, LESS, GREATER, OPEN_ARRAY, CLOSE_ARRAY, OPEN_BRACE, CLOSE_BRACE, SLASH] = Array.from(
  '()<>[]{}/',
  character => character.charCodeAt(0),
);

const EI = 0x4549;

/** Of tokens other than numbers, which count an eighth: more than the largest maps have, less than a page can hold. */
const MAX_TOKENS = 8_000_000;

const NO_OPERANDS: readonly Operand[] = Object.freeze([]);

class Operation implements ContentOp {
  constructor(
    readonly op: string,
    readonly args: readonly Operand[],
    readonly start: number,
    readonly end: number,
  ) {}
}

class StringValue implements StringOperand {
  readonly t = 'str';
  constructor(readonly v: Uint8Array) {}
}

/** An array or dictionary that is not closed yet. */
interface Container {
  isDict: boolean;
  /** Where its items begin among the values. */
  first: number;
}

/**
 * The operations of a content stream or a CMap. Never fails: what can't be placed is passed over, and `onDamage` is
 * told when that may have been an operation.
 */
export function parseContent(data: Uint8Array, onDamage?: () => void): ContentOp[] {
  const scanner = new Scanner(data);
  const ops: ContentOp[] = [];
  /** The pending operands, followed by the items of the open containers. */
  const values: Operand[] = [];
  const containers: Container[] = [];
  let start = 0;
  let tokens = 0;

  function open(isDict: boolean) {
    scanner.at += isDict ? 2 : 1;
    containers.push({ isDict, first: values.length });
  }

  function close(isDict: boolean) {
    scanner.at += isDict ? 2 : 1;
    const container = containers.pop();
    if (!container) return;
    const items = values.splice(container.first);
    if (container.isDict === isDict) values.push(isDict ? dictionaryOf(items) : items);
    else onDamage?.();
  }

  function word() {
    const op = scanner.word();
    if (op === 'true' || op === 'false') values.push(op === 'true');
    else if (op === 'null') values.push(null);
    else if (containers.length > 0) onDamage?.();
    else if (op === 'BI') inlineImage();
    else ops.push(new Operation(op, values.length > 0 ? values.splice(0) : NO_OPERANDS, start, scanner.at));
  }

  function inlineImage() {
    scanner.at = findInlineImageEnd(data, findInlineImageData(data, scanner.at));
    if (scanner.at === data.length && scanner.peek(-2) * 256 + scanner.peek(-1) !== EI) onDamage?.();
    values.length = 0;
    ops.push({ op: 'BI', args: NO_OPERANDS, start, end: scanner.at });
  }

  for (let byte = scanner.nextByte(); byte >= 0 && tokens < MAX_TOKENS; byte = scanner.nextByte()) {
    if (values.length === 0 && containers.length === 0) start = scanner.at;

    const number = isRegular(byte) ? scanner.number() : Number.NaN;
    tokens += Number.isNaN(number) ? 1 : 1 / 8;
    if (!Number.isNaN(number)) values.push(number);
    else if (byte === OPEN_STRING) values.push(new StringValue(scanner.literalString()));
    else if (byte === SLASH) values.push({ t: 'name', v: scanner.name() });
    else if (byte === OPEN_ARRAY) open(false);
    else if (byte === CLOSE_ARRAY) close(false);
    else if (byte === LESS && scanner.peek(1) === LESS) open(true);
    else if (byte === GREATER && scanner.peek(1) === GREATER) close(true);
    else if (byte === LESS) values.push(new StringValue(scanner.hexString()));
    else if (byte === GREATER || byte === CLOSE_STRING || byte === OPEN_BRACE || byte === CLOSE_BRACE) scanner.at++;
    else word();
  }
  // A string that is never closed has taken in all that followed it.
  if (tokens >= MAX_TOKENS || values.some(value => typeof value === 'object')) onDamage?.();
  return ops;
}

function dictionaryOf(items: readonly Operand[]): Operand {
  const entries = new Map<string, Operand>();
  for (let index = 0; index + 1 < items.length; index += 2) {
    const key = items[index];
    if (isName(key)) entries.set(key.v, items[index + 1] as Operand);
  }
  return { t: 'dict', v: entries };
}
