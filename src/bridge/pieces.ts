import { t } from '../core/i18n';
import { unpack } from './packing';

/**
 * Byte arrays cross in frames of this size, so that a small packet never waits long behind a large one. Longer frames
 * need more memory on their way, and are no faster.
 */
export const LONGEST_FRAME = 1 << 16;
const NUMBER_BYTES = 4;

/** The arrays of a packet, cut into frames that begin with its number. With `memory`, each frame overwrites the last. */
export function* framesOf(
  packet: number,
  lengths: readonly number[],
  arrays: readonly Uint8Array[],
  memory?: Uint8Array<ArrayBuffer>,
) {
  for (const [index, array] of arrays.entries()) {
    const length = lengths[index] ?? 0;
    for (let at = 0; at < length; at += LONGEST_FRAME - NUMBER_BYTES) {
      // The owner of the array may have given its memory away since.
      if (array.length !== length) throw new Error('the array has changed while it was sent');
      const piece = array.subarray(at, at + LONGEST_FRAME - NUMBER_BYTES);
      const size = NUMBER_BYTES + piece.length;
      const frame = memory?.subarray(0, size) ?? new Uint8Array(size);
      new DataView(frame.buffer).setUint32(0, packet);
      frame.set(piece, NUMBER_BYTES);
      yield frame;
    }
  }
}

export const packetOf = (frame: Uint8Array) => new DataView(frame.buffer, frame.byteOffset, frame.length).getUint32(0);

/** The data of a packet while its frames arrive. */
export class Arrival {
  /** Bytes still to come. */
  missing: number;
  #arrays: Uint8Array[] = [];
  #filling = 0;
  #filled = 0;
  #failure: Error | null = null;

  constructor(
    readonly text: string,
    lengths: readonly number[],
    mostBytes: number,
    reserve: (length: number) => Uint8Array = length => new Uint8Array(length),
  ) {
    this.missing = lengths.reduce((sum, length) => sum + length, 0);
    try {
      if (!(this.missing <= mostBytes)) throw new RangeError(`${this.missing} bytes announced`);
      this.#arrays = lengths.map(reserve);
    } catch (cause) {
      this.spoil(new Error(t('Il n’y a pas assez de mémoire pour recevoir ces données.'), { cause }));
    }
  }

  get complete() {
    return this.missing === 0;
  }

  /** Nothing more comes: whoever opens the pieces gets the failure. */
  spoil(failure: Error) {
    this.#failure = failure;
    this.missing = 0;
  }

  /** Returns how many bytes came. Throws when the frame holds more than was announced. */
  add(frame: Uint8Array): number {
    const piece = frame.subarray(NUMBER_BYTES);
    while (this.#arrays[this.#filling]?.length === this.#filled) {
      this.#filling++;
      this.#filled = 0;
    }
    this.#arrays[this.#filling]?.set(piece, this.#filled);
    this.#filled += piece.length;
    this.missing -= piece.length;
    return piece.length;
  }

  open(): unknown {
    if (this.#failure) throw this.#failure;
    // A long text comes as bytes too.
    const [first, ...others] = this.#arrays;
    return this.text || !first
      ? unpack({ text: this.text, bytes: this.#arrays })
      : unpack({ text: new TextDecoder().decode(first), bytes: others });
  }
}
