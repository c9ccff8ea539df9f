import type { Rgb } from '../../geometry/color';
import type { Point, Rect } from '../../geometry/geometry';

/** What a paragraph of a scan looks like, so that another text can take its place. Lengths are points. */
export interface ScanInfo {
  /** In page space: the ink of the block with a margin. */
  erase: Rect;
  /** The corners of this area, one after the other, where the scan lies askew: `erase` then also holds what is around it. */
  eraseCorners?: readonly Point[];
  lines: readonly ScanLine[];
  /** From baseline to baseline. */
  lineSpacing: number;
  /** The installed family that looks most like it. */
  family: string;
  bold: boolean;
  italic: boolean;
  size: number;
  color: Rgb;
  align: 'left' | 'center' | 'right';
  /** The colour of the paper around it. */
  paper: Rgb;
  /** How its text runs in page space, of length 1; absent when it runs to the right. */
  direction?: Point;
}

export interface ScanLine {
  /** Where its text begins on its baseline, in page space. */
  x: number;
  y: number;
  width: number;
  bold?: boolean;
  size?: number;
  /** How much longer it can become on either side until it covers something. Absent where nothing is in its way. */
  before?: number;
  after?: number;
}
