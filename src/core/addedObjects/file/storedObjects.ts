import { parseJson } from '../../../shared/json';
import { asText, oneOrManyAt } from '../../pdf/objects';
import type { PDFDict, PDFHexString } from '../../pdf/pdflib';
import { hexText } from '../../pdf/textString';
import { LAYER_DATA_KEY } from '../../redaction/ownLayer';
import type { AddedObject } from '../addedObject';

/** Of an image: the name under which the form draws its picture, so that the file has it once. */
export const PICTURE_KEY = 'picture';

/** Archives take no strings of more than 32,767 bytes, and each character has two. */
const LONGEST = 16_000;

/**
 * The private copy of a page's objects, from which they can be edited again: a text, or several where it is long. Each
 * object is in one of them. `nameOf` names their pictures.
 */
export function storedObjects(
  objects: readonly AddedObject[],
  nameOf: (object: AddedObject) => string | undefined,
): PDFHexString | PDFHexString[] {
  const groups: string[][] = [[]];
  let length = 0;
  for (const object of objects) {
    const stored = JSON.stringify({
      ...object,
      ...(object.kind === 'image' && { binary: undefined, [PICTURE_KEY]: nameOf(object) }),
    });
    length += stored.length + 1;
    if (length > LONGEST) {
      groups.push([]);
      length = stored.length + 1;
    }
    groups.at(-1)?.push(stored);
  }
  const [only, ...more] = groups.filter(({ length }) => length).map(group => hexText(`[${group.join()}]`));
  return only && more.length ? [only, ...more] : (only ?? hexText('[]'));
}

/** Undefined where it can't be read. */
export function readStoredObjects(form: PDFDict): unknown[] | undefined {
  const groups = oneOrManyAt(form, LAYER_DATA_KEY).map(text => parseJson(asText(text)));
  return groups.length && groups.every(Array.isArray) ? groups.flat() : undefined;
}
