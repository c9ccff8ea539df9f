import type { BinaryId } from '../document/binaries';
import type { Point, Rect } from '../geometry/geometry';

/** A picture in the place of what an object draws. All else stays: what lies over it, cuts it or lets it fade. */
export interface ObjectPicture {
  binary: BinaryId;
  /** What it covers of the page before the object is moved or turned. */
  rect: Rect;
  /** Of the page on which the picture stands upright: 0, 90, 180 or 270. */
  rotation: number;
}

/** What the user has done to one of the page's own images or drawings. What is absent is as the page has it. */
export interface ObjectEdit {
  /** The `key` of its object. */
  id: string;
  /** How far its centre moves, in page space. */
  offset: Point;
  scale?: number;
  /** Clockwise, in degrees from 0 to 360. */
  rotation?: number;
  flipH?: boolean;
  flipV?: boolean;
  opacity?: number;
  /** After or before everything else on the page. */
  order?: 'front' | 'back';
  picture?: ObjectPicture;
  deleted: boolean;
}

export const blankEdit = (id: string): ObjectEdit => ({ id, offset: [0, 0], deleted: false });

export function isChanged(edit: ObjectEdit | undefined): boolean {
  if (!edit) return false;
  const { offset, scale = 1, rotation = 0, flipH, flipV, opacity = 1, order, picture, deleted } = edit;
  const isMoved = offset[0] !== 0 || offset[1] !== 0 || scale !== 1 || rotation !== 0;
  return deleted || isMoved || !!flipH || !!flipV || opacity < 1 || !!order || !!picture;
}

/** What the page drew there must not be left in its file. */
export const takesOut = ({ deleted, picture }: ObjectEdit) => deleted || !!picture;
