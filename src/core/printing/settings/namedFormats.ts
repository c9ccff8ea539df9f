import { between, isRecord } from '../../../shared/json';
import { BOUNDS, type PrintLayoutSettings } from './layoutSettings';

export type Sides = readonly [width: number, height: number];

/** Sheets that the user has given a name, in millimetres. */
export type NamedFormats = ReadonlyMap<string, Sides>;

const LONGEST_NAME = 40;

export const formatName = (name: string) => name.replace(/\s+/g, ' ').trim().slice(0, LONGEST_NAME).trimEnd();

const { min, max } = BOUNDS.customW;
const isSide = between(min, max);
const isPair = (value: unknown): value is Sides =>
  Array.isArray(value) && value.length === 2 && value.every(side => isSide(side));

/** What is sound of formats that come from a file or from the storage. */
export function cleanFormats(raw: unknown): NamedFormats {
  const formats = new Map<string, Sides>();
  for (const [given, sides] of isRecord(raw) ? Object.entries(raw) : []) {
    const name = formatName(given);
    if (name && isPair(sides)) formats.set(name, sides);
  }
  return formats;
}

/** The name of the format that the chosen sheet has. */
export function formatInForce({ sheet, customName, customW, customH }: PrintLayoutSettings, formats: NamedFormats) {
  const [width, height] = formats.get(customName) ?? [];
  return sheet === 'custom' && width === customW && height === customH ? customName : undefined;
}
