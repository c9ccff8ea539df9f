const [OPEN, CLOSE, BACKSLASH] = Array.from('()\\', character => character.charCodeAt(0));

/**
 * A glance at content: whether one of these signs stands at a fault, outside of strings. Inline images and comments may hold
 * what looks so, and a parenthesis that hides all others.
 */
export function seemsFaulty(content: Uint8Array, signs: string, isFault: (at: number) => boolean): boolean {
  const isSign = new Uint8Array(256);
  for (const sign of signs) isSign[sign.charCodeAt(0)] = 1;
  let depth = 0;
  for (let at = 0; at < content.length; at++) {
    const byte = content[at] as number;
    if (byte === BACKSLASH) at++;
    else if (byte === OPEN) depth++;
    else if (byte === CLOSE) depth--;
    else if (isSign[byte] && depth <= 0 && isFault(at)) return true;
  }
  return depth > 0;
}
