const [COMMA, SEMICOLON, POINT, ZERO, NINE] = [0x2c, 0x3b, 0x2e, 0x30, 0x39];

/**
 * The number up to the next comma, which is passed, or up to the next semicolon; nothing when there is none. A long
 * document has millions of them: to cut the text into pieces would take longer than all else.
 */
export function readNumber(from: { text: string; at: number }): number | undefined {
  const { text, at: start } = from;
  let at = start;
  let [digits, divisor] = [0, 0];
  let isPlain = true;
  for (; at < text.length; at++) {
    const character = text.charCodeAt(at);
    if (character >= ZERO && character <= NINE) {
      digits = digits * 10 + character - ZERO;
      divisor *= 10;
    } else if (character === POINT && !divisor) divisor = 1;
    else if (character === COMMA || character === SEMICOLON) break;
    else isPlain = false;
  }
  from.at = text.charCodeAt(at) === COMMA ? at + 1 : at;
  if (at === start) return undefined;
  return isPlain ? digits / (divisor || 1) : Number.parseFloat(text.slice(start, at)) || 0;
}
