import { joinBytes } from '../../../shared/joinBytes';
import { annotations } from '../../pdf/annotations';
import type { Pause } from '../../pdf/file/readFile';
import { entryAt, holderOf, itemsAt, objectId, setEntry } from '../../pdf/objects';
import { onlyPages } from '../../pdf/pageAlone';
import { type PDFDict, type PDFDocument, type PDFObject, PDFRef } from '../../pdf/pdflib';
import { endOfFile, HEADER, ONLY_HEADER, writeObjects } from '../../pdf/writeNumbered';
import { isBox } from '../file/fieldType';
import { fieldOf } from '../file/formFields';

/** What says how a page is seen. */
const BOXES = ['MediaBox', 'CropBox', 'Rotate', 'UserUnit'];

/**
 * Widgets of a page as a file of their own, on an empty page of its size, with all that their answers are drawn from.
 * Every object keeps its number. Boxes come with all others of their field: one alone can't tell what it answers.
 */
export async function fieldsAlone(
  doc: PDFDocument,
  pageIndex: number,
  widgets: readonly string[],
  pause: Pause = () => undefined,
): Promise<Uint8Array<ArrayBuffer>> {
  const from = doc.getPage(pageIndex);
  const shown = new Set<PDFRef>();
  const fields = new Map<PDFRef, PDFObject>();
  for (const { ref, dict: widget } of annotations(from)) {
    if (!ref || !widgets.includes(objectId(ref))) continue;
    shown.add(ref);
    const field = fieldOf(widget);
    if (!isBox(field)) continue;
    for (const kid of itemsAt(field, 'Kids')) if (kid instanceof PDFRef) shown.add(kid);
    const fieldRef = field === widget ? ref : entryAt(widget, 'Parent');
    if (fieldRef instanceof PDFRef) fields.set(fieldRef, field);
  }

  const page = doc.context.obj({ Annots: [...shown] }) as PDFDict;
  for (const key of BOXES) setEntry(page, key, entryAt(holderOf(from.node, key), key));
  const { root, objects } = await onlyPages(doc, new Map([[from.ref, page]]), pause, fields);
  const { parts, begun } = await writeObjects(objects, ONLY_HEADER, { pause });
  return joinBytes([HEADER, ...parts, endOfFile(begun, root)]);
}
