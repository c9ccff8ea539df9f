import type { AddedObject } from '../addedObjects/addedObject';
import { drawnBox } from '../addedObjects/drawnBox';
import { tableOfPart } from '../addedObjects/textOfPage';
import { intersect, type Rect } from '../geometry/geometry';

/**
 * Which of a page's objects become its content, since zones to redact lie on them, in their order. A table goes there as a
 * whole: of one in two halves, the editor would move amounts beside other names. So does what would come to hide others.
 */
export function touchedObjects(objects: readonly AddedObject[], zones: readonly Rect[]): AddedObject[] {
  const parts = objects.map((object, at) => ({ object, at, box: drawnBox(object), table: tableOfPart(object.id) }));
  let touched = parts.filter(({ box }) => zones.some(zone => intersect(zone, box)));
  for (let count = 0; count < touched.length; ) {
    count = touched.length;
    const [known, tables] = [new Set(touched), new Set(touched.map(({ table }) => table))];
    touched = parts.filter(
      part =>
        known.has(part) ||
        (part.table && tables.has(part.table)) ||
        (canHide(part.object) && touched.some(({ at, box }) => at > part.at && intersect(part.box, box))),
    );
  }
  return touched.map(({ object }) => object);
}

const canHide = (object: AddedObject) => object.kind === 'image' || (object.kind === 'shape' && !!object.fill);
