import type { Matrix } from '../../../geometry/geometry';
import { asName, dictAt, numberAt, objectAt, oneOrManyAt } from '../../../pdf/objects';
import type { PDFDict } from '../../../pdf/pdflib';
import { PLAIN_MODES } from '../../inspection/veilUses';

/** How what lies under a drawing shines through it. */
export interface Veil {
  /** From 0 to 1, as for the next one. */
  readonly fill: number;
  readonly stroke: number;
  readonly blends: boolean;
  /** As under a marker. */
  readonly multiplies: boolean;
  /** Here more, there less. */
  readonly mask?: SoftMask | undefined;
  /** That of the group around it, when both have one. */
  readonly outerMask?: SoftMask | undefined;
}

/** As one `gs` sets it. */
export interface SoftMask {
  readonly dict: PDFDict;
  /** The one that holds at this `gs`. */
  space?: Matrix;
}

export const NO_VEIL: Veil = { fill: 1, stroke: 1, blends: false, multiplies: false };

export const isVeil = ({ fill, stroke, blends, mask }: Veil) => fill < 1 || stroke < 1 || blends || !!mask;

const DARKENING = ['Multiply', 'Darken', 'ColorBurn'];

/** After a `gs`. */
export function veilAfter(parameters: PDFDict | undefined, before: Veil): Veil {
  const mode = asName(oneOrManyAt(parameters, 'BM')[0]);
  const mask = dictAt(parameters, 'SMask');
  return {
    fill: numberAt(parameters, 'ca') ?? before.fill,
    stroke: numberAt(parameters, 'CA') ?? before.stroke,
    blends: mode ? !PLAIN_MODES.includes(mode) : before.blends,
    multiplies: mode ? DARKENING.includes(mode) : before.multiplies,
    mask: mask ? { dict: mask } : objectAt(parameters, 'SMask') ? undefined : before.mask,
  };
}

/** Of what is drawn in a group that has a veil itself. */
export const bothVeils = (group: Veil, own: Veil): Veil => ({
  fill: group.fill * own.fill,
  stroke: group.fill * own.stroke,
  blends: group.blends || own.blends,
  multiplies: group.multiplies || own.multiplies,
  mask: own.mask ?? group.mask,
  outerMask: own.mask && (group.mask ?? own.outerMask),
});
