export type Operation = 'sum' | 'product' | 'average' | 'min' | 'max';

/** As scripts name them, for `AFSimple_Calculate`. */
export const AF_OF: Readonly<Record<Operation, string>> = {
  sum: 'SUM',
  product: 'PRD',
  average: 'AVG',
  min: 'MIN',
  max: 'MAX',
};

export const AF_NAMES: ReadonlyMap<string, Operation> = new Map(
  Object.entries(AF_OF).map(([operation, name]) => [name, operation as Operation]),
);

/** As readers have them: an empty field counts as 0, in averages too. */
const OPERATIONS: Readonly<Record<Operation, (numbers: readonly number[]) => number>> = {
  sum: numbers => numbers.reduce((sum, number) => sum + number, 0),
  product: numbers => numbers.reduce((product, number) => product * number, 1),
  average: numbers => OPERATIONS.sum(numbers) / numbers.length,
  min: numbers => numbers.reduce((least, number) => Math.min(least, number)),
  max: numbers => numbers.reduce((most, number) => Math.max(most, number)),
};

/** Readers round the results to millionths. */
export const operate = (operation: Operation, numbers: readonly number[]) =>
  Math.round(OPERATIONS[operation](numbers) * 1e6) / 1e6;
