import { joinBytes } from '../../shared/joinBytes';
import { type ContentOp, isName, type Operand } from '../content/operands';
import { parseContent } from '../content/parseContent';
import { PAINTING } from '../content/paths';
import { formatOperand } from '../content/writeContent';
import { dictAt, dictOf, entryAt, objectAt } from '../pdf/objects';
import type { PDFDict, PDFObject } from '../pdf/pdflib';
import { numbersAround } from '../redaction/silenceMarks';
import { showsText } from '../text/glyphs/holdsText';
import { isQuiet } from '../text/rewriting/settleStates';
import { spliceContent } from '../text/rewriting/spliceContent';
import { withoutSpokenTexts } from '../text/rewriting/spokenTexts';
import { type Verdict, type VerdictOf, verdictsIn } from './settledGroups';

export interface FinalContent {
  data: Uint8Array<ArrayBuffer>;
  /** The numbers of the tagged content that has lost something. */
  lost: Set<number>;
  hasLost: boolean;
  /** The content has lost letters among others. */
  hasLostText: boolean;
}

/**
 * Content without the marks of the layers that are final, and without what the hidden ones draw. Colours, clips and
 * places that were set there stay as far as what follows needs them. Nothing when no layer of it is final.
 */
export function finalContent(
  data: Uint8Array,
  resources: PDFDict | undefined,
  verdictOf: VerdictOf,
): FinalContent | undefined {
  const ops = parseContent(data);
  const { marks, inside } = findFinal(ops, resources, verdictOf);
  if (marks.length + inside.length === 0) return undefined;
  if (inside.length === 0)
    return { data: withoutOperations(data, marks), lost: new Set(), hasLost: false, hasLostText: false };

  const replacements = new Map<number, string>();
  const painting = inside.filter(index => !isQuiet(ops[index] as ContentOp));
  const content = { id: '', data, ops, opText: new Map(), path: [], ...(resources && { resources }) };
  for (const [index, by] of withoutSpokenTexts(content, new Set(painting))) replacements.set(index, by);
  for (const index of inside) {
    const by = unpainted(ops[index] as ContentOp);
    if (by !== undefined) replacements.set(index, by);
  }
  for (const { index } of marks) replacements.set(index, '');
  return {
    data: spliceContent(content, replacements).data,
    lost: numbersAround(content, new Set(painting)),
    hasLost: painting.length > 0,
    hasLostText: painting.some(index => showsText(ops[index] as ContentOp)),
  };
}

/** Forms and pictures may have a layer of their own. */
export const isHiddenObject = (object: PDFObject | undefined, verdictOf: VerdictOf) =>
  verdictOf(entryAt(dictOf(object), 'OC')) === false;

interface Mark {
  index: number;
  start: number;
  end: number;
}

/** The marks of final layers among operations, and all that the hidden ones hold. */
export function findFinal(ops: readonly ContentOp[], resources: PDFDict | undefined, verdictOf: VerdictOf) {
  const verdictBy = verdictsIn(resources, verdictOf);
  const drawings = dictAt(resources, 'XObject');
  const isHiddenDrawing = ({ op, args: [name] }: ContentOp) =>
    op === 'Do' && isName(name) && isHiddenObject(objectAt(drawings, name.v), verdictOf);
  const isLayer = ({ op, args: [tag, group] }: ContentOp) =>
    op === 'BDC' && isName(tag) && tag.v === 'OC' && isName(group);

  const marks: Mark[] = [];
  /** All operations in hidden layers. */
  const inside: number[] = [];
  const open: Verdict[] = [];
  let hidden = 0;
  for (const [index, operation] of ops.entries()) {
    const { op, args, start, end } = operation;
    if (op === 'BMC' || op === 'BDC') {
      const verdict = isLayer(operation) ? verdictBy((args[1] as { v: string }).v) : undefined;
      open.push(verdict);
      if (verdict !== undefined) marks.push({ index, start, end });
      else if (hidden) inside.push(index);
      if (verdict === false) hidden++;
    } else if (op === 'EMC') {
      if (open.length === 0) continue;
      const verdict = open.pop();
      if (verdict === false) hidden--;
      if (verdict !== undefined) marks.push({ index, start, end });
      else if (hidden) inside.push(index);
    } else if (hidden || isHiddenDrawing(operation)) inside.push(index);
  }
  return { marks, inside };
}

/** What is left of an operation that must draw nothing; undefined when it never does. */
export function unpainted(operation: ContentOp): string | undefined {
  const { op, args } = operation;
  if (PAINTING.has(op)) return op === 'n' ? undefined : 'n';
  if (op === "'") return 'T*';
  if (op === '"') return `${formatAll(args.slice(0, 2), ['Tw', 'Tc'])} T*`;
  const isMark = op === 'BMC' || op === 'BDC' || op === 'EMC' || op === 'MP' || op === 'DP';
  return isMark || !isQuiet(operation) ? '' : undefined;
}

const formatAll = (operands: readonly Operand[], operators: readonly string[]) =>
  operands.map((operand, index) => `${formatOperand(operand)} ${operators[index]}`).join(' ');

function withoutOperations(data: Uint8Array, cuts: readonly Mark[]): Uint8Array<ArrayBuffer> {
  const parts: Uint8Array[] = [];
  let copied = 0;
  for (const { start, end } of cuts) {
    parts.push(data.subarray(copied, start), SPACE);
    copied = end;
  }
  return joinBytes([...parts, data.subarray(copied)]);
}
const SPACE = Uint8Array.of(32);
