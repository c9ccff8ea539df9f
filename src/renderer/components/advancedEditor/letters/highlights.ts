import type { NamedColor } from '../../../../core/geometry/color';
import { french } from '../../../../core/i18n';

/** What lies behind letters, as a marker pen would. */
export const HIGHLIGHTS: readonly NamedColor[] = [
  { name: french('Jaune'), color: [1, 1, 0] },
  { name: french('Vert vif'), color: [0, 1, 0] },
  { name: french('Turquoise'), color: [0, 1, 1] },
  { name: french('Rose'), color: [1, 0, 1] },
  { name: french('Gris'), color: [0.75, 0.75, 0.75] },
];
