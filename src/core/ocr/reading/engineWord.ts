import type { PixelBox } from '../picture/pixelBox';

/** A word as the engine reads it on a picture. */
export interface EngineWord {
  /** May be empty. */
  text: string;
  /** From 0 to 100. */
  confidence: number;
  bbox: PixelBox;
  /** The rank of its line on the whole picture, from 0. */
  line: number;
}
