import type { Matrix, Rect } from '../geometry/geometry';

/** An image or a grouped drawing of a page's own content, where it is placed. */
export interface PageObject {
  /** Its name and how many of that name were placed before it: "Im0#1". */
  key: string;
  /** The rank of the operation that places it. */
  op: number;
  kind: 'image' | 'form' | 'inline';
  /** The name of the resource which it draws; "inline" for an inline image. */
  name: string;
  /** Around all of it, whatever a clip leaves: an edit turns and scales it around the middle of this box. */
  bbox: Rect;
  /** Around what is seen of it. Absent where a clip leaves nothing. */
  seen?: Rect;
  /** The space in which it is placed. */
  ctm: Matrix;
  /** A clipping path cuts it, and goes on doing so wherever it is moved. */
  clipped: boolean;
  /** The clipping path in force is this rectangle, which shows all of it: the object leaves it when it is moved. */
  frame?: Rect;
}
