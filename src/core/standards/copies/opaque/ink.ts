import type { FillSetting } from '../../../content/fill';
import { isName, isNumber } from '../../../content/operands';
import { formatName, formatOperand } from '../../../content/writeContent';
import { type Kind, spaceOf } from '../../../grayscale/spaces';

/** The colour in which something is filled or drawn, as content sets it. */
export interface Ink {
  kind: Kind;
  /** As content names it. */
  space: string;
  values: readonly number[];
  pattern?: string | undefined;
  /** The operators that choose it. */
  written: string;
  /** The operator that sets the values. */
  op: string;
}

/** The values of a colour space that was just chosen (ISO 32000-1, 8.6.8). */
const FIRST: Readonly<Record<Kind, readonly number[]>> = {
  gray: [0],
  rgb: [0, 0, 0],
  lab: [0, 0, 0],
  cmyk: [0, 0, 0, 1],
  other: [1],
};

export function inkOf({ by: { op, args }, space, resources }: FillSetting, use: 'fill' | 'stroke'): Ink {
  const forUse = (operator: string) => (use === 'fill' ? operator : operator.toUpperCase());
  const kind = spaceOf(space, resources);
  const chosen = `${formatName(space)} ${forUse('cs')}`;
  if (op === 'cs') return { kind, space, values: FIRST[kind], written: chosen, op: forUse('scn') };
  const set = [...args.map(formatOperand), forUse(op)].join(' ');
  return {
    kind,
    space,
    values: args.filter(isNumber),
    pattern: args.find(isName)?.v,
    written: op.startsWith('sc') ? `${chosen} ${set}` : set,
    op: forUse(op),
  };
}
