const [QUOTE, BACKSLASH, COLON, COMMA] = [0x22, 0x5c, 0x3a, 0x2c];
const [OPEN_BRACE, CLOSE_BRACE, OPEN_BRACKET, CLOSE_BRACKET] = [0x7b, 0x7d, 0x5b, 0x5d];

/** A member of the object, or of the one that is taken apart too; then `inner` is true. The bytes are a copy. */
export interface JsonMember {
  key: string;
  value: Uint8Array<ArrayBuffer>;
  inner: boolean;
}

/** No single member is longer, in bytes: a text can't be. */
const LONGEST = 400 * 1024 ** 2;

const LEAST_ROOM = 4 * 1024 ** 2;

const decoder = new TextDecoder();

const broken = () => new SyntaxError('this is no JSON object');

/**
 * Takes the JSON text of an object apart while it arrives, and the object that it has under `opened` as well. Only the
 * outline is checked: who reads a member finds out whether it is sound.
 */
export async function* splitJson(chunks: AsyncIterable<Uint8Array>, opened: string): AsyncGenerator<JsonMember> {
  let bytes = new Uint8Array(0);
  /** In `bytes`: where the search for the end of a text goes on, where the next byte to look at is, how many there are. */
  let [inText, at, length] = [0, 0, 0];
  let depth = 0;
  /** Members stand at this depth: 1, or 2 in the object that is taken apart. */
  let level = 1;
  let text: [from: number, to: number] | undefined;
  let key: string | undefined;
  let valueFrom = 0;
  let isOpening = false;

  for await (const chunk of chunks) {
    const kept = key !== undefined && !isOpening ? valueFrom : (text?.[0] ?? at);
    if (length - kept + chunk.length > LONGEST) throw broken();
    if (length + chunk.length > bytes.length) {
      const longer = new Uint8Array(Math.max(2 * (length - kept) + chunk.length, LEAST_ROOM));
      longer.set(bytes.subarray(kept, length));
      bytes = longer;
      [inText, at, length, valueFrom] = [inText - kept, at - kept, length - kept, valueFrom - kept];
      if (text) text = [text[0] - kept, text[1] - kept];
    }
    bytes.set(chunk, length);
    length += chunk.length;

    for (; at < length; at++) {
      const byte = bytes[at] as number;
      if (byte === QUOTE) {
        const end = endOfText(bytes, Math.max(inText, at + 1), at + 1, length);
        if (end < 0) {
          inText = length;
          break;
        }
        text = [at, end + 1];
        at = end;
      } else if (byte === COLON) {
        if (depth !== level || key !== undefined) continue;
        if (!text) throw broken();
        key = JSON.parse(decoder.decode(bytes.subarray(...text))) as string;
        valueFrom = at + 1;
        isOpening = level === 1 && key === opened;
      } else if (byte === OPEN_BRACE || byte === OPEN_BRACKET) {
        if (isOpening && depth === 1) {
          if (byte !== OPEN_BRACE) throw broken();
          [level, key, isOpening, text] = [2, undefined, false, undefined];
        }
        depth++;
      } else if (byte === COMMA || byte === CLOSE_BRACE || byte === CLOSE_BRACKET) {
        if (depth === level) {
          if (key !== undefined) yield { key, value: bytes.slice(valueFrom, at), inner: level === 2 };
          [key, text] = [undefined, undefined];
        }
        if (byte === COMMA) continue;
        depth--;
        if (depth < 0) throw broken();
        if (depth < level) level = 1;
      }
    }
  }
  if (depth !== 0 || at < length) throw broken();
}

/** Where the quotation mark stands that ends a text; -1 when it has not come yet. */
function endOfText(bytes: Uint8Array, from: number, start: number, length: number) {
  const present = bytes.subarray(0, length);
  for (let at = present.indexOf(QUOTE, from); at >= 0; at = present.indexOf(QUOTE, at + 1)) {
    let slashes = 0;
    while (at - slashes > start && bytes[at - slashes - 1] === BACKSLASH) slashes++;
    if (slashes % 2 === 0) return at;
  }
  return -1;
}

export const parseMember = ({ value }: Pick<JsonMember, 'value'>): unknown => JSON.parse(decoder.decode(value));
