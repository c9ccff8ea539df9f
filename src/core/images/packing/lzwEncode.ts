import { BitWriter } from './bitWriter';

const [CLEAR, END, FIRST] = [256, 257, 258];
const [LEAST_BITS, MOST_BITS] = [9, 12];
/** After so many codes the table begins anew: the widest codes end at 4095. */
const MOST_CODES = 4094;

/** The LZW data of a TIFF file. */
export function lzwEncode(bytes: Uint8Array): Uint8Array<ArrayBuffer> {
  const out = new BitWriter(bytes.length / 4);
  /** By 256 times a code and the byte after it: the code of both. */
  const codes = new Uint16Array(256 * MOST_CODES);
  const used = new Uint32Array(MOST_CODES);
  let [bits, next] = [LEAST_BITS, FIRST];
  out.write(CLEAR, bits);

  function countCode() {
    next++;
    if (next >= 1 << bits && bits < MOST_BITS) bits++;
  }

  if (bytes.length > 0) {
    let code = bytes[0] as number;
    for (let at = 1; at < bytes.length; at++) {
      const byte = bytes[at] as number;
      const pair = 256 * code + byte;
      const known = codes[pair] as number;
      if (known) {
        code = known;
        continue;
      }
      out.write(code, bits);
      codes[pair] = next;
      used[next] = pair;
      countCode();
      if (next >= MOST_CODES) {
        out.write(CLEAR, bits);
        for (let index = FIRST; index < next; index++) codes[used[index] as number] = 0;
        [bits, next] = [LEAST_BITS, FIRST];
      }
      code = byte;
    }
    out.write(code, bits);
    countCode();
  }
  out.write(END, bits);
  return out.finish();
}
