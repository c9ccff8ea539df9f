import { parseNumber } from '../pages/parseNumber';

/** So many rows tell that a column is the product of two others, and so large a part of those that could. */
const [ENOUGH, MOST] = [3, 0.6];
/** Amounts are rounded. */
const ROUNDING = 0.011;

interface Place {
  row: number;
  column: number;
}

/**
 * Of a table that was recognised: the cells in which one sign that is read otherwise makes a row's quantity times its price its
 * amount, as in the other rows, and the empty ones whose quantity or price was not seen.
 */
export function misreadFactors(rows: readonly (readonly string[])[]): Place[] {
  const values = rows.map(row => row.map(numberIn));
  const columns = Math.max(0, ...rows.map(row => row.length));
  const misread: Place[] = [];
  for (let quantity = 0; quantity < columns; quantity++) {
    for (let price = quantity + 1; price < columns; price++) {
      for (let amount = price + 1; amount < columns; amount++) {
        const places = [quantity, price, amount];
        const full = [...values.keys()].filter(row => places.every(column => values[row]?.[column] !== undefined));
        const wrong = full.filter(row => !isProduct(places.map(column => values[row]?.[column] ?? 0)));
        const right = full.length - wrong.length;
        if (right < ENOUGH || right < MOST * full.length) continue;
        for (const row of wrong) {
          const factors = places.map(column => values[row]?.[column] ?? 0);
          for (const [at, column] of places.entries()) {
            const others = readOtherwise(rows[row]?.[column] ?? '');
            if (others.some(text => isProduct(factors.with(at, numberIn(text) ?? 0)))) misread.push({ row, column });
          }
        }
        for (const [row, inRow] of values.entries()) {
          for (const [column, other] of [
            [quantity, price],
            [price, quantity],
          ] as const)
            if (!rows[row]?.[column] && isNeeded(inRow[other], inRow[amount])) misread.push({ row, column });
        }
      }
    }
  }
  return misread;
}

const numberIn = (text: string) => parseNumber(text)?.value;

const isProduct = ([quantity = 0, price = 0, amount = 0]: readonly number[]) =>
  amount !== 0 && Math.abs(quantity * price - amount) < ROUNDING;

/** Whether an amount tells the factor that is missing. What is there once may be without its quantity. */
function isNeeded(other: number | undefined, amount: number | undefined) {
  if (!other || !amount) return false;
  const factor = Math.round((100 * amount) / other) / 100;
  return factor !== 1 && isProduct([factor, other, amount]);
}

/** A text with another digit in one place, or with a comma more. */
function readOtherwise(text: string): string[] {
  return Array.from(text).flatMap((sign, at) => {
    if (!/\d/.test(sign)) return [];
    const [before, after] = [text.slice(0, at), text.slice(at + 1)];
    const others = Array.from('0123456789', digit => before + digit + after);
    return at > 0 && !/[.,]/.test(text) ? [...others, `${before},${sign}${after}`] : others;
  });
}
