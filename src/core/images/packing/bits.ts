/** Reads from the highest bit of each byte on. Beyond the data are zeros. */
export class Bits {
  readonly length: number;

  constructor(readonly bytes: Uint8Array) {
    this.length = 8 * bytes.length;
  }

  /** The 16 bits from there on. */
  peek(at: number) {
    const byte = at >>> 3;
    const { bytes } = this;
    const three = ((bytes[byte] ?? 0) << 16) | ((bytes[byte + 1] ?? 0) << 8) | (bytes[byte + 2] ?? 0);
    return (three >>> (8 - (at & 7))) & 0xffff;
  }
}
