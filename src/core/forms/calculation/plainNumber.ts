/** Without the noise of binary fractions: 0.1 + 0.2 is "0.3". Empty for what is no number, such as a division by 0. */
export function plainNumber(value: number): string {
  if (!Number.isFinite(value)) return '';
  if (Number.isSafeInteger(value)) return String(value || 0);
  const rounded = Number(Number(value.toPrecision(15)).toFixed(10)) || 0;
  return Math.abs(rounded) < 1e-6 && rounded ? rounded.toFixed(10).replace(/0+$/, '') : String(rounded);
}
