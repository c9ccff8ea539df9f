import type { Rgb } from '../geometry/color';

export interface MrcOptions {
  /** Of text and lines. */
  dpi: number;
  /** Of all else. */
  backgroundDpi: number;
  /** From 0 to 1, of the background. */
  quality: number;
  /** Pages that would gain nothing stay as they are, and those that show nothing but ink get no background. */
  analyze: boolean;
  /** Whoever asks for the copy has its scans recognised first. */
  ocr: boolean;
}

export const DEFAULT_MRC: MrcOptions = { dpi: 300, backgroundDpi: 100, quality: 0.6, analyze: true, ocr: false };

/** What one ink draws, in its colour. */
export interface InkMask {
  color: Rgb;
  /** Rows of whole bytes in which 1 is ink, or the same as Group 4 fax data. */
  data: Uint8Array<ArrayBuffer>;
  isFax: boolean;
}

/** What takes the place of a page's content, from the bottom to the top. */
export interface MrcPage {
  /** Of the masks, in pixels. */
  width: number;
  height: number;
  /** A JPEG file, or the one colour of the paper; nothing when that is white. */
  background?: Uint8Array | Rgb | undefined;
  inks: InkMask[];
}
