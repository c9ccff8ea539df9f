/** By the next 16 bits: how long the code is that they begin with, and its value in the lower byte. */
export type CodeTable = Uint16Array;

export function codeTable(counts: Uint8Array, values: Uint8Array): CodeTable {
  const table = new Uint16Array(1 << 16);
  let code = 0;
  let index = 0;
  for (let length = 1; length <= 16; length++) {
    const room = 1 << (16 - length);
    for (let rank = 0; rank < (counts[length - 1] ?? 0); rank++) {
      table.fill((length << 8) | (values[index++] ?? 0), code, code + room);
      code += room;
    }
  }
  return table;
}

/** The bits of a scan. After its end come zeros. */
export class BitReader {
  private bits = 0;
  private count = 0;

  constructor(
    private readonly data: Uint8Array,
    public at: number,
  ) {}

  private fill() {
    while (this.count < 16) {
      const byte = this.data[this.at] ?? 0xff;
      const isMarker = byte === 0xff && this.data[this.at + 1] !== 0;
      if (!isMarker) this.at += byte === 0xff ? 2 : 1;
      this.bits = (this.bits << 8) | (isMarker ? 0 : byte);
      this.count += 8;
    }
  }

  code(table: CodeTable): number {
    this.fill();
    const entry = table[(this.bits >>> (this.count - 16)) & 0xffff] as number;
    if (entry === 0) throw new Error('a damaged JPEG');
    this.count -= entry >> 8;
    return entry & 0xff;
  }

  read(length: number): number {
    if (length === 0) return 0;
    this.fill();
    this.count -= length;
    return (this.bits >>> this.count) & ((1 << length) - 1);
  }

  /** A number of so many bits, whose first one tells the sign. */
  signed(length: number): number {
    const value = this.read(length);
    return length === 0 || value >> (length - 1) ? value : value - (1 << length) + 1;
  }

  /** Goes on after the next restart marker. */
  restart() {
    this.count = 0;
    while (this.at < this.data.length && !(this.data[this.at] === 0xff && isRestart(this.data[this.at + 1]))) this.at++;
    this.at += 2;
  }
}

const isRestart = (marker = 0) => marker >= 0xd0 && marker <= 0xd7;
