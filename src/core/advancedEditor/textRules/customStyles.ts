import { compact } from '../../../shared/compact';
import { between, type Check, isRecord, oneOf } from '../../../shared/json';
import type { Rgb } from '../../geometry/color';

const ALIGN_VALUES = ['left', 'center', 'right', 'justify', 'distribute', 'distributeChars'] as const;
export type ParagraphAlign = (typeof ALIGN_VALUES)[number];

/** A paragraph style that the user has made. What it doesn't name stays as the paragraph has it. Lengths are points. */
export interface CustomStyle {
  id: string;
  name: string;
  family?: string;
  size?: number;
  indent?: number;
  rightIndent?: number;
  firstIndent?: number;
  spaceBefore?: number;
  spaceAfter?: number;
  /** A multiple of the size. */
  lineHeight?: number;
  bold?: boolean;
  italic?: boolean;
  underline?: boolean;
  color?: Rgb;
  align?: ParagraphAlign;
}

export const MOST_NAME = 60;

const isFlag = oneOf([true, false]);

/** In the order in which they are stored. */
const FIELDS: Readonly<Record<Exclude<keyof CustomStyle, 'id' | 'name'>, Check>> = {
  family: value => typeof value === 'string' && value.trim() !== '',
  size: between(1, 500),
  indent: between(0, 400),
  rightIndent: between(0, 400),
  firstIndent: between(-400, 400),
  spaceBefore: between(0, 400),
  spaceAfter: between(0, 400),
  lineHeight: between(0.5, 5),
  bold: isFlag,
  italic: isFlag,
  underline: isFlag,
  color: value => Array.isArray(value) && value.length === 3 && value.every(between(0, 1)),
  align: oneOf(ALIGN_VALUES),
};

/** What was stored; what is no style, or no value of one, is left out. */
export function parseCustomStyles(stored: unknown): CustomStyle[] {
  if (!Array.isArray(stored)) return [];
  return stored.flatMap((entry: unknown) => {
    if (!isRecord(entry) || typeof entry.id !== 'string' || typeof entry.name !== 'string') return [];
    const name = entry.name.trim().slice(0, MOST_NAME);
    const sound = Object.entries(FIELDS).map(([key, check]) => [key, check(entry[key]) ? entry[key] : undefined]);
    return name ? (compact({ id: entry.id, name, ...Object.fromEntries(sound) }) as CustomStyle) : [];
  });
}
