import { clamp } from '../../shared/clamp';
import { french } from '../i18n';

/** In the order of menus. */
export const IMAGE_EFFECTS = [
  { id: 'gray', label: french('Niveaux de gris') },
  { id: 'sepia', label: french('Sépia') },
  { id: 'invert', label: french('Négatif') },
  { id: 'lighter', label: french('Plus clair') },
  { id: 'darker', label: french('Plus foncé') },
  { id: 'contrastUp', label: french('Plus de contraste') },
  { id: 'contrastDown', label: french('Moins de contraste') },
] as const;
export type ImageEffect = (typeof IMAGE_EFFECTS)[number]['id'];

type Mix = readonly [red: number, green: number, blue: number];

const GRAY: Mix = [0.299, 0.587, 0.114];
const each = (factor: number): Mix[] => [
  [factor, 0, 0],
  [0, factor, 0],
  [0, 0, factor],
];

/** What makes the new red, green and blue of a pixel, counted from a value that stays as it is. */
const MIXES: Readonly<Record<ImageEffect, { mixes: readonly Mix[]; from: number }>> = {
  gray: { mixes: [GRAY, GRAY, GRAY], from: 0 },
  sepia: {
    mixes: [
      [0.393, 0.769, 0.189],
      [0.349, 0.686, 0.168],
      [0.272, 0.534, 0.131],
    ],
    from: 0,
  },
  invert: { mixes: each(-1), from: 127.5 },
  lighter: { mixes: each(0.75), from: 255 },
  darker: { mixes: each(0.75), from: 0 },
  contrastUp: { mixes: each(1.3), from: 128 },
  contrastDown: { mixes: each(0.75), from: 128 },
};

/** Changes pixels of red, green, blue and opacity in place. */
export function applyImageEffect(pixels: Uint8Array | Uint8ClampedArray, effect: ImageEffect) {
  const { mixes, from } = MIXES[effect];
  for (let at = 0; at + 4 <= pixels.length; at += 4) {
    const red = (pixels[at] as number) - from;
    const green = (pixels[at + 1] as number) - from;
    const blue = (pixels[at + 2] as number) - from;
    for (let color = 0; color < 3; color++) {
      const [r, g, b] = mixes[color] as Mix;
      // Rounded half up, which a clamped array doesn't do.
      pixels[at + color] = Math.floor(clamp(r * red + g * green + b * blue + from, 0, 255) + 0.5);
    }
  }
}
