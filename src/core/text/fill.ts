import { type ContentOp, isName, isNumber } from '../content/operands';
import { formatName, formatNumber } from '../content/writeContent';
import type { Rgb } from '../document/color';
import { asName, asStream, dictAt, listAt, nameAt, numberAt } from '../pdf/objects';
import type { PDFDict } from '../pdf/pdflib';
import type { TextFill } from './pageText';

/** The operation that has set the fill last. Its colour is worked out only when text is drawn with it. */
export interface FillSetting {
  by: Pick<ContentOp, 'op' | 'args'>;
  space: string;
  /** In which `space` is a name. */
  resources: PDFDict | undefined;
  fill?: TextFill;
}

const DEVICE_SPACES: Readonly<Record<string, string>> = { g: 'DeviceGray', rg: 'DeviceRGB', k: 'DeviceCMYK' };
/** What stands in for missing operands. */
const DEFAULTS: Readonly<Record<string, number[]>> = { g: [0], rg: [0, 0, 0], k: [0, 0, 0, 1] };
const BLACK: Rgb = [0, 0, 0];

export const INITIAL_FILL: FillSetting = { by: { op: 'g', args: [0] }, space: 'DeviceGray', resources: undefined };

/** After one of g, rg, k, cs, sc and scn. */
export function setFill(before: FillSetting, by: ContentOp, resources: PDFDict | undefined): FillSetting {
  if (by.op !== 'cs') return { by, space: DEVICE_SPACES[by.op] ?? before.space, resources: before.resources };
  const [name] = by.args;
  return isName(name) ? { by, space: name.v, resources } : before;
}

/** Text of a form may be written again in the page's own content, where the form's colour spaces have no name. */
export function fillOf(setting: FillSetting, inForm: boolean): TextFill {
  setting.fill ??= describe(setting);
  const { ops, rgb } = setting.fill;
  return inForm && ops.includes('/') ? { ops: `${rgb.map(formatNumber).join(' ')} rg`, rgb } : setting.fill;
}

function describe({ by: { op, args }, space, resources }: FillSetting): TextFill {
  const numbers = args.filter(isNumber);
  const values = DEFAULTS[op]?.map((missing, index) => numbers[index] ?? missing);
  if (values)
    return { ops: `${values.map(formatNumber).join(' ')} ${op}`, rgb: rgbOf(kindOf(space, resources), values) };

  const chosen = `${formatName(space)} cs`;
  if (op === 'cs') return { ops: chosen, rgb: BLACK };
  const operands = args.map(arg => (isName(arg) ? formatName(arg.v) : isNumber(arg) ? formatNumber(arg) : ''));
  return { ops: `${chosen} ${operands.join(' ')} ${op}`, rgb: rgbOf(kindOf(space, resources), numbers) };
}

type Kind = 'gray' | 'rgb' | 'cmyk' | 'tint';

const KINDS = new Map<string | undefined, Kind>([
  ...['DeviceGray', 'G', 'CalGray'].map(name => [name, 'gray'] as const),
  ...['DeviceRGB', 'RGB', 'CalRGB', 'Lab'].map(name => [name, 'rgb'] as const),
  ...['DeviceCMYK', 'CMYK'].map(name => [name, 'cmyk'] as const),
  ['Separation', 'tint'],
]);

function kindOf(space: string, resources: PDFDict | undefined): Kind | undefined {
  if (KINDS.has(space)) return KINDS.get(space);
  const spaces = dictAt(resources, 'ColorSpace');
  const [family, profile] = listAt(spaces, space) ?? [];
  if (asName(family) !== 'ICCBased') return KINDS.get(asName(family) ?? nameAt(spaces, space));
  const components = numberAt(asStream(profile)?.dict, 'N');
  return components === 1 ? 'gray' : components === 4 ? 'cmyk' : 'rgb';
}

/** Patterns and rare colour spaces have none that we know: they read as black. */
export const hasKnownColor = ({ by: { op }, space, resources }: FillSetting) =>
  !/^scn?$/.test(op) || kindOf(space, resources) !== undefined;

function rgbOf(kind: Kind | undefined, [first, second, third, fourth]: readonly number[]): Rgb {
  if (first === undefined) return BLACK;
  if (kind === 'gray') return [first, first, first];
  if (kind === 'tint') return [1 - first, 1 - first, 1 - first];
  if (second === undefined || third === undefined) return BLACK;
  if (kind === 'rgb') return [first, second, third];
  if (kind !== 'cmyk' || fourth === undefined) return BLACK;
  return [(1 - first) * (1 - fourth), (1 - second) * (1 - fourth), (1 - third) * (1 - fourth)];
}
