import type { Size } from '../../../geometry/geometry';

/** A JPEG as far as it can be taken apart without loss (ISO 10918-1): its blocks of eight by eight samples. */
export interface Jpeg extends Size {
  planes: Plane[];
  /** The parts of the file that tell how its colours are meant. */
  colorParts: Uint8Array[];
  /** They are stored as brightness and two differences, but for the black of four. */
  isTransformed: boolean;
}

/** One of the colours. */
export interface Plane extends Size {
  id: number;
  /** So many blocks across and down belong to one unit of the file. */
  across: number;
  down: number;
  /** How many blocks a row has, with those that fill up the last unit. */
  rowBlocks: number;
  /** The blocks one after the other, each with 64 frequencies in the order of the file. */
  blocks: Int16Array;
  /** What each frequency is multiplied by, in the same order. */
  steps: Uint16Array;
}

/** Where each frequency of a block stands, row by row. */
export const ZIGZAG = Uint8Array.of(
  ...[0, 1, 8, 16, 9, 2, 3, 10, 17, 24, 32, 25, 18, 11, 4, 5, 12, 19, 26, 33, 40, 48, 41, 34, 27, 20, 13, 6, 7, 14, 21],
  ...[28, 35, 42, 49, 56, 57, 50, 43, 36, 29, 22, 15, 23, 30, 37, 44, 51, 58, 59, 52, 45, 38, 31, 39, 46, 53, 60, 61],
  ...[54, 47, 55, 62, 63],
);

export const unitsOf = ({
  width,
  height,
  planes,
}: Pick<Jpeg, 'width' | 'height'> & { planes: readonly Pick<Plane, 'across' | 'down'>[] }) => ({
  unitsAcross: Math.ceil(width / 8 / Math.max(...planes.map(plane => plane.across))),
  unitsDown: Math.ceil(height / 8 / Math.max(...planes.map(plane => plane.down))),
});
