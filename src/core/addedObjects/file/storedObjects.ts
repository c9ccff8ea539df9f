import type { AddedObject } from '../addedObject';

/** Of an image: the name under which the form draws its picture, so that the file has it once. */
export const PICTURE_KEY = 'picture';

/** The private copy of a page's objects, from which they can be edited again. `nameOf` names their pictures. */
export const storedObjects = (objects: readonly AddedObject[], nameOf: (object: AddedObject) => string | undefined) =>
  JSON.stringify(
    objects.map(object => ({
      ...object,
      ...(object.kind === 'image' && { binary: undefined, [PICTURE_KEY]: nameOf(object) }),
    })),
  );
