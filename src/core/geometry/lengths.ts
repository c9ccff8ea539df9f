import { french } from '../i18n';

/** In the order in which a click on the rulers' corner goes through them. `step` is that of a field's arrows. */
export const UNITS = {
  cm: { points: 72 / 2.54, decimals: 2, step: 0.05 },
  mm: { points: 72 / 25.4, decimals: 1, step: 0.5 },
  in: { points: 72, decimals: 2, step: 0.02 },
  pt: { points: 1, decimals: 0, step: 1 },
} as const;

export type Unit = keyof typeof UNITS;
/** The units in which lengths are held. */
export type BaseUnit = 'mm' | 'pt';

export const UNIT_LABELS: Readonly<Record<Unit, string>> = {
  cm: french('Centimètres'),
  mm: french('Millimètres'),
  in: french('Pouces'),
  pt: french('Points'),
};

/** The same in every language. */
export const UNIT_SHORT: Readonly<Record<Unit, string>> = { cm: 'cm', mm: 'mm', in: 'po', pt: 'pt' };

const CYCLE = Object.keys(UNITS) as Unit[];

export const readUnit = (value: unknown) => CYCLE.find(unit => unit === value);

export const nextUnit = (unit: Unit) => CYCLE[CYCLE.indexOf(unit) + 1] ?? 'cm';

/** Without the error of the arithmetic, which would let 5 mm be rounded down to 0,49 cm. */
export const convertLength = (length: number, from: Unit, to: Unit) =>
  Number(((length * UNITS[from].points) / UNITS[to].points).toPrecision(12));

const withComma = (number: number | string) => String(number).replace('.', ',');

/** As "2,54 cm", or "21 × 29,7 cm" for several sides. */
export function formatLength(points: number | readonly number[], unit: Unit) {
  const scale = 10 ** UNITS[unit].decimals;
  const shown = (length: number) => withComma(Math.round(convertLength(length * scale, 'pt', unit)) / scale);
  return `${[points].flat().map(shown).join(' × ')} ${UNIT_SHORT[unit]}`;
}

/** Of lengths in points, as "210 × 297 mm". */
export const inMillimetres = (...sides: readonly number[]) =>
  `${sides.map(side => Math.round(convertLength(side, 'pt', 'mm'))).join(' × ')} mm`;

const ROUND_STEPS = [1, 10, 100, 1e3, 1e4, 1e5, 1e6].flatMap(power => [power, 2 * power, 5 * power]);

/** The marks of a ruler: a number every `major` units, and `minor` intervals from one number to the next. */
export function rulerScale(pxPerUnit: number, unit: Unit, minLabelPx = 50, minTickPx = 6) {
  const inches = unit === 'in';
  const steps = inches ? [0.25, 0.5, ...ROUND_STEPS] : ROUND_STEPS;
  const major = steps.find(step => step * pxPerUnit >= minLabelPx) ?? Math.max(...steps);
  const minor = (inches ? [8, 4, 2] : [10, 5, 2]).find(parts => (major / parts) * pxPerUnit >= minTickPx) ?? 1;
  const decimals = major === 0.25 ? 2 : major === 0.5 ? 1 : 0;
  return { major, minor, label: (rank: number) => withComma((rank * major).toFixed(decimals)) };
}
