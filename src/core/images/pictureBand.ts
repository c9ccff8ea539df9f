import type { Pixels } from './pixelColors';

/** Some rows of a picture, over its whole width: the pixels of a large one never are in memory all at once. */
export interface PictureBand {
  /** Of the whole picture. */
  width: number;
  height: number;
  /** The first row that is here. */
  top: number;
  rows: number;
  rgba: Pixels;
}

export const wholePicture = (rgba: Pixels, width: number, height: number): PictureBand => ({
  width,
  height,
  top: 0,
  rows: height,
  rgba,
});
