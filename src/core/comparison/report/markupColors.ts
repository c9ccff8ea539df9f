import type { Rgb } from '../../geometry/color';
import type { DiffKind } from '../difference';

/** What marks a difference in a report. */
export const MARKUP_COLORS: Readonly<Record<DiffKind, Rgb>> = {
  added: [0.06, 0.6, 0.06],
  removed: [0.77, 0.17, 0.11],
  changed: [0.95, 0.55, 0.05],
  format: [0.55, 0.36, 0.96],
};
