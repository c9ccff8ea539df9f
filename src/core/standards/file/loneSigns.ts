import { parseContent } from '../../content/parseContent';
import { isRegular } from '../../pdf/file/byteClasses';

const [OPEN_STRING, CLOSE_STRING, SLASH, BACKSLASH, MINUS, PLUS, POINT] = Array.from('()/\\-+.', character =>
  character.charCodeAt(0),
);

/** Whether content has a sign in place of a number: readers take it for 0, and a strict check for an instruction. */
export function hasLoneSign(content: Uint8Array): boolean {
  if (!seemsToHaveLoneSign(content, true)) return false;
  return parseContent(content).some(
    ({ op, start, end }) => op !== 'BI' && seemsToHaveLoneSign(content.subarray(start, end)),
  );
}

/** A glance: inline images and comments may hold what looks like a sign, or a parenthesis that hides all others. */
function seemsToHaveLoneSign(content: Uint8Array, isWhole = false): boolean {
  let depth = 0;
  for (let at = 0; at < content.length; at++) {
    const byte = content[at];
    if (byte === BACKSLASH) at++;
    else if (byte === OPEN_STRING) depth++;
    else if (byte === CLOSE_STRING) depth--;
    else if ((byte === MINUS || byte === POINT || byte === PLUS) && depth <= 0) {
      const before = content[at - 1] as number;
      const after = content[byte !== POINT && content[at + 1] === POINT ? at + 2 : at + 1] as number;
      if (before !== SLASH && !isRegular(before) && !isRegular(after)) return true;
    }
  }
  return isWhole && depth > 0;
}
