import type { BinaryId } from '../document/binaries';
import type { Rgb } from '../geometry/color';
import { moveRect, type Point, type Rect } from '../geometry/geometry';
import type { TextSpan, TextStyle } from '../textStyle/textStyle';
import type { ShapeKind } from './shapes';

/** What the editor adds to a page. Whatever comes from outside passes `checkedObject`. */
export type AddedObject = AddedText | AddedImage | AddedShape;
export type AddedObjectKind = AddedObject['kind'];

interface Placed {
  id: string;
  /** In page space. */
  rect: Rect;
  /** Of the page on the screen when it was made, so that it stands upright: 0, 90, 180 or 270. */
  rotation: number;
}

export interface AddedText extends Placed {
  kind: 'text';
  /** Lines end at line feeds, and are not wrapped. */
  text: string;
  style: TextStyle;
  spans?: readonly TextSpan[];
}

/** A picture, which fills its frame. */
export interface AddedImage extends Placed {
  kind: 'image';
  format: 'png' | 'jpg';
  binary: BinaryId;
  opacity: number;
  /** It was put there to hide what lies below, which stays in the file. */
  isCover?: true;
}

export interface AddedShape extends Placed {
  kind: 'shape';
  shape: ShapeKind;
  /** In points. */
  width: number;
  stroke?: Rgb;
  fill?: Rgb;
  /** Of a line, an arrow or a freehand stroke: parts of its frame, from the upper left corner as seen. */
  points?: readonly Point[];
  opacity: number;
}

export const newObjectId = () => `opdf-obj-${crypto.randomUUID()}`;

/** The object moved by so many points of page space. */
export const translateObject = <Placed extends { rect: Rect }>(object: Placed, dx: number, dy: number): Placed => ({
  ...object,
  rect: moveRect(object.rect, [dx, dy]),
});
