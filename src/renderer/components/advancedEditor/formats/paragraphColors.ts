import { defaultColorFor, PALETTE } from '../../../../core/comments/palette';
import type { NamedColor } from '../../../../core/geometry/color';
import { french } from '../../../../core/i18n';

const BACKGROUNDS: readonly NamedColor[] = [
  { name: french('Gris clair'), color: [0.9, 0.9, 0.9] },
  { name: french('Jaune pâle'), color: [1, 0.97, 0.75] },
];

/** The one of the palette, so that it is marked there. */
export const FRAME_BLACK = defaultColorFor('freetext');
export const FRAME_COLORS = [...PALETTE, ...BACKGROUNDS];
export const SHADINGS = [{ name: french('Aucune'), color: undefined, none: true }, ...FRAME_COLORS];
export const LETTER_COLORS = [{ name: french('Celle du paragraphe'), color: undefined, none: true }, ...PALETTE];
