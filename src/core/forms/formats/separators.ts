import type { NumberFormat } from './fieldFormats';

/** By `separators`: between thousands, and before the decimals. */
const SEPARATORS = [
  [',', '.'],
  ['', '.'],
  ['.', ','],
  ['', ','],
  ["'", '.'],
] as const;

export const separatorsOf = ({ separators }: Pick<NumberFormat, 'separators'>) =>
  SEPARATORS[separators] ?? SEPARATORS[0];
