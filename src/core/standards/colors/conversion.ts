// Between the inks of a printer and colours as people see them (CIE 1976 L*a*b* under D50).
import { clamp } from '../../../shared/clamp';
import { decodeSrgb, encodeSrgb } from '../../document/color';
import { D50, MOST, type Triple } from './iccProfile';

type Cmyk = [c: number, m: number, y: number, k: number];
type Lab = [l: number, a: number, b: number];

const [WHITE_X, , WHITE_Z] = D50;
const EDGE = 6 / 29;
const root = (t: number) => (t > EDGE ** 3 ? Math.cbrt(t) : t / (3 * EDGE ** 2) + 4 / 29);
const power = (t: number) => (t > EDGE ? t ** 3 : 3 * EDGE ** 2 * (t - 4 / 29));

/** By the plain formula that readers use for CMYK without a profile. */
export function cmykToLab(c: number, m: number, y: number, k: number): Lab {
  const [red, green, blue] = [c, m, y].map(ink => decodeSrgb((1 - ink) * (1 - k))) as unknown as Triple;
  const x = root((0.4361 * red + 0.3851 * green + 0.1431 * blue) / WHITE_X);
  const light = root(0.2225 * red + 0.7169 * green + 0.0606 * blue);
  const z = root((0.0139 * red + 0.0971 * green + 0.7141 * blue) / WHITE_Z);
  return [116 * light - 16, 500 * (x - light), 200 * (light - z)];
}

/** The darkest part is printed in black. */
export function labToCmyk(l: number, a: number, b: number): Cmyk {
  const light = (l + 16) / 116;
  const [x, y, z] = [WHITE_X * power(light + a / 500), power(light), WHITE_Z * power(light - b / 200)];
  const linear = [
    3.1339 * x - 1.6169 * y - 0.4906 * z,
    -0.9785 * x + 1.916 * y + 0.0333 * z,
    0.072 * x - 0.229 * y + 1.4057 * z,
  ];
  const rgb = linear.map(part => clamp(encodeSrgb(clamp(part, 0, 1)), 0, 1));
  const k = 1 - Math.max(...rgb);
  if (k >= 1) return [0, 0, 0, 1];
  const [c = 0, m = 0, yellow = 0] = rgb.map(part => (1 - part - k) / (1 - k));
  return [c, m, yellow, k];
}

/** As version 2 of the profiles writes such a colour in 16 bits. */
export const labWords = (l: number, a: number, b: number): Lab => [
  Math.round(clamp((l / 100) * 65280, 0, 65280)),
  ...([a, b].map(part => Math.round(clamp((part + 128) * 256, 0, MOST))) as [number, number]),
];
