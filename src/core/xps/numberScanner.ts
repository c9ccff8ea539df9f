const [PLUS, MINUS, POINT, ZERO, NINE] = [0x2b, 0x2d, 0x2e, 0x30, 0x39];
const EXPONENT = /e[+-]?\d+/iy;
/** So many fit in a number without loss. */
const EXACT_DIGITS = 15;

/**
 * Reads numbers where they stand in a text. A long document has millions of them: to cut it into pieces first would take
 * longer than all else.
 */
export class NumberScanner {
  at = 0;

  constructor(readonly text: string) {}

  get isDone() {
    return this.at >= this.text.length;
  }

  /** The number that begins here, which is passed; nothing when none does. */
  next(): number | undefined {
    const { text, at: start } = this;
    const first = text.charCodeAt(start);
    let at = first === MINUS || first === PLUS ? start + 1 : start;
    let [value, digits, divisor] = [0, 0, 0];
    for (; ; at++) {
      const character = text.charCodeAt(at);
      if (character >= ZERO && character <= NINE) {
        value = value * 10 + character - ZERO;
        divisor *= 10;
        digits++;
      } else if (character === POINT && !divisor) divisor = 1;
      else break;
    }
    if (digits === 0) return undefined;
    EXPONENT.lastIndex = at;
    const hasExponent = (text.charCodeAt(at) | 0x20) === 0x65 && EXPONENT.test(text);
    this.at = hasExponent ? EXPONENT.lastIndex : at;
    if (hasExponent || digits > EXACT_DIGITS) return Number(text.slice(start, this.at));
    if (divisor) value /= divisor;
    return first === MINUS ? -value : value;
  }
}

/** Whatever stands between them. */
export function numbersOf(text = ''): number[] {
  const scanner = new NumberScanner(text);
  const numbers: number[] = [];
  while (!scanner.isDone) {
    const value = scanner.next();
    if (value === undefined) scanner.at++;
    else numbers.push(value);
  }
  return numbers;
}
