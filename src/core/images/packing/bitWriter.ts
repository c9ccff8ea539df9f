/** Joins codes of up to 24 bits to bytes, the highest bit first. */
export class BitWriter {
  private data: Uint8Array<ArrayBuffer>;
  private held = 0;
  private heldBits = 0;
  /** Of the whole bytes. */
  length = 0;

  constructor(expectedBytes: number) {
    this.data = new Uint8Array(Math.max(expectedBytes, 64));
  }

  write(bits: number, count: number) {
    this.held = (this.held << count) | bits;
    this.heldBits += count;
    for (; this.heldBits >= 8; this.heldBits -= 8) {
      if (this.length === this.data.length) this.grow();
      this.data[this.length++] = this.held >>> (this.heldBits - 8);
    }
    this.held &= 255;
  }

  /** The last byte ends with zeros. */
  finish(): Uint8Array<ArrayBuffer> {
    if (this.heldBits > 0) this.write(0, 8 - this.heldBits);
    return this.data.subarray(0, this.length);
  }

  private grow() {
    const { data } = this;
    this.data = new Uint8Array(2 * data.length);
    this.data.set(data);
  }
}
