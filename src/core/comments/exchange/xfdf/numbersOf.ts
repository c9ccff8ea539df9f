const [POINT, MINUS, ZERO] = [46, 45, 48];
/** As many are exact. */
const MOST_DIGITS = 15;

/** Blanks, commas and semicolons. */
const parts = (code: number) => code <= 32 || code === 44 || code === 59;

/**
 * The numbers of a list; what is none is left out. A drawing has thousands: to cut a text into words for each takes
 * several times as long.
 */
export function numbersOf(text = ''): number[] {
  const numbers: number[] = [];
  for (let at = 0; at < text.length; at++) {
    if (parts(text.charCodeAt(at))) continue;
    const start = at;
    let [value, digits, divisor] = [0, 0, 0];
    if (text.charCodeAt(at) === MINUS) at++;
    for (; at < text.length; at++) {
      const digit = text.charCodeAt(at) - ZERO;
      if (digit >= 0 && digit <= 9) {
        value = 10 * value + digit;
        divisor *= 10;
        digits++;
      } else if (digit === POINT - ZERO && !divisor) divisor = 1;
      else break;
    }
    const isPlain = digits > 0 && digits <= MOST_DIGITS && (at === text.length || parts(text.charCodeAt(at)));
    while (at < text.length && !parts(text.charCodeAt(at))) at++;
    const number = isPlain ? value / (divisor || 1) : Number(text.slice(start, at));
    if (Number.isFinite(number)) numbers.push(isPlain && text.charCodeAt(start) === MINUS ? -number : number);
  }
  return numbers;
}
