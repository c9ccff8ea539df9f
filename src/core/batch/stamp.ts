import type { CustomStamp } from '../comments/customStamp';
import type { Position } from '../decorations/position';

/** A stamp on pages of every file, as a comment. It is kept whole: the library may lose it. */
export interface BatchStamp {
  preset: CustomStamp;
  position: Position;
  /** Millimetres from the edges of the page as it is seen. */
  margin: number;
  /** Percent of its usual size. */
  scale: number;
  pages: 'first' | 'last' | 'all' | 'range';
  range: string;
}

export const DEFAULT_BATCH_STAMP: Omit<BatchStamp, 'preset'> = {
  position: 'tr',
  margin: 10,
  scale: 100,
  pages: 'first',
  range: '',
};
