import { joinBytes } from '../../../shared/joinBytes';
import { HEX_DIGITS } from '../strings';

const encoder = new TextEncoder();

const PIECE = 1 << 16;

/** A file as it is written: a string of all of it would take several times the memory, and as much longer. */
export function createByteList() {
  const full: Uint8Array[] = [];
  let piece = new Uint8Array(PIECE);
  let used = 0;
  /** ASCII that comes next. */
  let text = '';
  let length = 0;

  /** Where that many bytes can be written. */
  function room(count: number) {
    if (used + count > piece.length) {
      full.push(piece.subarray(0, used));
      piece = new Uint8Array(Math.max(PIECE, count));
      used = 0;
    }
    return piece.subarray(used);
  }
  function settle() {
    encoder.encodeInto(text, room(text.length));
    used += text.length;
    text = '';
  }

  return {
    get length() {
      return length;
    },
    /** Texts are ASCII. */
    add(...parts: readonly (string | Uint8Array)[]) {
      for (const part of parts) {
        length += part.length;
        if (typeof part === 'string') {
          text += part;
          continue;
        }
        settle();
        full.push(piece.subarray(0, used), part);
        piece = piece.subarray(used);
        used = 0;
      }
    },
    /** The bytes of any text in UTF-8, with two lower-case digits for each. */
    addHex(any: string) {
      settle();
      // No character has more than three bytes.
      const place = room(6 * any.length);
      const { written } = encoder.encodeInto(any, place);
      // From the end, so that each is read before digits take its place.
      for (let at = written - 1; at >= 0; at--) {
        const byte = place[at] as number;
        place[2 * at + 1] = HEX_DIGITS[byte & 15] as number;
        place[2 * at] = HEX_DIGITS[byte >> 4] as number;
      }
      used += 2 * written;
      length += 2 * written;
    },
    join() {
      settle();
      return joinBytes([...full, piece.subarray(0, used)]);
    },
  };
}
