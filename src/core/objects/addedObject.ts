import type { Rect } from '../document/geometry';

/** What every text box, image and shape has that the editor adds to a page. */
export interface AddedObject {
  id: string;
  kind: 'text' | 'image' | 'shape';
  rect: Rect;
}

export const newObjectId = () => `opdf-obj-${crypto.randomUUID()}`;

/** The object moved by so many points of page space. */
export function translateObject<Placed extends { rect: Rect }>(object: Placed, dx: number, dy: number): Placed {
  const [x1, y1, x2, y2] = object.rect;
  return { ...object, rect: [x1 + dx, y1 + dy, x2 + dx, y2 + dy] };
}
