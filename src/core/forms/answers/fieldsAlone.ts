import { joinBytes } from '../../../shared/joinBytes';
import { annotations } from '../../pdf/annotations';
import type { Pause } from '../../pdf/file/readFile';
import { deleteEntries, dictAt, entryAt, holderOf, itemsAt, objectId, setEntries, setEntry } from '../../pdf/objects';
import { addReached } from '../../pdf/pageAlone';
import { type PDFDict, type PDFDocument, type PDFObject, PDFRef } from '../../pdf/pdflib';
import { endOfFile, HEADER, ONLY_HEADER, writeObjects } from '../../pdf/writeNumbered';
import { fieldType } from '../file/fieldType';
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
  const { context, catalog } = doc;
  const from = doc.getPage(pageIndex);
  const [root, tree] = [1, 2].map(step => PDFRef.of(context.largestObjectNumber + step)) as [PDFRef, PDFRef];
  const form = dictAt(catalog, 'AcroForm')?.clone();
  deleteEntries(form, 'CO', 'Fields', 'XFA');

  const shown = new Set<PDFRef>();
  const fields = new Map<PDFRef, PDFObject>();
  for (const { ref, dict: widget } of annotations(from)) {
    if (!ref || !widgets.includes(objectId(ref))) continue;
    shown.add(ref);
    const field = fieldOf(widget);
    if (!['checkbox', 'radio'].includes(fieldType(field))) continue;
    for (const kid of itemsAt(field, 'Kids')) if (kid instanceof PDFRef) shown.add(kid);
    const fieldRef = field === widget ? ref : entryAt(widget, 'Parent');
    if (fieldRef instanceof PDFRef) fields.set(fieldRef, field);
  }

  const page = context.obj({ Type: 'Page', Parent: tree, Annots: [...shown] }) as PDFDict;
  for (const key of BOXES) setEntry(page, key, entryAt(holderOf(from.node, key), key));
  const start = context.obj({ Type: 'Catalog', Pages: tree }) as PDFDict;
  setEntries(start, { OCProperties: entryAt(catalog, 'OCProperties'), AcroForm: form });
  const objects = new Map<PDFRef, PDFObject>([
    [root, start],
    [tree, context.obj({ Type: 'Pages', Kids: [from.ref], Count: 1 })],
    [from.ref, page],
    ...fields,
  ]);
  await addReached(context, objects, pause);
  const { parts, begun } = await writeObjects(objects, ONLY_HEADER, { pause });
  return joinBytes([HEADER, ...parts, endOfFile(begun, root)]);
}
