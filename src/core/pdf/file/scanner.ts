import { latin1 } from '../strings';
import { hexValue, isRegular, isWhite } from './byteClasses';

const code = (character: string) => character.charCodeAt(0);
const [LF, CR, PERCENT, HASH, BACKSLASH] = [code('\n'), code('\r'), code('%'), code('#'), code('\\')];
const [OPEN, CLOSE, GREATER] = [code('('), code(')'), code('>')];
const [PLUS, MINUS, POINT, ZERO] = [code('+'), code('-'), code('.'), code('0')];

const ESCAPES = new Map(
  Object.entries({ n: '\n', r: '\r', t: '\t', b: '\b', f: '\f' }).map(([letter, meant]) => [code(letter), code(meant)]),
);

/** So many digits, and their power of ten, are exact in a double: their quotient is the nearest to the decimal. */
const EXACT_DIGITS = 15;

/** Operators are few and short: each is made once, and found again by its bytes. */
const shortWords = new Map<number, string>();
const MAX_SHORT_WORDS = 1000;

/** Reads the single tokens of a file or of content. Each method starts at `at` and leaves it just after what it has read. */
export class Scanner {
  at = 0;

  constructor(protected data: Uint8Array) {}

  /** The byte at `at` and so many further; -1 beyond the end. */
  peek(ahead = 0): number {
    const at = this.at + ahead;
    return at < this.data.length ? (this.data[at] as number) : -1;
  }

  /** Passes white space and comments, and gives the byte after them. */
  nextByte(): number {
    for (let inComment = false; ; this.at++) {
      const byte = this.peek();
      if (byte < 0) return byte;
      if (byte === LF || byte === CR) inComment = false;
      else if (byte === PERCENT) inComment = true;
      else if (!inComment && !isWhite(byte)) return byte;
    }
  }

  /** The word as a number, where a sign or a point alone is 0. For any other word NaN, and nothing is read. */
  number(): number {
    const { data, at: start } = this;
    const first = data[start];
    let digits = 0;
    let value = 0;
    let divisor = 0;
    let at = first === MINUS || first === PLUS ? start + 1 : start;
    for (; at < data.length; at++) {
      const byte = data[at] as number;
      if (byte >= ZERO && byte <= ZERO + 9) {
        value = value * 10 + (byte - ZERO);
        divisor *= 10;
        digits++;
      } else if (byte === POINT && divisor === 0) divisor = 1;
      else if (isRegular(byte)) return Number.NaN;
      else break;
    }
    this.at = at;
    if (digits > EXACT_DIGITS) return Number(latin1(data.subarray(start, at)));
    if (divisor > 1) value /= divisor;
    return first === MINUS ? 0 - value : value;
  }

  word(): string {
    const { data, at: start } = this;
    let key = 0;
    for (let byte = this.peek(); byte >= 0 && isRegular(byte); byte = this.peek()) {
      key = (key << 8) | byte;
      this.at++;
    }
    const isShort = this.at - start <= 3;
    const known = isShort ? shortWords.get(key) : undefined;
    if (known !== undefined) return known;
    const word = latin1(data.subarray(start, this.at));
    if (isShort && shortWords.size < MAX_SHORT_WORDS) shortWords.set(key, word);
    return word;
  }

  /** From its slash. */
  name(): string {
    let name = '';
    this.at++;
    for (let byte = this.peek(); byte >= 0 && isRegular(byte); byte = this.peek()) {
      const escaped = byte === HASH && hexValue(this.peek(1)) >= 0 && hexValue(this.peek(2)) >= 0;
      name += String.fromCharCode(escaped ? hexValue(this.peek(1)) * 16 + hexValue(this.peek(2)) : byte);
      this.at += escaped ? 3 : 1;
    }
    return name;
  }

  /** From its "<". */
  hexString(): Uint8Array {
    const { data } = this;
    const start = this.at + 1;
    let end = start;
    let digits = 0;
    for (; end < data.length && data[end] !== GREATER; end++) if (hexValue(data[end] as number) >= 0) digits++;
    this.at = Math.min(end + 1, data.length);

    const bytes = new Uint8Array((digits + 1) >> 1);
    for (let at = start, digit = 0; at < end; at++) {
      const value = hexValue(data[at] as number);
      if (value < 0) continue;
      bytes[digit >> 1] = digit & 1 ? (bytes[digit >> 1] as number) | value : value << 4;
      digit++;
    }
    return bytes;
  }

  /** From its "(". */
  literalString(): Uint8Array {
    const { data } = this;
    const start = this.at + 1;
    let end = start;
    let escaped = false;
    for (let depth = 1; end < data.length; end++) {
      const byte = data[end];
      if (byte === BACKSLASH) {
        escaped = true;
        end++;
      } else if (byte === OPEN) depth++;
      else if (byte === CLOSE && --depth === 0) break;
    }
    this.at = Math.min(end + 1, data.length);
    const written = data.subarray(start, end);
    return escaped ? withoutEscapes(written) : written;
  }
}

function withoutEscapes(written: Uint8Array): Uint8Array {
  const bytes: number[] = [];
  const octalAt = (at: number) => {
    const digit = (written[at] ?? 0) - ZERO;
    return digit >= 0 && digit < 8;
  };
  for (let at = 0; at < written.length; ) {
    const byte = written[at++] as number;
    if (byte !== BACKSLASH) bytes.push(byte);
    else if (octalAt(at)) {
      let value = 0;
      for (const end = at + 3; at < end && octalAt(at); at++) value = value * 8 + (written[at] as number) - ZERO;
      bytes.push(value & 255);
    } else {
      const next = written[at++];
      if (next === CR && written[at] === LF) at++;
      if (next !== undefined && next !== CR && next !== LF) bytes.push(ESCAPES.get(next) ?? next);
    }
  }
  return new Uint8Array(bytes);
}
