// Between the inks of a printer and colours as people see them (CIE 1976 L*a*b* under D50).
import { clamp } from '../../../shared/clamp';
import { colorOfHex, decodeSrgb, encodeSrgb, type Rgb } from '../../geometry/color';
import { D50, MOST, type Triple } from './iccProfile';

type Cmyk = [c: number, m: number, y: number, k: number];
type Lab = [l: number, a: number, b: number];

const [WHITE_X, , WHITE_Z] = D50;
const EDGE = 6 / 29;
const root = (t: number) => (t > EDGE ** 3 ? Math.cbrt(t) : t / (3 * EDGE ** 2) + 4 / 29);
const power = (t: number) => (t > EDGE ? t ** 3 : 3 * EDGE ** 2 * (t - 4 / 29));

/**
 * How readers show inks on paper: the mixtures of cyan, magenta, yellow and black, of which each next one changes most
 * often. Poppler and Ghostscript agree on them to one step of 255.
 */
const MIXTURES = `#ffffff #231f20 #fff200 #1c1a00 #ec008c #240000 #ed1c24 #220000
  #00aeef #000f24 #00a650 #001300 #2e3192 #000002 #363639 #000000`
  .split(/\s+/)
  .map(colorOfHex) as Rgb[];

/** From pairs of colours, without an ink and with it. */
const withInk = (colors: readonly Rgb[], share: number) =>
  Array.from({ length: colors.length / 2 }, (_, pair) => {
    const [none, full] = [colors[2 * pair], colors[2 * pair + 1]] as [Rgb, Rgb];
    return none.map((part, index) => part + ((full[index] ?? 0) - part) * share) as unknown as Rgb;
  });

/** As readers show CMYK of which no profile tells what it is. */
export function cmykToLab(c: number, m: number, y: number, k: number): Lab {
  const [shown] = [k, y, m, c].reduce<readonly Rgb[]>(withInk, MIXTURES) as [Rgb];
  const [red, green, blue] = shown.map(decodeSrgb) as unknown as Triple;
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
