/** Without its slash and with its "#" escapes decoded; one character for each byte. */
export interface NameOperand {
  t: 'name';
  v: string;
}
/** Literal or hexadecimal. The bytes may be a view of the content: they are not to be changed. */
export interface StringOperand {
  t: 'str';
  v: Uint8Array;
}
export interface DictOperand {
  t: 'dict';
  v: Map<string, Operand>;
}
export type Operand = number | boolean | null | NameOperand | StringOperand | DictOperand | Operand[];

/** An operator with its operands. Writers cut the content at `start` and `end`. */
export interface ContentOp {
  /** "BI" stands for a whole inline image. */
  op: string;
  args: readonly Operand[];
  /** Offset of the first operand, or of the operator when it has none. */
  start: number;
  /** Offset just after the operator. */
  end: number;
}

const tagOf = (operand: Operand | undefined) =>
  typeof operand === 'object' && operand !== null && !Array.isArray(operand) ? operand.t : undefined;

export const isNumber = (operand: Operand | undefined): operand is number => typeof operand === 'number';
export const isName = (operand: Operand | undefined): operand is NameOperand => tagOf(operand) === 'name';
export const isString = (operand: Operand | undefined): operand is StringOperand => tagOf(operand) === 'str';
export const isDict = (operand: Operand | undefined): operand is DictOperand => tagOf(operand) === 'dict';
