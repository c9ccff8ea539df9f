import { intersect } from '../document/geometry';
import { rectOf } from '../pages/pageBoxes';
import { asDict, asStream, dictAt, nameAt, objectAt, streamAt } from '../pdf/objects';
import type { PDFDict } from '../pdf/pdflib';
import { readableBytes } from '../pdf/streamBytes';
import { latin1 } from '../pdf/strings';

const PAINTS = /(?:^|\s)(?:[bfBFsS]\*?|Do|sh|EI|T[jJ]|['"])(?=\s|$)/;

/** Only in one as short as this, in bytes, a look at the content is worth its time. */
const SHORT = 40;

/** The annotation brings a normal appearance (ISO 32000-1, 12.5.5), and that shows something. */
export function hasLook(dict: PDFDict): boolean {
  const normal = objectAt(dictAt(dict, 'AP'), 'N');
  const look = asStream(normal) ?? streamAt(asDict(normal), nameAt(dict, 'AS') ?? '');
  const box = look && rectOf(objectAt(look.dict, 'BBox'));
  if (!look || !box || !intersect(box, box)) return false;
  return look.getContentsSize() > SHORT || PAINTS.test(latin1(readableBytes(look) ?? new Uint8Array()));
}
