import { clamp } from '../../shared/clamp';
import type { Rgb } from '../geometry/color';
import { asList, asName, asStream, dictAt, dictOf, numberAt, numbersAt, objectAt } from '../pdf/objects';
import type { PDFDict, PDFObject, PDFStream } from '../pdf/pdflib';
import { readableBytes } from '../pdf/streams/streamBytes';
import type { TextFill } from '../text/pageText';
import { type ContentOp, isName, isNumber } from './operands';
import { formatName, formatNumber } from './writeContent';

/** The operation that has set the fill last. Its colour is worked out only when text is drawn with it. */
export interface FillSetting {
  by: Pick<ContentOp, 'op' | 'args'>;
  space: string;
  /** In which `space` is a name. */
  resources: PDFDict | undefined;
  fill?: TextFill;
}

/** The operators that set the fill. Those of the same name in capitals set the colour of lines. */
export const FILLING = ['g', 'rg', 'k', 'cs', 'sc', 'scn'];

const DEVICE_SPACES: Readonly<Record<string, string>> = { g: 'DeviceGray', rg: 'DeviceRGB', k: 'DeviceCMYK' };
/** What stands in for missing operands. */
const DEFAULTS: Readonly<Record<string, number[]>> = { g: [0], rg: [0, 0, 0], k: [0, 0, 0, 1] };
const BLACK: Rgb = [0, 0, 0];

export const INITIAL_FILL: FillSetting = { by: { op: 'g', args: [0] }, space: 'DeviceGray', resources: undefined };

/** The fill after one of the `FILLING`. It stays the same record where the colour does: many programs set it for each line. */
export function setFill(before: FillSetting, by: FillSetting['by'], resources: PDFDict | undefined): FillSetting {
  if (before.by.op === by.op && isSameColor(before.by.args, by.args)) return before;
  if (by.op !== 'cs') return { by, space: DEVICE_SPACES[by.op] ?? before.space, resources: before.resources };
  const [name] = by.args;
  return isName(name) ? { by, space: name.v, resources } : before;
}

const isSameColor = (before: ContentOp['args'], after: ContentOp['args']) =>
  before.length === after.length && after.every((value, at) => isNumber(value) && value === before[at]);

/** Text of a form may be written again in the page's own content, where the form's colour spaces have no name. */
export function fillOf(setting: FillSetting, inForm: boolean): TextFill {
  setting.fill ??= describe(setting);
  const { ops, rgb } = setting.fill;
  return inForm && ops.includes('/') ? { ops: `${rgb.map(formatNumber).join(' ')} rg`, rgb } : setting.fill;
}

/** The colour of a text as one for strokes; black where only a reader could tell. */
export const strokeOf = (fill: string) =>
  /^[\d. -]+(?:g|rg|k)$/.test(fill)
    ? fill.toUpperCase()
    : fill.replace(/(?<=\s)(?:cs|scn?)(?=\s|$)/g, op => op.toUpperCase());

function describe({ by: { op, args }, space, resources }: FillSetting): TextFill {
  const numbers = args.filter(isNumber);
  const values = DEFAULTS[op]?.map((missing, index) => numbers[index] ?? missing);
  if (values)
    return { ops: `${values.map(formatNumber).join(' ')} ${op}`, rgb: rgbOf(kindOf(space, resources), values) };

  const chosen = `${formatName(space)} cs`;
  if (op === 'cs') return { ops: chosen, rgb: BLACK };
  const operands = args.map(arg => (isName(arg) ? formatName(arg.v) : isNumber(arg) ? formatNumber(arg) : ''));
  const rgb = spotColor(space, resources, numbers) ?? rgbOf(kindOf(space, resources), numbers);
  return { ops: `${chosen} ${operands.join(' ')} ${op}`, rgb };
}

type Kind = 'gray' | 'rgb' | 'cmyk' | 'tint';

const KINDS = new Map<string | undefined, Kind>([
  ...['DeviceGray', 'G', 'CalGray'].map(name => [name, 'gray'] as const),
  ...['DeviceRGB', 'RGB', 'CalRGB', 'Lab'].map(name => [name, 'rgb'] as const),
  ...['DeviceCMYK', 'CMYK'].map(name => [name, 'cmyk'] as const),
  ['Separation', 'tint'],
]);

const spaceAt = (resources: PDFDict | undefined, name: string) => objectAt(dictAt(resources, 'ColorSpace'), name);

const kindOf = (space: string, resources: PDFDict | undefined) =>
  KINDS.get(space) ?? kindOfSpace(spaceAt(resources, space));

function kindOfSpace(space: PDFObject | undefined): Kind | undefined {
  const [family, profile] = asList(space) ?? [space];
  if (asName(family) !== 'ICCBased') return KINDS.get(asName(family));
  const components = numberAt(asStream(profile)?.dict, 'N');
  return components === 1 ? 'gray' : components === 4 ? 'cmyk' : 'rgb';
}

/** Patterns and rare colour spaces have none that we know: they read as black. */
export const hasKnownColor = ({ by: { op }, space, resources }: FillSetting) =>
  !/^scn?$/.test(op) || kindOf(space, resources) !== undefined;

/** An ink of its own, by the colour that stands in for it on a screen (ISO 32000-1, 8.6.6.4). */
function spotColor(space: string, resources: PDFDict | undefined, [tint]: readonly number[]): Rgb | undefined {
  const [family, , standIn, transform] = asList(spaceAt(resources, space)) ?? [];
  if (asName(family) !== 'Separation' || tint === undefined) return undefined;
  const values = sampleAt(asStream(transform), tint) ?? shareOf(dictOf(transform), tint);
  return values && rgbOf(kindOfSpace(standIn), values);
}

/** Between the values of no ink and those of all. */
function shareOf(transform: PDFDict | undefined, tint: number) {
  const [none, full] = ['C0', 'C1'].map(key => numbersAt(transform, key));
  return full?.map((most = 0, index) => {
    const least = none?.[index] ?? 0;
    return least + tint * (most - least);
  });
}

/** Of a table of values from 0 to 1, as most programs write it (ISO 32000-1, 7.10.2). */
function sampleAt(table: PDFStream | undefined, tint: number) {
  const [length] = numbersAt(table?.dict, 'Size') ?? [];
  const colors = (numbersAt(table?.dict, 'Range')?.length ?? 0) / 2;
  if (!length || !colors || numberAt(table?.dict, 'BitsPerSample') !== 8) return undefined;
  const start = colors * Math.round(clamp(tint, 0, 1) * (length - 1));
  const sample = readableBytes(table)?.subarray(start, start + colors);
  return sample?.length === colors ? Array.from(sample, value => value / 255) : undefined;
}

function rgbOf(kind: Kind | undefined, [first, second, third, fourth]: readonly number[]): Rgb {
  if (first === undefined) return BLACK;
  if (kind === 'gray') return [first, first, first];
  if (kind === 'tint') return [1 - first, 1 - first, 1 - first];
  if (second === undefined || third === undefined) return BLACK;
  if (kind === 'rgb') return [first, second, third];
  if (kind !== 'cmyk' || fourth === undefined) return BLACK;
  return [(1 - first) * (1 - fourth), (1 - second) * (1 - fourth), (1 - third) * (1 - fourth)];
}
