import { type ContentOp, isName, isNumber, isString, type Operand } from './operands';

const KINDS: Readonly<Record<string, (operand: Operand | undefined) => boolean>> = {
  n: isNumber,
  '/': isName,
  s: isString,
  '[': operand => Array.isArray(operand) && operand.every(item => isNumber(item) || isString(item)),
};

/** The operators that decide where which glyph is drawn, with a letter for each operand. */
const PLACING = {
  cm: 'nnnnnn',
  Do: '/',
  gs: '/',
  Tf: '/n',
  Tc: 'n',
  Tw: 'n',
  Tz: 'n',
  TL: 'n',
  Ts: 'n',
  Td: 'nn',
  TD: 'nn',
  Tm: 'nnnnnn',
  Tj: 's',
  TJ: '[',
  "'": 's',
  '"': 'nns',
};

const OTHERS =
  `b B b* B* BDC BI BMC BT BX c cs CS d d0 d1 DP EMC ET EX f F f* g G h i j J k K l m M MP n q Q re rg RG ri
  s S sc SC scn SCN sh T* Tr v w W W* y`.split(/\s+/);

const OPERANDS = new Map([
  ...Object.entries(PLACING).map(([op, letters]) => [op, Array.from(letters, letter => KINDS[letter])] as const),
  ...OTHERS.map(op => [op, null] as const),
]);

/** The operators that show text. */
export const SHOWING: ReadonlySet<string> = new Set(['Tj', 'TJ', "'", '"']);

/** Those with which a line of text begins, wherever the last one has ended. */
export const LINE_STARTS: ReadonlySet<string> = new Set(['Td', 'TD', 'Tm', 'T*', "'", '"']);

/** Whether the format has such an operator. */
export const isOperator = (op: string) => OPERANDS.has(op);

/**
 * Whether all readers place text alike after this operation (ISO 32000-1, annex A). They don't after operands that are
 * missing or too many, nor after a word such as "12Tf" or "--5", which some of them take apart.
 */
export function isWellFormed({ op, args }: ContentOp): boolean {
  const kinds = OPERANDS.get(op);
  if (!kinds) return kinds === null;
  return args.length === kinds.length && kinds.every((isOfKind, index) => isOfKind?.(args[index]));
}
