import { decodeSrgb } from '../../geometry/color';
import { cmykToLab, labToCmyk, labWords } from './conversion';
import { curve, D50, iccProfile, lut16, MOST, text, textDescription, xyz } from './iccProfile';

const COPYRIGHT = text('Public domain');

/** The colours of screens (IEC 61966-2-1). */
export function srgbProfile(): Uint8Array<ArrayBuffer> {
  const light = curve(Array.from({ length: 1024 }, (_, index) => Math.round(decodeSrgb(index / 1023) * MOST)));
  return iccProfile('mntr', 'RGB ', 'XYZ ', [
    ['desc', textDescription('sRGB IEC61966-2.1 (Ostrel PDF)')],
    ['cprt', COPYRIGHT],
    ['wtpt', xyz(D50)],
    ['rXYZ', xyz([0.4361, 0.2225, 0.0139])],
    ['gXYZ', xyz([0.3851, 0.7169, 0.0971])],
    ['bXYZ', xyz([0.1431, 0.0606, 0.7141])],
    ['rTRC', light],
    ['gTRC', light],
    ['bTRC', light],
  ]);
}

/** CMYK as readers show it where no profile tells what it is: attached to this one, it looks as before. */
export function cmykProfile(): Uint8Array<ArrayBuffer> {
  const toLab = lut16(4, 3, 9, (c = 0, m = 0, y = 0, k = 0) => labWords(...cmykToLab(c, m, y, k)));
  const fromLab = lut16(3, 4, 17, (l = 0, a = 0, b = 0) =>
    labToCmyk(((l * MOST) / 65280) * 100, a * 255.996 - 128, b * 255.996 - 128).map(ink => ink * MOST),
  );
  return iccProfile('prtr', 'CMYK', 'Lab ', [
    ['desc', textDescription('CMJN simple (Ostrel PDF)')],
    ['cprt', COPYRIGHT],
    ['wtpt', xyz(D50)],
    ['A2B0', toLab],
    ['B2A0', fromLab],
    // All colours can be printed.
    ['gamt', lut16(3, 1, 2, () => [0])],
  ]);
}
