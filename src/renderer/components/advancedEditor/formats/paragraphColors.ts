import { PALETTE } from '../../../../core/comments/palette';
import type { NamedColor } from '../../../../core/document/color';
import { french } from '../../../../core/i18n';

const BACKGROUNDS: readonly NamedColor[] = [
  { name: french('Gris clair'), color: [0.9, 0.9, 0.9] },
  { name: french('Jaune pâle'), color: [1, 0.97, 0.75] },
];

export const FRAME_COLORS = [...PALETTE, ...BACKGROUNDS];
export const SHADINGS = [{ name: french('Aucune'), color: undefined, none: true }, ...FRAME_COLORS];
export const LETTER_COLORS = [{ name: french('Celle du paragraphe'), color: undefined, none: true }, ...PALETTE];
