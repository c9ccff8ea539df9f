import type { Rect } from '../document/geometry';

/** A word recognised on the picture of a page. */
export interface OcrWord {
  text: string;
  /** In page space. */
  rect: Rect;
  /** From 0 to 100. */
  confidence?: number;
}
